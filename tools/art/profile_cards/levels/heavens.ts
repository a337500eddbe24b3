/*
 * Draws a badge with a star of blue and silver rays, a darker star behind it, and a crescent moon
 * on an elliptical orbit. The flag `near` selects a narrower layout: it shortens the sideward rays
 * and changes orbit and moon together. Crest, corner and border share the looks and stones defined
 * at the top. The cloth and the lights are painted separately on a canvas, sized from its pixels.
 */
import { lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, gold, type Look } from '../../studio/looks.ts';
import { turn } from '../../studio/numbers.ts';
import { type Point, place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball, rod } from '../../studio/shapes.ts';
import { diamond, type Stone, sapphire } from '../../studio/stones.ts';
import { arc, around, band, blade, coldSilver, hoop, polar, stones } from '../../subjects/portrait.ts';
import { besides, constellations, stars } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const ice: Stone = { color: '#eef6ff', depth: '#5c8cf0', fire: 0.05 };
const ground = enamel('#141c6c');
const blue: Look = { color: '#2448f0', metalness: 0.92, roughness: 0.26, emissive: '#1020a0', emissiveIntensity: 0.35 };
const bright: Look = { ...coldSilver, color: '#ffffff', emissive: '#a8c8ff', emissiveIntensity: 0.35 };

/** What stands behind is of dark gold. */
const dusk: Look = { ...gold, color: '#c08838', roughness: 0.24 };
const moonlit: Look = { ...gold, color: '#ffe2a0', roughness: 0.16, emissive: '#a06818', emissiveIntensity: 0.25 };

/** The heavens turn around the person: a star, and the moon on its orbit. */
export const heavens: Level = {
  accent: '#a9daff',
  light: '#4a6cff',
  night: '#070a26',
  lighting: dayLight,
  exposure: 0.95,
  closer: 1,
  open: true,
  crest: (stage, near) => {
    band(stage, ground, 0.65, 0.75, 0.04, 0.14);
    hoop(stage, coldSilver, 0.643, 0.024, 0.16);
    hoop(stage, coldSilver, 0.756, 0.026, 0.15);
    stones(stage, [sapphire], 0.698, { count: 22, size: 0.036, z: 0.19, metal: coldSilver, cut: roundCut });
    // A star of few broad rays; the one to the side carries the great stones.
    const ray = blade(0.17, { wide: (t) => (1 - t) ** 0.8 + 0.01, ridge: 0.75, thick: 0.6 });
    // With `near`, rays lose length the more they point sideways: the one at 0 degrees keeps all
    // of it, at 60 it keeps 0.625 and at 90 half. Both stars use this, so they shrink alike.
    const reach = (angle: number) => (near ? 1 - 0.5 * Math.sin((angle / 360) * turn) ** 2 : 1);
    for (const [angle, long] of [
      [0, 0.33],
      [30, 0.42],
      [60, 0.82],
      [90, 0.86],
      [120, 0.74],
    ] as const) {
      const tall = long * reach(angle);
      const size = 0.8 + tall * 0.5;
      stage.add(bright, ray, around(angle, 0.7, 0, { size: [size, tall, 0.6] }));
      // Narrower, shorter and slightly in front, so that the bright ray shows as an edge. At 90
      // degrees the tips lie at 1.56 and about 1.46.
      stage.add(blue, ray, around(angle, 0.72, 0.035, { size: [size * 0.62, tall * 0.86, 0.6] }));
    }
    hoop(stage, gold, 0.788, 0.02, 0.2);
    // Behind it, darker ones.
    for (const [angle, long] of [
      [15, 0.28],
      [45, 0.5],
      [75, 0.76],
      [105, 0.74],
      [136, 0.36],
    ] as const)
      stage.add(dusk, ray, around(angle, 0.7, -0.14, { size: [0.9, long * reach(angle), 0.5] }));
    // One orbit, seen from the side, on which the moon stands.
    const orbit = Array.from({ length: 48 }, (_, i): Point => {
      // 48 steps of 7.5 degrees make a full turn. The last point is at 352.5 and the first is not
      // repeated, because the rod is told to close itself.
      const [x, y] = polar(i * 7.5, 1);
      return [x * (near ? 1.4 : 1.96), y * (near ? 0.7 : 0.6), -0.3 + y * 0.1];
    });
    stage.add(dusk, rod(orbit, 0.02, { along: 260, closed: true }));
    // The moon holds a planet.
    const moon = near ? place(1.2, 0, 0.1, { size: 0.73 }) : place(1.63, 0, 0.1, { size: 1.12 });
    // Swells from 0.003 at the ends to 0.123 in the middle, which makes a crescent with fine
    // points that still have some thickness. `t` has to stay within 0 and 1, since a negative sine
    // raised to 1.2 is NaN.
    const thick = (t: number) => 0.12 * Math.sin(Math.PI * t) ** 1.2 + 0.003;
    stage.add(
      moonlit,
      arc(
        -14,
        194,
        () => 0.32,
        (t) => [thick(t), thick(t) * 0.7],
      ),
      moon,
    );
    setStone(stage, grandCut, ice, within(moon, place(0.05, 0, 0.06, { size: 0.12 })), {
      metal: coldSilver,
      rim: 0.16,
    });
    setStone(stage, grandCut, diamond, around(0, 0.755, 0.32, { size: 0.105 }), {
      metal: coldSilver,
      rim: 0.16,
      beads: true,
    });
    setStone(stage, grandCut, sapphire, around(148, 0.81, 0.32, { size: 0.08 }), {
      metal: coldSilver,
      rim: 0.16,
      beads: true,
    });
  },
  corner: (whole) => {
    // Scales the whole corner at once; the numbers below are in the larger, unscaled measure.
    const stage = whole.at(place(0, 0, 0, { size: 0.66 }));
    addScrolls(stage, coldSilver);
    // The added 0.01 keeps the tip from shrinking to zero width.
    const ray = blade(0.2, { wide: (t) => (1 - t) ** 0.8 + 0.01, ridge: 0.2, thick: 0.5 });
    for (const [lean, size] of [
      [0, 1.1],
      [90, 1.1],
      [45, 0.95],
    ] as const)
      stage.add(bright, ray, place(0.3, 0.3, 0.16, { turn: [0, 0, -lean], size }));
    setStone(stage, grandCut, sapphire, place(0.3, 0.3, 0.34, { size: 0.2 }), {
      metal: coldSilver,
      rim: 0.15,
      beads: true,
    });
  },
  // The ornaments repeat at a distance of 1, and the rods run half a unit past both 0 and 1. Keep
  // that spacing, or the pattern at the two ends will no longer match.
  border: (stage) => {
    for (const [x, thick] of [
      [0.06, 0.03],
      [0.26, 0.02],
    ] as const)
      stage.add(
        coldSilver,
        rod(
          [
            [x, -0.5, 0],
            [x, 0.5, 0],
            [x, 1.5, 0],
          ] as Point[],
          thick,
        ),
      );
    for (const y of [-0.5, 0.5, 1.5])
      setStone(stage, roundCut, sapphire, place(0.16, y, 0.02, { size: 0.06 }), { metal: coldSilver, rim: 0.2 });
    // A ball of radius 1, so the sizes below are its half axes: 0.3 up and down leaves room for
    // the stones halfway between two bars.
    const bar = ball(1, 20);
    for (const y of [0, 1]) stage.add(gold, bar, place(0.16, y, 0.01, { size: [0.03, 0.3, 0.03] }));
  },
  cloth: (canvas, tall) => besides(canvas, 0.34, (layer) => constellations(layer, '#7c9cff', tall)),
  lights: (canvas) => {
    const { width, height } = canvas.canvas;
    stars(canvas, ['#4a6cff', '#7a4cff', '#2c9cff']);
    // Centred on the lower edge, so just the upper half of the glow falls on the canvas; its
    // radius of 0.7 widths reaches beyond both sides.
    lightUp(canvas, { x: width / 2, y: height, radius: width * 0.7, color: '#2c50c0', power: 0.45 });
  },
};
