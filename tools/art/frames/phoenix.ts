/*
 * Builds a wing from three rows of feathers, then six tail feathers with flames, and last the ring
 * and the head. Wing and tail take their spines from `along`, which returns six points that start
 * near the ring and lead outwards. The tail runs the other way around the ring because its spans
 * are negative. Small steps in z separate neighbouring feathers, so that it stays clear which one
 * lies in front.
 */
import { Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { citrine, ruby, type Stone, topaz } from '../studio/stones.ts';
import { addFeather } from '../subjects/phoenix.ts';
import { addPhoenixHead } from '../subjects/phoenix_head.ts';
import { addPlumeAlong } from '../subjects/plumage.ts';
import { band, framed, frameStage, hoop, polar, stones } from '../subjects/portrait.ts';

const silken: Look = {
  color: '#ffffff',
  metalness: 0.35,
  roughness: 0.34,
  specularColor: '#ffb060',
  specularIntensity: 0.4,
  emissive: '#ffffff',
  emissiveIntensity: 0.2,
};
const ember = enamel('#8c0a10');
const eye: Stone = { ...topaz, depth: '#0a9ac0' };
const [wine, scarlet, orange, yellow, cream] = ['#8c0418', '#e8201c', '#ff7a14', '#ffc83c', '#fff0b0'].map(
  (color) => new Color(color),
) as [Color, Color, Color, Color, Color];

/** A feather that follows the ring and bends away from it at the tip. */
function along(from: number, span: number, start: number, end: number, z: number): Point[] {
  // The angle slows down towards the tip and ends at 0.86 of the span, because 1 - 0.14 is 0.86.
  // The power of 1.7 keeps the feather close to the ring at first.
  return [0, 0.2, 0.4, 0.6, 0.8, 1].map((t) =>
    polar(from + span * (t - 0.14 * t ** 4), mix(start, end, t ** 1.7), z + 0.06 * Math.sin(Math.PI * t)),
  );
}

/** The ends of the tail feathers: angle and distance. */
const tail = [
  [-101, 0.85],
  [-119, 0.94],
  [-137, 1.1],
  [-155, 0.9],
  [-174, 0.83],
  [-194, 0.82],
] as const;

/** A phoenix with one wing around the ring and its tail on the other side. */
export default function phoenixFrame(): Subject {
  const stage = frameStage(undefined, 250);
  for (const { count, first, step, span, far, width, z, dye } of [
    {
      count: 11,
      first: -18,
      step: 10.5,
      span: 50,
      far: 1.02,
      width: 0.085,
      z: -0.12,
      dye: ['#6c0014', '#e0181c', '#a00418'],
    },
    {
      count: 10,
      first: -20,
      step: 10,
      span: 42,
      far: 0.93,
      width: 0.075,
      z: -0.03,
      dye: ['#b02008', '#ff7414', '#f0301c'],
    },
    {
      count: 9,
      first: -22,
      step: 9.5,
      span: 33,
      far: 0.85,
      width: 0.062,
      z: 0.06,
      dye: ['#d06808', '#ffe08c', '#ffc034'],
    },
  ] as const) {
    for (let i = 0; i < count; i++) {
      // The wing is widest in the corner, where there is space.
      const reach = far + 0.16 * Math.exp(-(((first + step * i + span - 45) / 26) ** 2));
      // Feathers that aim near 45 degrees gain up to 0.16 in reach: in the first row, `i` = 1 aims
      // at 42.5 and gets about 1.18. The last feathers become slightly shorter, and each one sits
      // 0.004 behind the one before.
      const spine = along(first + step * i, span, 0.67, reach * (1 - 0.08 * ease(0.6, 1, i / count)), z - i * 0.004);
      addPlumeAlong(stage, spine, { width, look: silken, shaft: warmGold, dye });
    }
  }
  // Long tail feathers with small flames, each with an eye at its end.
  for (const [i, [angle, away]] of tail.entries()) {
    // Makes up for the 0.86 in `along`, so that the tip lands on the angle from `tail`: for -101
    // the span is about -40.7, and -66 - 35 gives -101.
    const span = (angle + 66) / 0.86;
    const spine = along(-66, span, 0.73, away, 0.1 - i * 0.014);
    addFeather(stage, spine, { width: 0.055, dye: [yellow, i % 2 ? scarlet : orange], barbs: 6 });
    const line = way(spine);
    const strand = (t: number, lean: number, long: number, width: number, dye: [Color, Color], z: number) => {
      const [from, forward] = [line.getPointAt(t), line.getTangentAt(t)];
      // Measured clockwise from y, which is why sine gives x and cosine gives y below.
      const heading = Math.atan2(forward.x, forward.y) + (lean / 180) * Math.PI;
      const flame = [0, 0.5, 1].map((k): Point => {
        // Curls the flame back towards the direction of the feather: a lean of 52 degrees loses
        // 0.26 radians at the tip, about 15 degrees.
        const bent = heading - (lean / 180) * k * 0.9;
        return [from.x + Math.sin(bent) * long * k, from.y + Math.cos(bent) * long * k, from.z + z];
      });
      addFeather(stage, flame, { width, dye, barbs: 2 });
    };
    // The flames alternate between the sides, from 0.5 to 0.905 of the feather and slightly behind
    // it. `k % 3` is 0 for each third one, which gets `wine`.
    for (let k = 0; k < 10; k++)
      strand(0.5 + k * 0.045, k % 2 ? 52 : -52, 0.12 + k * 0.005, 0.026, [orange, k % 3 ? scarlet : wine], -0.02);
    for (const lean of [-105, -70, -35, 0, 35, 70, 105])
      strand(0.99, lean, 0.17 - Math.abs(lean) * 0.0004, 0.044, [yellow, scarlet], 0.02);
    for (const lean of [-88, -52, -18, 18, 52, 88]) strand(0.99, lean, 0.11, 0.032, [cream, yellow], 0.05);
    const tip = spine.at(-1)!;
    setStone(stage, roundCut, eye, place(tip[0], tip[1], tip[2] + 0.1, { size: 0.044 }), { rim: 0.18, claws: 0 });
  }
  band(stage, ember, 0.64, 0.73, 0.04, 0.16);
  hoop(stage, gold, 0.645, 0.025, 0.18);
  hoop(stage, gold, 0.734, 0.02, 0.17);
  stones(stage, [ruby, citrine], 0.688, { count: 28, size: 0.026, z: 0.21 });
  // The start of the neck is hidden behind the ring.
  addPhoenixHead(stage.at(place(-0.585, 0.7, 0.1, { turn: [0, 0, -6], size: 0.152 })));
  return framed(stage, { glow: 1.1 });
}
