/*
 * Winds a dragon's body once around a pink stone, then adds its tuft, head and two legs that reach
 * for the stone. Body and tuft share one path, and head and cheek share one placement, so each
 * pair stays joined when it is moved.
 */
import { Color, Vector3 } from 'three';
import { grandCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { pinkSapphire } from '../studio/stones.ts';
import { addBody, addCheek, addHead, addLeg, addTuft, type Hide } from '../subjects/dragon.ts';
import { polar } from '../subjects/portrait.ts';
import { giftStage, shown } from './gift_stage.ts';

const rose: Hide = {
  back: new Color('#d01c78'),
  flank: new Color('#ff6ab4'),
  belly: new Color('#ffe0d0'),
  mane: [new Color('#a80c5c'), new Color('#ffc060')],
};

/** A dragon of roses around a stone. */
export default function roseDragon(): Subject {
  const stage = giftStage();
  // The path covers 372 degrees and overlaps itself by 12. By then the tail has moved out to a
  // radius of 1.24 and back to z = -0.2, so it passes the start without touching its centre line.
  const body = way(
    Array.from({ length: 40 }, (_, i): Point => {
      const t = i / 39;
      return polar(-6 + 372 * t, 1.12 + 0.12 * ease(0.7, 1, t), 0.3 - 0.5 * t);
    }),
  );
  // About 0.224 at the neck, 0.26 from t = 0.12 to 0.3, and 0.05 at the tip.
  const half = (t: number) => mix(0.26, 0.05, ease(0.3, 1, t)) * (0.86 + 0.14 * ease(0, 0.12, t));
  addBody(stage, body, half, ({ x, y }) => new Vector3(x, y, 0).normalize(), rose);
  addTuft(stage, body, 0.7, rose);
  const head = place(-0.1, 1.12, 0.5, { turn: [0, 0, 14], size: 1.12 });
  addHead(stage, head, rose);
  addCheek(stage, head, rose);
  setStone(stage, grandCut, pinkSapphire, place(0, -0.02, 0, { size: [0.72, 0.72, 0.6] }), { rim: 0.13, beads: true });
  // Each leg starts near the body's radius, at about 1.1, and ends over the stone at about 0.59.
  for (const points of [
    [
      [1.05, 0.2, 0.4],
      [0.86, 0.42, 0.6],
      [0.7, 0.3, 0.66],
      [0.56, 0.2, 0.6],
    ],
    [
      [-0.96, -0.56, 0.3],
      [-0.86, -0.26, 0.5],
      [-0.7, -0.26, 0.6],
      [-0.54, -0.24, 0.58],
    ],
  ] as Point[][])
    addLeg(stage, points, 0.12, rose);
  return shown(stage);
}
