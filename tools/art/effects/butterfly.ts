/*
 * Supplies two butterflies that sit on the head and flap, and the glowing dust that goes with
 * them. Both butterflies come from one helper, and their shape is built in pose because it depends
 * on time.
 */
import type { Subject } from '../studio/gift.ts';
import { wornLight } from '../studio/lamps.ts';
import { lit } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import type { Worn } from '../studio/worn.ts';
import { addButterfly, dyes } from '../subjects/butterflies.ts';

/** The wings close quickly and open slowly. */
const fold = (t: number) => 34 - 40 * Math.cos(t * turn - 0.5 * Math.sin(t * turn));

const sitting = (dye: (typeof dyes)[keyof typeof dyes], at: Point, lean: Point, size: number, fine: number): Worn => ({
  wear: () => {},
  // The wings change with t, so nothing can be prepared in wear. The fold runs from 34 - 40 = -6
  // at t = 0 to 34 + 40 = 74 at t = 0.5.
  pose: (stage, t) => addButterfly(stage.at(place(...at, { turn: lean, size })), dye, fold(t)),
  light: wornLight,
  finish: { exposure: 1.25, glow: 0.3, saturation: 1.15 },
  fine,
  cells: 96,
  // The blue one also flies, so it has a default shadow.
  shadow: dye === dyes.blue ? 0 : undefined,
});

export default {
  blue: sitting(dyes.blue, [1.05, 1.95, -0.5], [-24, 12, -24], 0.66, 105),
  pink: sitting(dyes.pink, [-1.2, 1.36, -0.5], [-20, -14, 28], 0.42, 120),
};

/**
 * Returns a function, so no stage is created until a particle is rendered.
 */
const dust = (color: string) => (): Subject => {
  const stage = new Stage({ width: 48, height: 48, view: 2 });
  stage.add(lit(color, 4), ball(0.16, 16), place());
  return { stage: stage.build(), finish: { glow: 4, threshold: 0.5 } };
};
/**
 * The position in the list is the kind that effects.ts asks for by index.
 */
export const motes = [dust('#8ac8ff'), dust('#ff9ae0')];
