/*
 * Models the gold, ruby and pearl ornaments of one card level and paints the crimson cloth and
 * light behind them. The crest stacks a wing, a jewelled ring and a crown by their z values, and
 * covers just the right half, which `card()` in svip.ts mirrors about x = 0. Corner and border are
 * small pictures that svip.ts flips, turns and repeats, so their coordinates have to fit the tiles
 * set there.
 */
import { lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../../studio/looks.ts';
import { place, way, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball, rod } from '../../studio/shapes.ts';
import type { Stage } from '../../studio/stage.ts';
import { diamond, ruby } from '../../studio/stones.ts';
import { arc, around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { besides, canopy, curtains, damask } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';
import { addSpreadWing } from '../spread_wing.ts';

const ground = enamel('#6a0414');
/**
 * Shared by the curtains and the canopy, so that their folds match. The type follows the second
 * parameter of `curtains`.
 */
const velvet: Parameters<typeof curtains>[1] = [
  [20, 2, 6],
  [236, 24, 50],
];
/**
 * White, because each row of feathers brings its own colours as `dye`.
 */
const silken: Look = {
  color: '#ffffff',
  metalness: 0.25,
  roughness: 0.34,
  specularIntensity: 0.1,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
/** Feathers of red metal. */
const rubied: Look = {
  color: '#ffffff',
  metalness: 0.82,
  roughness: 0.25,
  emissive: '#ffffff',
  emissiveIntensity: 0.08,
};
const champagne: Look = {
  color: '#fff0d8',
  metalness: 0.9,
  roughness: 0.2,
  emissive: '#ffd8a0',
  emissiveIntensity: 0.22,
};
/** Smooth enough to shine, too rough to show every lamp in each feather. */
const leafGold: Look = { ...warmGold, color: '#ffdc98', roughness: 0.17, emissive: '#b07c28', emissiveIntensity: 0.4 };

/**
 * The right half of a crown that rests on the ring, as broad as the ring itself: five lilies with one large stone each.
 * The one in the middle is the tallest; the others lean outwards.
 */
function addCrown(stage: Stage): void {
  // Starts at -3 instead of 0, so that the end of the rod lies beyond the line where the half is
  // cut and mirrored. It stops at 49, about where the last lily stands.
  const rim = (away: number, thick: number) =>
    arc(
      -3,
      49,
      () => away,
      () => [thick, thick],
    );
  stage.add(gold, rim(0.662, 0.03), place(0, 0, 0.4));
  stage.add(gold, rim(0.8, 0.034), place(0, 0, 0.4));
  const tongue = blade(0.27, { ridge: 0.5, thick: 0.34 });
  const curled = blade(0.2, { ridge: 0.5, thick: 0.34, bend: 0.42 });
  for (const [x, y, lean, tall, stone, size] of [
    [0, 0.67, 0, 0.33, ruby, 0.118],
    [0.285, 0.62, 7, 0.33, diamond, 0.084],
    [0.55, 0.45, 15, 0.46, ruby, 0.1],
  ] as const) {
    const at = place(x, y, 0.46, { turn: [0, 0, -lean] });
    const lily = stage.whole(at);
    // The last one ends the crown with its stone.
    for (const side of x > 0.5 ? [-1] : [1, -1]) {
      // The negative width for side -1 flips the leaf, so one curled shape serves both sides.
      // `within` places it relative to the lily, so it leans along with it.
      const leaf = place(side * 0.04, 0.04, 0, {
        turn: [0, 0, -side * 16],
        size: [side * tall * 0.7, tall * 0.74, 0.3],
      });
      lily.add(gold, curled, within(at, leaf));
    }
    lily.add(warmGold, tongue, within(at, place(0, 0, 0.03, { size: [tall, tall, 0.3] })));
    // The pearl of the middle lily ends at 0.67 + 0.33 + 0.015 + 0.038 = 1.053. The crest picture
    // reaches 1.1 above the middle, so a taller lily would soon be cut off.
    lily.add(pearl, ball(0.038, 24), within(at, place(0, tall + 0.015, 0.04)));
    setStone(lily, grandCut, stone, within(at, place(0, tall * 0.36, 0.14, { size })), { rim: 0.16, beads: !x });
  }
  // Low arches with a pearl join them.
  for (const [from, to] of [
    [0, 0.285],
    [0.285, 0.55],
  ] as const) {
    // The heights at which the arch meets the outer rim, a circle of radius 0.8. From 0 to 0.285
    // they are 0.8 and about 0.748, which puts the top of the arch at 0.844, while the rim there
    // is at 0.787.
    const [left, right] = [from, to].map((x) => Math.sqrt(0.8 ** 2 - x * x)) as [number, number];
    const middle = [(from + to) / 2, (left + right) / 2 + 0.07, 0.42] as const;
    stage.add(gold, rod([[from, left, 0.4], [...middle], [to, right, 0.4]], 0.022));
    stage.add(pearl, ball(0.034, 24), place(middle[0], middle[1] + 0.035, 0.44));
  }
}

/** The summit: a great crown over two wings, under the canopy of a throne. */
export const throne: Level = {
  accent: '#ffd585',
  light: '#ffa01c',
  night: '#16060a',
  closer: 0.7,
  open: 1.16,
  crest: (stage) => {
    // Rows further forward are shorter, except that the red one outreaches the one behind it.
    // Within a row each feather lies 0.006 deeper than the one before, so 13 of them take up
    // 0.072, less than the 0.12 between the closest rows. A row needs at least two feathers,
    // because their positions are divided by `count - 1`.
    addSpreadWing(stage, {
      outline: [
        [1.42, 0.84],
        [1.64, 0.58],
        [1.84, 0.28],
        [2.1, -0.04],
        [2.04, -0.34],
        [1.78, -0.56],
        [1.42, -0.72],
        [1.04, -0.83],
      ],
      from: 50,
      to: 146,
      arch: -0.1,
      shaft: gold,
      rows: [
        { count: 13, part: 0.92, width: 0.12, z: -0.42, look: silken, dye: ['#2c1400', '#8c5c14', '#b07c20'] },
        { count: 12, part: 1, width: 0.1, z: -0.3, look: rubied, dye: ['#3c0008', '#d40c24', '#f83040'] },
        { count: 11, part: 0.74, width: 0.122, z: -0.16, look: leafGold, dye: ['#5c3408', '#ffeab8', '#fffaf0'] },
        { count: 10, part: 0.4, width: 0.088, z: 0, look: champagne, dye: ['#80440c', '#ffffff', '#ffffff'] },
      ],
    });
    // Jewels along the leading edge, which ends in the longest feather.
    const arm = way([
      [0.6, 0.42, 0.12],
      [0.86, 0.6, 0.16],
      [1.12, 0.72, 0.12],
      [1.42, 0.86, 0],
    ]);
    // Tapers from 0.045 to a quarter of that at the tip, and the jewels shrink along with it, from
    // 0.056 to 0.038.
    stage.add(
      gold,
      rod(arm.getPoints(12), (t) => 0.045 * (1 - 0.75 * t)),
    );
    for (const [i, t] of [0.35, 0.57, 0.76, 0.91].entries()) {
      const { x, y, z } = arm.getPointAt(t);
      const size = 0.056 - i * 0.006;
      setStone(stage, roundCut, i % 2 ? ruby : diamond, place(x, y, z + 0.06, { size }), { rim: 0.2, claws: 4 });
    }
    band(stage, ground, 0.65, 0.765, 0.05, 0.24);
    hoop(stage, gold, 0.643, 0.026, 0.26);
    hoop(stage, gold, 0.772, 0.03, 0.25);
    stones(stage, [diamond, ruby], 0.706, { count: 30, size: 0.034, z: 0.29, cut: roundCut });
    addCrown(stage);
    // Sits just past the end of the wing at 146 degrees, and appears on both sides through the
    // mirroring.
    setStone(stage, grandCut, ruby, around(148, 0.82, 0.46, { size: 0.095 }), { rim: 0.15, beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold, true);
    const lily = blade(0.24, { ridge: 0.5, thick: 0.34 });
    for (const [lean, size] of [
      [-6, 0.62],
      [96, 0.62],
      [20, 0.86],
      [70, 0.86],
      [45, 1.12],
    ] as const)
      stage.add(warmGold, lily, place(0.26, 0.26, 0.16 + size * 0.06, { turn: [8, 0, -lean], size }));
    setStone(stage, grandCut, ruby, place(0.3, 0.3, 0.42, { size: 0.22 }), { rim: 0.15, beads: true });
    for (const [x, y] of [
      [0.92, 0.92],
      [1.16, 0.2],
      [0.2, 1.16],
    ] as const)
      setStone(stage, roundCut, diamond, place(x, y, 0.26, { size: 0.075 }), { rim: 0.2, claws: 4 });
  },
  border: (stage) => {
    // The picture shows y from 0 to 1. The rails run on past both ends, so that the pieces join
    // without visible rod ends.
    for (const [x, thick] of [
      [0.06, 0.036],
      [0.3, 0.026],
    ] as const)
      stage.add(
        gold,
        rod(
          [
            [x, -0.5, 0],
            [x, 0.5, 0],
            [x, 1.5, 0],
          ],
          thick,
        ),
      );
    const leaf = blade(0.4, { ridge: 0.5, thick: 0.34 });
    // The pattern repeats every 0.5. The tuft at 1 is cut by the upper edge, and the one at 0 in
    // the neighbouring piece supplies its other half, so the spacing has to divide 1 evenly.
    for (const y of [-0.5, 0, 0.5, 1]) {
      setStone(stage, roundCut, ruby, place(0.18, y + 0.25, 0.04, { size: 0.05 }), { rim: 0.24 });
      // Here `way` is an angle and hides the imported function. The upward leaves start 0.01 too
      // low and the downward ones 0.01 too high, so they overlap beneath the pearl.
      for (const way of [0, 180]) {
        for (const lean of [-32, 0, 32]) {
          stage.add(
            lean ? gold : warmGold,
            leaf,
            place(0.18, y + (way ? 0.01 : -0.01), 0.02, { turn: [6, 0, way + lean], size: lean ? 0.13 : 0.18 }),
          );
        }
      }
      stage.add(pearl, ball(0.03, 16), place(0.18, y, 0.07));
    }
  },
  finial: (stage) => {
    const leaf = blade(0.3, { ridge: 0.5, thick: 0.34 });
    const tongue = blade(0.2, { ridge: 0.5, thick: 0.34, bend: 0.3 });
    stage.add(gold, ball(1, 24), place(0.04, 0.22, 0.06, { size: [0.05, 0.18, 0.1] }));
    for (const side of [1, -1])
      stage.add(
        gold,
        tongue,
        place(0.12, 0.22, 0.04, { turn: [0, 0, -90 + side * 26], size: [-side * 0.34, 0.34, 0.3] }),
      );
    stage.add(warmGold, leaf, place(0.14, 0.22, 0.08, { turn: [0, 0, -90], size: [0.4, 0.62, 0.4] }));
    setStone(stage, roundCut, ruby, place(0.2, 0.22, 0.18, { size: 0.1 }), { rim: 0.2 });
    stage.add(pearl, ball(0.055, 20), place(0.8, 0.22, 0.08));
  },
  cloth: (canvas, tall) => {
    const { width } = canvas.canvas;
    besides(canvas, 0.22, (layer) => damask(layer, '#b0182c', tall));
    // All in crimson: light of another colour over the folds would cost the file a third more.
    curtains(canvas, velvet, width * 0.3);
    // Comes after the curtains in order to hang over them. Its measures are fixed pixels, while
    // theirs follow the width of the card.
    canopy(canvas, velvet, 128, 440);
  },
  lights: (canvas) => {
    const { width, height } = canvas.canvas;
    // `card()` fades this out around the repeated rows. On the narrow card it spans y from 892
    // down, but reaches full strength only from 1248.
    lightUp(canvas, { x: width / 2, y: height - 200, radius: width / 2, color: '#8c0c1c', power: 0.3 });
  },
};
