/*
 * Makes a plain badge without gems: a leafy bronze branch follows the ring, and two balls cover
 * its start. The crest computes the branch as a line of points and hands it to `addBranch` with
 * one leaf shape. Cloth and beams repeat the bronze tones.
 */
import { beamsFrom } from '../../studio/backdrops.ts';
import { enamel, type Look } from '../../studio/looks.ts';
import type { Point } from '../../studio/places.ts';
import { ball } from '../../studio/shapes.ts';
import { addBranch } from '../../subjects/branch.ts';
import { around, band, beads, blade, hoop, polar } from '../../subjects/portrait.ts';
import { besides, lattice } from '../dark.ts';
import type { Level } from '../level.ts';

const bronze: Look = {
  color: '#f2b07c',
  metalness: 0.99,
  roughness: 0.2,
  emissive: '#6a300c',
  emissiveIntensity: 0.25,
};
const old: Look = { color: '#c87a48', metalness: 0.99, roughness: 0.26, emissive: '#4a1c08', emissiveIntensity: 0.3 };
const ground = enamel('#3a1c0c');

/** Two bronze twigs that grow from behind the badge. */
export const bronzeLeaves: Level = {
  accent: '#e8c98c',
  light: '#c8925a',
  night: '#1c120e',
  closer: 1,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.73, 0.03);
    hoop(stage, bronze, 0.643, 0.022, 0.02);
    hoop(stage, bronze, 0.735, 0.016, 0.01);
    beads(stage, old, 0.69, { count: 46, size: 0.013, z: 0.03 });
    const leaf = blade(0.27, { bend: 0.08, ridge: 0.5, thick: 0.14, barbs: 4, deep: 0.035, slant: 0.35, around: 48 });
    // Climbs from 160 degrees to 23.6 while moving away from the ring, from 0.79 to 0.92, slowly
    // at first. The divisor 11 is the number of points less one; change both together.
    const line = Array.from(
      { length: 12 },
      (_, i): Point => polar(160 - i * 12.4, 0.79 + 0.13 * (i / 11) ** 1.5, 0.02),
    );
    addBranch(stage, line, {
      leaf,
      looks: [bronze, bronze, old],
      stem: old,
      count: 13,
      // Longest, at 0.3, a little past the middle (t = 0.625); the leaves begin at 0.2 and end
      // near 0.26.
      long: (t) => 0.2 + 0.1 * Math.sin(Math.PI * t * 0.8),
      open: 36,
    });
    for (const [angle, size] of [
      [158, 0.045],
      [151, 0.03],
    ] as const)
      stage.add(bronze, ball(size, 30), around(angle, 0.8, 0.14));
  },
  cloth: (canvas) => besides(canvas, 0.24, (layer) => lattice(layer, '#e8b078', canvas.canvas.width / 10)),
  lights: (canvas, middle) =>
    beamsFrom(canvas, { ...middle, radius: 1500, color: '#c8925a', count: 13, power: 0.15, soft: 16 }),
};
