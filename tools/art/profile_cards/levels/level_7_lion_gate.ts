/*
 * Sets a lion's head and a sun of two-coloured rays around the ring, with stepped lines in the
 * corner and a border to match. The black and gold effect comes from pairs: a golden piece, then a
 * smaller black one slightly in front, so that a golden rim remains. The rays are cut to the space
 * at their angle, while the other pieces have fixed sizes. The border is laid out to repeat along
 * its length.
 */
import { beamsFrom } from '../../studio/backdrops.ts';
import { grandCut, roundCut, stepCut } from '../../studio/cuts.ts';
import { palaceLight } from '../../studio/lamps.ts';
import { candy, enamel, gold, warmGold } from '../../studio/looks.ts';
import { place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { plate, rod, tile } from '../../studio/shapes.ts';
import { citrine, diamond } from '../../studio/stones.ts';
import { addLionHead } from '../../subjects/lion.ts';
import { around, band, blade, hoop, paleGold, stones } from '../../subjects/portrait.ts';
import { besides, lozenges } from '../dark.ts';
import type { Level } from '../level.ts';
import { bothWays } from '../scrolls.ts';

const black = candy('#0c0a0c', '#ffd8a0');
const ground = enamel('#141014');
/**
 * White replaces only the colour of the pale gold; its other properties stay as they are.
 */
const bright = { ...paleGold, color: '#ffffff' };
/** The lions have the same gold as the ring. */
const cast = {
  metal: bright,
  face: { ...bright, roughness: 0.27 },
  hollows: { ...paleGold, color: '#6a3c10' },
  tints: ['#5c2c08', '#ffdc9c'],
  eyes: { color: '#ffa420', depth: '#b04000', fire: 0.06 },
} as const;

/** A sun of black and golden blades, and two lions. */
export const lionGate: Level = {
  accent: '#ffd27f',
  light: '#d8741c',
  night: '#120c08',
  // Without the pink lamp, whose reflections on the many edges of the manes look like noise.
  lighting: { ...palaceLight, lamps: palaceLight.lamps.filter(({ color }) => color !== '#ff5fd0') },
  closer: 0.76,
  calm: true,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.75, 0.04, 0.14);
    hoop(stage, gold, 0.643, 0.026, 0.16);
    hoop(stage, gold, 0.756, 0.028, 0.15);
    stones(stage, [diamond, citrine], 0.698, { count: 34, size: 0.028, z: 0.19 });
    // The rays alternate between long and short.
    const wide = (t: number) => Math.min(1, 0.35 + 0.8 * t) * Math.min(1, (1 - t) / 0.14 + 0.02);
    // The width starts at 0.35, is full from about t = 0.81 to 0.86, and then closes to 0.02 at
    // the tip. This gives a blade that is broadest near its end.
    const ray = blade(0.075, { wide, ridge: 0.1, thick: 0.3 });
    for (let i = 0; i < 17; i++) {
      const angle = 8 + i * 9.4;
      const up = Math.cos((angle / 180) * Math.PI);
      // Dividing by the cosine turns a limit on height into a length along the ray, less 0.72 for
      // the radius where it starts. At 8 degrees this leaves 0.98 / 0.99 - 0.72, about 0.27,
      // instead of the wanted 1.42. Near the side the cosine approaches 0, so 2.1 becomes the
      // limit and leaves at most 1.38.
      const room = Math.min((up > 0 ? 0.98 : 0.87) / Math.max(0.05, Math.abs(up)), 2.1) - 0.72;
      const long = Math.min(room, [1.42, 0.9, 1.14, 0.9][i % 4]!);
      if (long < 0.08) continue;
      stage.add(gold, ray, around(angle, 0.72, -0.12, { size: [0.7 + long * 0.8, long, 0.5] }));
      // For a ray of length 1 the black blade ends at 0.74 + 0.93 = 1.67 and the golden one at
      // 1.72, so gold shows at the tip as well as at the sides.
      stage.add(black, ray, around(angle, 0.74, -0.085, { size: [(0.7 + long * 0.8) * 0.66, long * 0.93, 0.5] }));
      if (i % 2 === 0)
        setStone(stage, roundCut, citrine, around(angle, 0.68 + long * 0.86, 0, { size: 0.034 }), { rim: 0.24 });
    }
    // The lion's head faces the portrait, on a collar that grows from the ring.
    const head = place(1.12, -0.22, 0.26, { turn: [4, -30, -4], size: 0.37 });
    addLionHead(stage.whole(head).at(head), cast);
    const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.2 });
    // From 156 to 121 degrees the leaves shrink from 0.3 to 0.2 and straighten from a lean of -60
    // to -30, so the collar fades out along the ring.
    for (let i = 0; i < 6; i++)
      stage.add(
        i % 2 ? warmGold : gold,
        leaf,
        around(156 - i * 7, 0.76, 0.14, { lean: -60 + i * 6, size: 0.3 - i * 0.02 }),
      );
    setStone(stage, grandCut, citrine, around(149, 0.81, 0.32, { size: 0.07 }), { rim: 0.16, beads: true });
    setStone(stage, stepCut, citrine, place(0, 0.79, 0.26, { size: [0.13, 0.12, 0.12] }), { rim: 0.16, beads: true });
    // The height falls with x to follow the curve of the ring: the stones land at 0.756 and about
    // 0.727, both close to 0.79 from the centre.
    for (const [x, size] of [
      [0.2, 0.075],
      [0.33, 0.055],
    ] as const)
      setStone(stage, roundCut, diamond, place(x, 0.8 - x * 0.22, 0.24, { size }), { rim: 0.2 });
  },
  corner: (stage) => {
    // Black and golden steps, and a fan in the corner.
    for (const way of bothWays) {
      for (const [i, long] of [1.75, 1.4, 1.05, 0.74].entries()) {
        // The spacing of 0.15 equals the drop of the short rod below, so each step ends at the
        // height of the line before it. The second line at 0.32, for example, drops to 0.17, where
        // the first one runs.
        const at = 0.17 + i * 0.15;
        stage.add(
          gold,
          rod(
            [
              [0.1, at, i * 0.02],
              [long / 2, at, i * 0.02],
              [long, at, i * 0.02],
            ],
            0.026,
          ),
          way,
        );
        stage.add(
          gold,
          rod(
            [
              [long, at, i * 0.02],
              [long, at - 0.08, i * 0.02],
              [long, at - 0.15, i * 0.02],
            ],
            0.026,
          ),
          way,
        );
      }
    }
    const tongue = blade(0.16, { ridge: 0.3, thick: 0.3 });
    for (const lean of [0, 18, 36, 54, 72, 90]) {
      const at = place(0.08, 0.08, 0.1, { turn: [8, 0, -lean], size: 0.86 });
      stage.add(gold, tongue, at);
      // The black blade is placed within the golden one, so it takes over its turn and size. A
      // change to the golden place moves both.
      stage.add(black, tongue, within(at, place(0, 0.06, 0.05, { size: [0.66, 0.86, 1] })));
    }
    setStone(stage, grandCut, citrine, place(0.2, 0.2, 0.34, { size: 0.17 }), { rim: 0.16, beads: true });
  },
  border: (stage) => {
    for (const [x, thick] of [
      [0.06, 0.03],
      [0.17, 0.02],
      [0.29, 0.024],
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
    stage.add(black, plate(tile(0.1, 2, 0.01), 0.02, 0.01), place(0.115, 0.5, -0.03));
    // The plates alternate every 0.25 and the pattern repeats every 0.5, which fits four times
    // into the length from -0.5 to 1.5. Another spacing must also divide that length, or the ends
    // no longer match.
    for (const y of [-0.25, 0.25, 0.75, 1.25]) {
      stage.add(gold, plate(tile(0.09, 0.1, 0.01), 0.05, 0.015), place(0.23, y, 0));
      stage.add(warmGold, plate(tile(0.06, 0.26, 0.02), 0.03, 0.01), place(0.23, y + 0.25, 0));
    }
  },
  cloth: (canvas, tall) => besides(canvas, 0.2, (layer) => lozenges(layer, '#e8a83c', tall)),
  lights: (canvas, middle) =>
    beamsFrom(canvas, { ...middle, radius: 1500, color: '#d8881c', count: 24, power: 0.15, soft: 13, seed: 4 }),
};
