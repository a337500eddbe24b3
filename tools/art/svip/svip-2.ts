/*
 * Puts a dolphin at the centre of a tilted hoop and sets stones on both faces of the hoop. The
 * stones are placed in the hoop's own space, so they follow when its turn changes.
 */
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring } from '../studio/shapes.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { addDolphin } from '../subjects/dolphin.ts';
import { polar } from '../subjects/portrait.ts';
import { giftStage, shown } from './gift_stage.ts';

/** A dolphin leaps through a hoop of sapphires. */
export default function dolphin(): Subject {
  const stage = giftStage({ light: dayLight });
  addDolphin(stage.at(place(-0.02, 0.24, 0, { turn: [0, 0, 6] })));
  const hoop = place(0, 0, 0, { turn: [0, 62, 8] });
  stage.add(gold, ring(1.02, 0.1, 160), hoop);
  for (const side of [0, 180])
    for (let i = 0; i < 14; i++) {
      // The count of 14 is even, so the two kinds still alternate where the circle closes.
      const stone = i % 2 ? diamond : sapphire;
      const at = within(hoop, place(...polar((i * 360) / 14, 1.02), { turn: [0, side, 0] }));
      // The offset of 0.09 is applied after the turn by side, so at 180 it points to the other
      // face of the hoop.
      setStone(stage, roundCut, stone, within(at, place(0, 0, 0.09, { size: i % 2 ? 0.075 : 0.115 })), {
        rim: 0.2,
        claws: 4,
      });
    }
  return shown(stage);
}
