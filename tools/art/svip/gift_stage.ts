import type { Finish } from '../studio/develop.ts';
import type { Subject } from '../studio/gift.ts';
import { type Lighting, palaceLight } from '../studio/lamps.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { paleGolds } from '../subjects/portrait.ts';

interface View {
  light?: Lighting;
  lift?: number;
  turn?: number;
}

/** The common stage for the exclusive gifts of SVIP levels. */
export const giftStage = ({ light = palaceLight, lift = 4, turn = 0 }: View = {}): Stage =>
  new Stage({ width: 360, height: 360, view: 4, distance: 18, cells: 230, instead: paleGolds, light, lift, turn });

/** Fits the subject into the picture, and adds a few stars on its stones. */
export function shown(stage: Stage, finish: Finish = {}): Subject {
  stage.build().fit(0.025);
  const spots = onStones(stage, 22, 4);
  return { stage, finish: { exposure: 1.15, glow: 0.7, ...finish }, pose: (t) => twinkle(stage, spots, t) };
}
