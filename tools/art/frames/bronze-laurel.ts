/*
 * Builds a wreath frame around an enamel ring. One leaf and one branch line are prepared first and
 * then used for both sides, each with its own half of the ribbon. The medal comes last, in front
 * of the place at the bottom where the branches and ribbon halves meet.
 */
import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ring, surface, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { addBranch } from '../subjects/branch.ts';
import { band, beads, blade, framed, frameStage, hoop, polar, sides } from '../subjects/portrait.ts';

const bronze: Look = {
  color: '#f0986a',
  metalness: 0.99,
  roughness: 0.24,
  emissive: '#7a2c0c',
  emissiveIntensity: 0.25,
};
/** Old bronze with a green patina. */
const aged: Look = { color: '#ffffff', metalness: 0.85, roughness: 0.24, emissive: '#ffffff', emissiveIntensity: 0.1 };
const teal = enamel('#0a5a64');
const satin: Look = {
  color: '#0c8a9c',
  metalness: 0.4,
  roughness: 0.34,
  clearcoat: 0.4,
  emissive: '#0a6a7c',
  emissiveIntensity: 0.2,
};

/** A bronze wreath with patina, open at the top, with the ribbon of a medal. */
export default function bronzeLaurel(): Subject {
  const stage = frameStage(undefined, 210);
  band(stage, teal, 0.65, 0.735, 0.03);
  hoop(stage, bronze, 0.643, 0.023, 0.02);
  hoop(stage, bronze, 0.735, 0.018, 0.01);
  beads(stage, bronze, 0.69, { count: 48, size: 0.014, z: 0.035 });
  const shape = blade(0.27, {
    bend: 0.1,
    ridge: 0.5,
    thick: 0.14,
    arch: 0.1,
    barbs: 5,
    deep: 0.035,
    slant: 0.35,
    around: 60,
    along: 50,
  });
  // The edges and the tip are polished, and the hollow is green.
  const [hollow, polished] = [new Color('#1c8c7c'), new Color('#ffa878')];
  // The larger of two blends wins: one polishes the tip, the other the edges. The edge is measured
  // from the leaf's bent middle line, so 0.1 here must match the bend of the shape.
  const leaf = tinted(shape, (at) =>
    hollow.clone().lerp(polished, Math.max(ease(0.3, 0.75, at.y), ease(0.1, 0.22, Math.abs(at.x - 0.1 * at.y ** 2)))),
  );
  // Runs from 183 degrees, just past the bottom, up to 19.2 degrees, which leaves the gap at the
  // top.
  const line = Array.from({ length: 14 }, (_, i): Point => polar(183 - i * 12.6, 0.815 + 0.02 * (i / 13), 0.03));
  for (const side of sides) {
    addBranch(stage.at(side), line, {
      leaf,
      looks: [aged],
      stem: bronze,
      count: 16,
      long: (t) => 0.27 - 0.05 * t,
      open: 36,
      thick: 0.022,
    });
    // The ribbon has folds and ends in a notch.
    const end = surface(8, 60, (u, v) => {
      // The middle of the ribbon is shorter than its edges: at the end it reaches 0.62 and the
      // corners 0.68, which cuts the notch.
      const x = 0.1 + (0.58 - 0.06 * (1 - Math.abs(2 * u - 1))) * v;
      const fold = Math.sin(v * 13);
      return [x, -0.84 - 0.04 * v + 0.022 * fold + (u - 0.5) * 0.125, 0.1 + 0.045 * Math.cos(v * 13)];
    });
    stage.add(satin, end, side);
  }
  const medal = place(0, -0.79, 0.24);
  // The profile is spun around y, so it is turned by 90 degrees to face the viewer.
  stage.add(
    bronze,
    turned([
      [0.001, 0.05],
      [0.13, 0.045],
      [0.15, 0.03],
      [0.17, 0],
    ]),
    within(medal, place(0, 0, 0, { turn: [90, 0, 0] })),
  );
  stage.add(bronze, ring(0.165, 0.022, 80), medal);
  stage.add(teal, ring(0.125, 0.014, 80), within(medal, place(0, 0, 0.045)));
  stage.add(bronze, star(5, 0.45, 0.35), within(medal, place(0, 0, 0.05, { size: 0.105 })));
  return framed(stage);
}
