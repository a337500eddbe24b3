import { roundCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import type { Stone } from '../studio/stones.ts';
import { addChest } from '../subjects/chest.ts';
import { addCoin } from '../subjects/money.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

/** Lit from within: a darker one sinks into its setting. */
const emerald: Stone = { color: '#62f5ae', depth: '#08b45e' };
const steel: Look = { color: '#d4dee4', metalness: 0.99, roughness: 0.2 };
const green = enamel('#04583a');
/** So large and smooth a ring would mirror the dark half of the studio. */
const door: Look = { color: '#ffdc90', metalness: 0.99, roughness: 0.28, emissive: '#b07c1c', emissiveIntensity: 0.5 };

/** An open chest runs over with emeralds; the riveted door of the vault is its ring. */
export default function donorVault(): Subject {
  const stage = frameStage(dayLight, 240);
  band(stage, door, 0.65, 0.82, 0.05);
  band(stage, green, 0.682, 0.782, 0.07);
  hoop(stage, gold, 0.68, 0.012, 0.06);
  hoop(stage, gold, 0.784, 0.012, 0.06);
  hoop(stage, gold, 0.643, 0.023, 0.03);
  hoop(stage, gold, 0.85, 0.042, 0);
  hoop(stage, steel, 0.812, 0.014, 0.04);
  for (let i = 0; i < 16; i++) {
    const angle = i * 22.5 + 11.25;
    if (angle > 200 && angle < 248) continue;
    const large = i % 2 === 0;
    setStone(stage, large ? stepCut : roundCut, emerald, around(angle, 0.732, 0.085, { size: large ? 0.078 : 0.05 }), {
      rim: 0.18,
      claws: 4,
    });
    stage.add(gold, ball(0.034, 18), around(angle + 11.25, 0.85, 0.04));
  }
  addChest(stage.at(place(-0.7, -0.755, 0.26, { turn: [12, -10, 3], size: 0.285 })), emerald);
  // What fell out.
  addCoin(stage, place(-0.22, -0.86, 0.22, { turn: [-24, -14, 0], size: 0.11 }));
  addCoin(stage, place(0.06, -0.86, 0.18, { turn: [-14, 18, 0], size: 0.09 }));
  stage.stone(roundCut, emerald, place(-0.08, -0.865, 0.34, { turn: [-20, 10, 0], size: 0.08 }));
  return framed(stage);
}
