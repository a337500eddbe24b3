/*
 * Builds the crest and corner ornaments of one card level and paints its background. The crest is
 * just a right half: `card()` in svip.ts draws its picture twice, once flipped about x = 0, so the
 * stone at x = 0 is completed by its mirror image. The corner picture has its origin in the card's
 * corner and is flipped into the other three.
 */
import { bokeh, lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, type Look } from '../../studio/looks.ts';
import { place } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { diamond, topaz } from '../../studio/stones.ts';
import { addWing } from '../../subjects/phoenix.ts';
import { around, band, blade, coldSilver, hoop, stones } from '../../subjects/portrait.ts';
import { besides, silk } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const down: Look = { color: '#ffffff', metalness: 0.1, roughness: 0.5, emissive: '#b8d4ff', emissiveIntensity: 0.16 };
const ground = enamel('#0c2c66');

/** The wings of a swan: broad white feathers that turn blue at their ends. */
export const swanWings: Level = {
  accent: '#9edbff',
  light: '#3c90ff',
  night: '#081834',
  lighting: dayLight,
  exposure: 0.92,
  crest: (stage) => {
    // The ring starts at 0.65, just inside the disc of 0.66 that `card()` paints behind the
    // portrait, so no gap opens between them. The hoops sit on its two edges.
    band(stage, ground, 0.65, 0.74, 0.04, 0.1);
    hoop(stage, coldSilver, 0.643, 0.023, 0.12);
    hoop(stage, coldSilver, 0.745, 0.02, 0.11);
    stones(stage, [diamond, topaz], 0.694, { count: 38, size: 0.024, z: 0.15, metal: coldSilver });
    addWing(stage, place(0.5, -0.4, -0.05, { turn: [0, 0, -50], size: [0.47, 0.5, 0.4] }), {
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
    for (const lean of [-62, -36, -12]) {
      stage.add(coldSilver, blade(0.3, { ridge: 0.4, bend: -0.2 }), around(176, 0.8, 0.14, { lean, size: 0.26 }));
    }
    setStone(stage, grandCut, topaz, place(0, -0.82, 0.26, { size: 0.11 }), { metal: coldSilver, beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, coldSilver);
    const feather = blade(0.2, { barbs: 5, around: 60, deep: 0.05, slant: 0.4, arch: 0.2, bend: 0.1 });
    // The leans pair up around the diagonal, 12 with 78 and 30 with 60. Larger feathers lie
    // higher: size 0.62 gives z 0.162, size 0.92 gives 0.192.
    for (const [lean, size] of [
      [12, 0.62],
      [78, 0.62],
      [30, 0.8],
      [60, 0.8],
      [45, 0.92],
    ] as const)
      stage.add(down, feather, place(0.2, 0.2, 0.1 + size * 0.1, { turn: [6, 0, -lean], size }));
    setStone(stage, roundCut, topaz, place(0.24, 0.24, 0.3, { size: 0.12 }), { metal: coldSilver, beads: true });
  },
  scene: (canvas) => {
    besides(canvas, 0.9, (layer) => silk(layer, '#2c68d0', 9));
    // The radius is half of 1240, so the two lights just meet at x = 620.
    for (const x of [0, 1240]) lightUp(canvas, { x, y: 1500, radius: 620, color: '#2c68d0', power: 0.26 });
    bokeh(canvas, {
      count: 34,
      area: [40, 60, 1200, 1700],
      colors: ['#9edbff', '#ffffff'],
      size: [3, 26],
      power: 0.18,
    });
  },
};
