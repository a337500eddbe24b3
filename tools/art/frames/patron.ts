import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, satinGold, velvet, warmGold } from '../studio/looks.ts';
import { type Point, place, scroll, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, plate, rod, tile } from '../studio/shapes.ts';
import { ruby } from '../studio/stones.ts';
import { around, band, beads, blade, framed, frameStage, hoop } from '../subjects/portrait.ts';

const wine = velvet('#7a0c2c');
const plum = enamel('#6a0c30');
const wood: Look = candy('#7a3414', '#ffd0a0');
const paints = ['#ff3a4c', '#ffc01c', '#2ac87a', '#2a8cff', '#c04cff'].map((color) => candy(color));

/** The carved square frame of an old master; his palette leans against it. */
export default function patron(): Subject {
  const stage = frameStage(undefined, 230);
  // Velvet lies between the round opening and the square moulding.
  stage.add(wine, plate(tile(1.7, 1.7, 0.02), 0.03, 0.01), place(0, 0, -0.12));
  for (let quarter = 0; quarter < 4; quarter++) {
    const edge = place(0, 0, 0, { turn: [0, 0, quarter * 90] });
    for (const [look, away, thick, z] of [
      [satinGold, 0.86, 0.05, -0.03],
      [warmGold, 0.8, 0.022, 0],
      [gold, 0.915, 0.026, 0],
    ] as const) {
      const line: Point[] = [-1, -0.5, 0, 0.5, 1].map((t) => [t * away, away, z]);
      stage.add(look, rod(line, thick, { along: 40 }), edge);
    }
    for (let i = -15; i <= 15; i++) stage.add(gold, ball(0.019, 12), within(edge, place(i * 0.05, 0.86, 0.03)));
  }
  band(stage, plum, 0.64, 0.73, 0.03, 0.02);
  hoop(stage, gold, 0.643, 0.023, 0.05);
  hoop(stage, gold, 0.735, 0.024, 0.03);
  beads(stage, warmGold, 0.69, { count: 56, size: 0.014, z: 0.055 });
  // Acanthus and scrolls grow out of the corners and over the middle of each side.
  const curl = (length: number, bend: number, thick: number) =>
    rod(
      scroll(0, 0, 90, length, bend, { late: 1.5, steps: 26 }),
      (t) => thick * (0.55 + 0.75 * Math.sin(Math.PI * t) ** 0.7),
      {
        along: 90,
        around: 14,
      },
    );
  const [large, small] = [curl(0.56, 450, 0.036), curl(0.36, 420, 0.028)];
  const acanthus = blade(0.3, { bend: 0.22, barbs: 3, deep: 0.06, around: 36, arch: 0.1 });
  for (const angle of [45, 225, 315]) {
    for (const side of [1, -1]) {
      const corner = within(around(angle, 1.09, 0.06), place(0, 0, 0, { size: [side, 1, 1] }));
      stage.add(warmGold, large, within(corner, place(0.06, -0.04, 0.02, { turn: [0, 0, -116], size: 0.72 })));
      for (const [turn, size] of [
        [-128, 0.3],
        [-96, 0.2],
      ] as const)
        stage.add(gold, acanthus, within(corner, place(0.03, 0.02, 0.05, { turn: [12, 0, turn], size })));
    }
    setStone(stage, grandCut, ruby, around(angle, 1.12, 0.14, { size: 0.095 }), { rim: 0.18, beads: true });
  }
  for (const angle of [0, 90, 180, 270]) {
    // A shell: seven ribs that spread from the opening.
    for (let i = -3; i <= 3; i++) {
      stage.add(
        warmGold,
        acanthus,
        around(angle, 0.765, 0.09 - Math.abs(i) * 0.012, { lean: i * 24, size: 0.2 - Math.abs(i) * 0.014 }),
      );
    }
    for (const side of [1, -1]) {
      const middle = within(around(angle, 0.84, 0.06), place(0, 0, 0, { size: [side, 1, 1] }));
      stage.add(gold, small, within(middle, place(0.14, 0.01, 0.01, { turn: [0, 0, -84], size: 0.8 })));
    }
    setStone(stage, roundCut, ruby, around(angle, 0.775, 0.14, { size: 0.04 }), { rim: 0.25 });
  }
  // Palette and brush.
  const palette = place(0.68, -0.68, 0.2, { turn: [-12, 10, 24] });
  stage.add(wood, cushion(0.56, 0.44, 0.07, 0.9), palette);
  for (const [i, look] of paints.entries()) {
    const angle = 0.5 + i * 0.72;
    stage.add(
      look,
      ball(1, 24),
      within(palette, place(Math.cos(angle) * 0.19, Math.sin(angle) * 0.14, 0.04, { size: [0.055, 0.048, 0.035] })),
    );
  }
  const brush = within(palette, place(0.02, -0.05, 0.12, { turn: [0, 0, -52] }));
  stage.add(
    wood,
    rod(
      [
        [0, -0.3, 0],
        [0, 0, 0],
        [0, 0.16, 0],
      ],
      (t) => 0.014 + 0.01 * t,
      { along: 20 },
    ),
    brush,
  );
  stage.add(
    gold,
    rod(
      [
        [0, 0.15, 0],
        [0, 0.2, 0],
        [0, 0.25, 0],
      ],
      0.027,
      { along: 8 },
    ),
    brush,
  );
  stage.add(paints[0]!, ball(1, 24), within(brush, place(0, 0.3, 0, { size: [0.034, 0.075, 0.03] })));
  return framed(stage);
}
