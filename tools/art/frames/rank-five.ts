/*
 * Stacks two swords, a blue ring with silver edges, fourteen stones with leaves, and a shield at
 * the bottom. The shield uses one outline at three scales, and its plates and stone share the
 * placement `arms`, so that they move together. The count of the stones and the loop for the
 * leaves have to agree, because both divide the ring into fourteen steps.
 */
import { Shape } from 'three';
import { grandCut, hexCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { plate } from '../studio/shapes.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { around, band, blade, coldSilver, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';
import { addSword } from '../subjects/sword.ts';

const blue: Look = { ...enamel('#0a20b0'), clearcoat: 0.6, emissive: '#0a30e0', emissiveIntensity: 0.3 };

/** The outline of a shield, which extends one unit in each direction. Its top follows the portrait. */
const shield = (grow: number) =>
  new Shape()
    .moveTo(0, 0.72 * grow)
    .quadraticCurveTo(0.5 * grow, 0.74 * grow, 0.94 * grow, 0.92 * grow)
    .bezierCurveTo(0.98 * grow, -0.1 * grow, 0.7 * grow, -0.72 * grow, 0, -1.14 * grow)
    .bezierCurveTo(-0.7 * grow, -0.72 * grow, -0.98 * grow, -0.1 * grow, -0.94 * grow, 0.92 * grow)
    .quadraticCurveTo(-0.5 * grow, 0.74 * grow, 0, 0.72 * grow) as Shape;

/** Two crossed swords behind the portrait, and a shield with a large sapphire. */
export default function rankFive(): Subject {
  const stage = frameStage(dayLight, 230);
  // The start lies on the diagonal, so a turn of -45 degrees leads the sword through the middle to
  // the opposite corner. Its length of 2.03 becomes about 2.19 at this size.
  for (const side of sides) {
    // The part behind the portrait is omitted.
    addSword(stage.at(within(side, place(-0.588, -0.588, 0.02, { turn: [0, 0, -45], size: 1.08 }))), {
      enamel: blue,
      stone: sapphire,
      long: 2.03,
      engraved: [1.46, 1.71],
    });
  }
  band(stage, blue, 0.64, 0.76, 0.05, 0.05);
  hoop(stage, coldSilver, 0.643, 0.023, 0.07);
  hoop(stage, coldSilver, 0.766, 0.022, 0.05);
  stones(stage, [sapphire, diamond], 0.704, { count: 14, size: 0.048, z: 0.1, metal: coldSilver, cut: roundCut });
  // Small silver leaves between the stones.
  const twig = blade(0.4, { ridge: 0.5, thick: 0.3 });
  for (let i = 0; i < 14; i++)
    for (const lean of [90, -90])
      stage.add(coldSilver, twig, around((i * 360) / 14, 0.704, 0.1, { lean, size: 0.098 }));
  const lily = blade(0.26, { ridge: 0.45 });
  // The feet of the leaves spread by only 0.16 of their lean, up to about 8.3 degrees, so that
  // they fan out from nearly one place.
  for (const lean of [-52, -26, 0, 26, 52]) {
    stage.add(warmGold, lily, around(lean * 0.16, 0.79, 0.06, { lean, size: 0.17 - Math.abs(lean) * 0.0012 }));
  }
  setStone(stage, hexCut, sapphire, around(0, 0.775, 0.14, { size: 0.07 }), { rim: 0.2, beads: true });
  const arms = place(0, -0.787, 0.18, { size: [0.19, 0.163, 0.18] });
  // Each smaller plate is deeper, so that silver and gold show as steps around the blue.
  stage.add(coldSilver, plate(shield(1.08), 0.16, 0.1), arms);
  stage.add(gold, plate(shield(0.92), 0.3, 0.05), arms);
  stage.add(blue, plate(shield(0.82), 0.4, 0.05), arms);
  // The uneven size balances that of `arms`: 0.48 * 0.19 and 0.56 * 0.163 are both about 0.091, so
  // the stone isn't squashed.
  setStone(stage, grandCut, sapphire, within(arms, place(0, -0.1, 0.34, { size: [0.48, 0.56, 0.5] })), {
    rim: 0.13,
    metal: coldSilver,
    claws: 4,
  });
  return framed(stage, {}, [], 0.958);
}
