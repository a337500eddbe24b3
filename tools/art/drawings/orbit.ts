/*
 * Draws a banded planet with a jewelled ring and a small moon, as a still picture. The planet and
 * the ring's surface are computed from functions of u and v, with the colour of the planet taken
 * from the same pair. The stage is built and then fitted once everything has been added. The pose
 * ignores time and returns the same single sparkle.
 */
import { Color } from 'three';
import { smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { clamp, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, surface, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { diamond } from '../studio/stones.ts';

const glass: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.3,
  clearcoat: 1,
  clearcoatRoughness: 0.08,
  emissive: '#ffffff',
  emissiveIntensity: 0.12,
};
const lane = enamel('#5a1ce0');
const clouds = ['#2a0a90', '#5a1ee8', '#8a44ff', '#c47cff', '#7a38f8', '#5a1ee8', '#9a58ff'].map(
  (color) => new Color(color),
);
const [shade, shine] = [new Color('#8ac040'), new Color('#ecffa8')];

/** A planet with a moon. */
export default function orbit(): Subject {
  const stage = new Stage({ width: 256, height: 256, view: 4.4, distance: 18, tilt: 24, lift: 22, cells: 180 });
  const weather = (u: number, v: number) => {
    // The sines make the edges of the bands wavy. Clamping to 0.999 limits the result to 5.994 for
    // seven colours, so the next colour, at index 6 at most, exists.
    const at = clamp(v + 0.025 * Math.sin(u * turn * 4 + Math.sin(v * 16) * 1.4), 0, 0.999) * (clouds.length - 1);
    // Cloning matters because lerp changes the colour it is called on, which would spoil the
    // shared list. A value of 2.5 gives an even mix of the colours at 2 and 3.
    return clouds[Math.floor(at)]!.clone().lerp(clouds[Math.floor(at) + 1]!, ease(0.25, 0.75, at % 1));
  };
  const globe = (u: number, v: number): Point => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    return [Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around)];
  };
  stage.add(glass, surface(180, 90, globe, { tint: weather }), place(0, 0, 0, { size: 1.3 }));
  for (const radius of [1.82, 2.12]) stage.add(gold, ring(radius, 0.065, 200), place(0, 0, 0, { turn: [90, 0, 0] }));
  stage.add(
    lane,
    surface(200, 4, (u, v): Point => {
      // The lane fills the gap between the two gold rings, so its radii must match theirs.
      const away = mix(1.82, 2.12, v);
      return [Math.sin(u * turn) * away, 0, Math.cos(u * turn) * away];
    }),
  );
  for (let i = 0; i < 24; i++) {
    // Each stone is laid face up at 1.97, the middle of the lane, and then carried around the
    // centre in steps of 15 degrees, which makes 24 stones a full circle.
    const spin = place(0, 0, 0, { turn: [0, i * 15, 0] });
    const at = within(spin, place(0, 0.04, 1.97, { turn: [-90, 0, 0], size: 0.09 }));
    setStone(stage, smallCut, diamond, at, { plain: true });
  }
  const moon = tinted(ball(0.36, 40), ({ y }) => shade.clone().lerp(shine, ease(-0.36, 0.3, y)));
  // The distance from the centre is the root of 1.66² + 1.06², about 1.97, so the moon sits on the
  // middle of the lane.
  stage.add(glass, moon, place(1.66, 0.1, 1.06));
  stage.build().fit(0.04);
  return { stage, finish: { exposure: 1.12, glow: 1 }, pose: () => [{ x: 98, y: 82, size: 30, power: 0.9 }] };
}
