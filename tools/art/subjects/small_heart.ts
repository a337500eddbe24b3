/*
 * Returns a function that builds a new stage with one candy heart on each call and fits it into a
 * square picture.
 */
import type { Subject } from '../studio/gift.ts';
import { candy } from '../studio/looks.ts';
import { heart } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

/** A small heart for bursts of many. */
export const smallHeart =
  (color: string, side = 80) =>
  (): Subject => {
    const stage = new Stage({ width: side, height: side, view: 2.2, lift: 4 });
    stage.add(candy(color, '#ffd0e4'), heart(0.85, 48));
    return { stage: stage.build().fit(0.05) };
  };
