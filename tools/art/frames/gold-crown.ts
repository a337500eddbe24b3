import { buildCrown } from '../gifts/crown.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, pearl, velvet, warmGold } from '../studio/looks.ts';
import { seeded, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { arc, around, band, blade, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const red = enamel('#b00c2c');
const robe = velvet('#b00c2c');
const ermine: Look = { color: '#fffaf2', metalness: 0, roughness: 0.7, emissive: '#ffeee0', emissiveIntensity: 0.16 };
const black = candy('#1c1014');

/** A king's robe with its ermine lies around the portrait, which wears the crown on one side. */
export default function goldCrown(): Subject {
  const stage = frameStage(undefined, 230);
  stage.add(
    robe,
    arc(
      0,
      360,
      () => 0.885,
      (t) => [0.05 + 0.012 * Math.cos(t * turn * 22), 0.07],
      320,
    ),
    place(0, 0, -0.06),
  );
  // Fur: rows of small tufts that lie over one another.
  const dice = seeded(4);
  const tuft = blade(0.3, { thick: 0.5, ridge: 0.1, along: 6, around: 8 });
  for (let row = 0; row < 5; row++) {
    for (let i = 0; i < 140; i++) {
      const long = 0.066 + 0.02 * dice();
      stage.add(
        ermine,
        tuft,
        around((i + (row % 2) / 2) * (360 / 140), 0.835 - row * 0.024, -0.015 + row * 0.011, {
          lean: (dice() - 0.5) * 34,
          tilt: 16,
          size: [0.058, long, 0.045],
        }),
      );
    }
  }
  const spot = blade(0.3, { thick: 0.5 });
  for (let i = 0; i < 20; i++) {
    stage.add(black, spot, around(i * 18 + 4, i % 2 ? 0.775 : 0.815, 0.075, { size: [0.1, 0.07, 0.06] }));
  }
  band(stage, red, 0.64, 0.735, 0.04, 0.03);
  hoop(stage, gold, 0.643, 0.023, 0.05);
  hoop(stage, gold, 0.738, 0.022, 0.05);
  stones(stage, [diamond], 0.69, { count: 34, size: 0.028, z: 0.075 });
  buildCrown(
    stage.at(within(around(-44, 0.665, 0.3), place(0, 0, 0, { turn: [16, 0, 0], size: [0.245, 0.225, 0.245] }))),
  );
  const clasp = around(144, 0.8, 0.16);
  setStone(stage, grandCut, ruby, within(clasp, place(0, 0, 0, { size: 0.12 })), {
    rim: 0.16,
    beads: true,
    metal: warmGold,
  });
  for (const side of [1, -1]) {
    setStone(stage, roundCut, diamond, around(144 + side * 14, 0.8, 0.12, { size: 0.05 }), { rim: 0.2, beads: true });
    stage.add(pearl, ball(0.03, 20), around(144 + side * 21, 0.8, 0.1));
  }
  return framed(stage);
}
