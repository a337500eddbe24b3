/*
 * Places a dragon beside the crowned ring, a rose with three layers of petals in the corner, and a
 * border with a wavy tendril. The dragon is built through a stage of its own that scales and moves
 * all its parts at once, while the other pieces are placed directly. The card names no lighting or
 * exposure of its own. Its backdrop takes the same pink family as the hide and the stones.
 */
import { Color } from 'three';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, pearl, roseGold } from '../../studio/looks.ts';
import { type Point, place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball, rod } from '../../studio/shapes.ts';
import { pinkSapphire } from '../../studio/stones.ts';
import type { Hide } from '../../subjects/dragon.ts';
import { around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { addRampantDragon } from '../../subjects/rampant_dragon.ts';
import { addTiara } from '../../subjects/tiara.ts';
import { besides, plumage, silk } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const rose: Hide = {
  back: new Color('#c0186c'),
  flank: new Color('#ff62ae'),
  belly: new Color('#ffd8c8'),
  mane: [new Color('#8c0850'), new Color('#ffb050')],
  flames: { apart: 0.045, tall: 1.25 },
};
const ground = enamel('#5c0a38');

/** Two rose dragons on both sides of a crown. */
export const roseDragons: Level = {
  accent: '#ffb1de',
  light: '#ff44ac',
  night: '#28081e',
  closer: 0.66,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.745, 0.04, 0.1);
    hoop(stage, gold, 0.643, 0.024, 0.12);
    hoop(stage, gold, 0.75, 0.024, 0.11);
    stones(stage, [pinkSapphire], 0.696, { count: 36, size: 0.027, z: 0.15 });
    // Scaled to end above the panel with the name.
    const dragon = stage.at(place(0.14, 0.09, 0, { size: [0.9, 0.86, 0.9] }));
    // Everything the dragon adds passes through the scaled stage. A point at height -1 ends at
    // -0.86 + 0.09 = -0.77, so resizing the dragon also moves its feet.
    addRampantDragon(dragon, rose);
    const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.2 });
    // The five leaves run from 154 to 122 degrees and shrink from 0.32 to 0.2, each slightly
    // behind the one before, so they overlap in one direction.
    for (let i = 0; i < 5; i++)
      stage.add(
        i % 2 ? gold : roseGold,
        leaf,
        around(154 - i * 8, 0.76, 0.14 - i * 0.01, { lean: -58 + i * 5, size: 0.32 - i * 0.03 }),
      );
    addTiara(stage, [pinkSapphire]);
    setStone(stage, grandCut, pinkSapphire, around(148, 0.81, 0.3, { size: 0.08 }), { rim: 0.16, beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold, true);
    const petal = blade(0.4, { arch: 0.3, ridge: 0.2, thick: 0.14 });
    // Each layer has fewer and smaller petals and lies further forward. Adding z * 90 turns the
    // layers by 9, 16.2 and 23.4 degrees, so their petals do not start in line.
    for (const [count, size, z] of [
      [7, 0.42, 0.1],
      [6, 0.32, 0.18],
      [5, 0.2, 0.26],
    ] as const)
      for (let i = 0; i < count; i++)
        stage.add(roseGold, petal, place(0.34, 0.34, z, { turn: [22, 0, (i * 360) / count + z * 90], size }));
    setStone(stage, roundCut, pinkSapphire, place(0.34, 0.34, 0.36, { size: 0.1 }), { beads: true });
  },
  border: (stage) => {
    for (const [x, thick] of [
      [0.06, 0.032],
      [0.27, 0.022],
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
    // A wavy tendril that repeats with each piece, with a leaf on each side.
    const tendril = Array.from({ length: 49 }, (_, i): Point => {
      // The 48 steps cover y from -0.5 to 1.5, exactly two waves. Both ends have x = 0.165 and the
      // same slope, so the next piece continues without a kink.
      const y = -0.5 + (i / 48) * 2;
      return [0.165 + 0.05 * Math.sin(y * 2 * Math.PI), y, 0.01];
    });
    stage.add(gold, rod(tendril, 0.014, { along: 160, around: 8 }));
    const leaf = blade(0.34, { ridge: 0.4, thick: 0.3 });
    for (const y of [-0.5, 0, 0.5, 1]) {
      // The sides alternate, as the doubled heights are -1, 0, 1 and 2. The remainder of -1 is -1,
      // which also counts as true, so the lowest leaf gets side 1.
      const side = Math.round(y * 2) % 2 ? 1 : -1;
      stage.add(roseGold, leaf, place(0.165, y, 0.02, { turn: [0, 0, side * 48], size: 0.15 }));
      // A quarter wave above each leaf the tendril is 0.05 away from the middle line, so the pearl
      // sits in the hollow of its bow.
      stage.add(pearl, ball(0.028, 16), within(place(0.165, y + 0.25, 0.03), place()));
    }
  },
  cloth: (canvas, tall) => besides(canvas, 0.3, (layer) => plumage(layer, '#ff5cb4', tall, 0)),
  lights: (canvas) => {
    besides(canvas, 0.7, (layer) => silk(layer, '#c0247c', 5));
  },
};
