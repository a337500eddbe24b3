/*
 * Builds a ring with white feathers, a diadem and corner twigs out of fixed settings and a few
 * drawing functions. The crest and the corner add solid pieces to the stage they are given, while
 * the cloth and the lights paint on a canvas. Only the two looks are prepared on loading, and no
 * state is kept between calls. Angles around the portrait are in degrees from the top, so 90 is at
 * the side.
 */
import { lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, type Look } from '../../studio/looks.ts';
import { place, scroll, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { rod } from '../../studio/shapes.ts';
import { diamond, topaz } from '../../studio/stones.ts';
import { addWing } from '../../subjects/phoenix.ts';
import { around, band, blade, coldSilver, hoop, stones } from '../../subjects/portrait.ts';
import { besides, plumage, silk } from '../dark.ts';
import type { Level } from '../level.ts';
import { bothWays } from '../scrolls.ts';

/** Like mother-of-pearl, so that each feather shines. */
const down: Look = {
  color: '#ffffff',
  metalness: 0.55,
  roughness: 0.26,
  clearcoat: 1,
  clearcoatRoughness: 0.08,
  emissive: '#a8ccff',
  emissiveIntensity: 0.14,
};
const ground = enamel('#0c2c66');

/** Swan wings: broad white feathers with blue tips. */
export const swanWings: Level = {
  accent: '#9edbff',
  light: '#3c90ff',
  night: '#081834',
  lighting: dayLight,
  exposure: 0.92,
  closer: 0.74,
  // The hoops at 0.643 and 0.745 cover the edges of the band from 0.65 to 0.74, and the stones at
  // 0.694 follow its middle, so these radii must change together.
  crest: (stage) => {
    band(stage, ground, 0.65, 0.74, 0.04, 0.1);
    hoop(stage, coldSilver, 0.643, 0.023, 0.12);
    hoop(stage, coldSilver, 0.745, 0.02, 0.11);
    stones(stage, [diamond, topaz], 0.694, { count: 38, size: 0.024, z: 0.15, metal: coldSilver });
    addWing(stage, place(0.5, -0.25, -0.05, { turn: [0, 0, -31], size: [0.5, 0.43, 0.4] }), {
      look: down,
      dyes: [
        ['#eef6ff', '#5aa8f0'],
        ['#f8fcff', '#a4d8ff'],
        ['#ffffff', '#d4e6ff'],
        ['#ffffff', '#ffffff'],
      ],
      broad: 1.3,
      metal: coldSilver,
      stones: [topaz],
    });
    // A diadem on top.
    const point = blade(0.2, { ridge: 0.5, thick: 0.4 });
    // Each step outwards is lower and further back: the height falls from 0.29 to 0.14 and z from
    // 0.14 to 0.11, which keeps the middle blade dominant.
    for (const [i, angle] of [0, 9, 18, 27].entries()) {
      stage.add(coldSilver, point, around(angle, 0.74, 0.14 - i * 0.01, { size: [0.34, 0.29 - i * 0.05, 0.3] }));
      const size = 0.058 - i * 0.008;
      setStone(stage, roundCut, i % 2 ? diamond : topaz, around(angle, 0.79, 0.2, { size }), {
        metal: coldSilver,
        rim: 0.2,
      });
    }
    // Small silver feathers over the base of the wing.
    const cover = blade(0.36, { ridge: 0.4, bend: 0.16, barbs: 3, deep: 0.04, slant: 0.35, around: 36 });
    // Row 1 is shifted by half a step of 11 degrees, so its first feather at 150.5 covers the gap
    // between those of row 0 at 156 and 145. The last feather of row 0 shrinks to 0.3 * 0.68 =
    // 0.204.
    for (const [row, count, size] of [
      [0, 9, 0.3],
      [1, 8, 0.2],
    ] as const)
      for (let i = 0; i < count; i++)
        stage.add(
          row ? coldSilver : down,
          cover,
          around(156 - (i + row * 0.5) * 11, 0.72, 0.12 + row * 0.05, {
            lean: -46 + i * 5,
            size: size * (1 - 0.04 * i),
          }),
        );
    setStone(stage, grandCut, topaz, around(148, 0.8, 0.3, { size: 0.07 }), { metal: coldSilver, beads: true });
  },
  corner: (stage) => {
    // A slim twig along each border, which leaves space for the wings.
    const tongue = blade(0.24, { ridge: 0.5, thick: 0.34, bend: 0.14 });
    for (const way of bothWays) {
      const line = scroll(0.16, 0.15, 2, 1.5, 300, { late: 5, steps: 40 });
      stage.add(
        coldSilver,
        rod(line, (t) => 0.034 * (1.1 - 0.7 * t), { along: 120 }),
        way,
      );
      // The leaves of a pair are turned 34 degrees to either side of -90. The negative width for
      // side -1 mirrors the leaf, so that its bend is mirrored too.
      for (const [i, x] of [0.4, 0.62, 0.84, 1.06].entries())
        for (const side of [1, -1])
          stage.add(
            coldSilver,
            tongue,
            within(
              way,
              place(x, 0.15, 0.06, {
                turn: [8, 0, -90 + side * 34],
                size: [side * (0.3 - i * 0.03), 0.3 - i * 0.03, 0.3],
              }),
            ),
          );
    }
    for (const lean of [12, 45, 78])
      stage.add(coldSilver, tongue, place(0.16, 0.16, 0.12, { turn: [8, 0, -lean], size: lean === 45 ? 0.62 : 0.46 }));
    setStone(stage, roundCut, topaz, place(0.2, 0.2, 0.3, { size: 0.13 }), { metal: coldSilver, beads: true });
    setStone(stage, roundCut, diamond, place(0.5, 0.5, 0.2, { size: 0.06 }), { metal: coldSilver, rim: 0.2 });
  },
  cloth: (canvas, tall) => besides(canvas, 0.26, (layer) => plumage(layer, '#6cb0ff', tall)),
  lights: (canvas) => {
    besides(canvas, 0.6, (layer) => silk(layer, '#2c68d0', 9));
    // The glows come after the silk, so they light it up at both edges of the canvas.
    for (const x of [0, canvas.canvas.width])
      lightUp(canvas, { x, y: 1500, radius: 620, color: '#2c68d0', power: 0.26 });
  },
};
