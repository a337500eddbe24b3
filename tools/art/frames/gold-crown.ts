import { buildCrown } from '../gifts/crown.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, pearl, velvet, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb } from '../studio/shapes.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { arc, around, band, blade, framed, frameStage, hoop, polar, stones } from '../subjects/portrait.ts';

const red = enamel('#b00c2c');
const robe = velvet('#b00c2c');
const ermine: Look = {
  color: '#fffaf4',
  metalness: 0,
  roughness: 0.8,
  sheen: 1,
  sheenColor: '#ffffff',
  emissive: '#fff0e4',
  emissiveIntensity: 0.14,
};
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
  // Ermine: a soft white roll with the black tips of tails.
  const fur = (t: number, angle: number) =>
    0.05 * Math.sin(t * turn * 61 + 2 * Math.sin(angle * 5)) + 0.04 * Math.sin(t * turn * 97 + angle * 7);
  const line = Array.from({ length: 60 }, (_, i) => polar(i * 6, 0.803, 0.005));
  stage.add(
    ermine,
    limb(way(line, true), { up: [0, 0, 1], along: 700, around: 26, size: () => [0.06, 0.062], relief: fur }),
  );
  const tip = blade(0.2, { thick: 0.6, wide: (t) => Math.sin(Math.PI * (0.04 + 0.96 * t) ** 0.75) });
  for (let i = 0; i < 20; i++) {
    const at = around(i * 18 + 4, i % 2 ? 0.768 : 0.8, 0.063, { tilt: i % 2 ? 4 : -8 });
    stage.add(black, tip, within(at, place(0, 0, 0, { size: [0.14, 0.095, 0.06] })));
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
