/*
 * Builds a wintry portrait frame and paints the polar light over it. Rays from each ribbon are
 * added up in a square buffer of linear colour and weight, and a sampler turns that buffer into
 * colour and opacity for a point between -1 and 1, with y upwards. The sampler has two uses: a
 * separate layer for each ribbon, painted as the module loads, and one veil of both ribbons,
 * painted when a shining frame is built. The solid parts are modelled on a single stage, which is
 * framed last.
 */
import { Color } from 'three';
import { grandCut, quartzCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import type { Light } from '../studio/lights.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { clamp, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { limb, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, type Stone, topaz } from '../studio/stones.ts';
import { band, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const night = enamel('#101c9c');
const ice: Stone = { color: '#b4f2ff', depth: '#1c6cc8', fire: 0.04 };
const clear: Stone = { color: '#e4fbff', depth: '#4a9ce0', fire: 0.05 };
const deep: Stone = { color: '#6cc4ff', depth: '#1830a8' };

/**
 * Three.js turns these hex values into linear light, so the blending and adding up in the buffer
 * are linear too.
 */
const [white, green, cyan, violet, rose] = ['#eafff0', '#1cff90', '#12d4e8', '#7a48ff', '#ff50d0'].map(
  (color) => new Color(color),
) as [Color, Color, Color, Color, Color];

/**
 * The buffer's side in pixels. It spans -1 to 1, so one unit is 192 pixels.
 */
const size = 384;

/** Folded ribbons of light around the ring: their angles and heights. */
const ribbons = [
  { from: -122, to: 92, away: 0.725, folds: 7, swing: 3.9, tall: 0.8, power: 1, seed: 21 },
  { from: -92, to: 122, away: 0.755, folds: 5, swing: 5.4, tall: 0.62, power: 0.8, seed: 4 },
] as const;

/**
 * Draws the ribbons' light. Each point of the lower edge emits a ray upwards. At the folds the rays overlap, which
 * makes them brighter.
 */
function painted(some: readonly (typeof ribbons)[number][]): Float32Array {
  // Four floats per pixel: red, green and blue multiplied by their weight, then the sum of the
  // weights, by which the sampler divides.
  const light = new Float32Array(size * size * 4);
  // Noise along the ribbon: fine for the rays, coarse for their height.
  const noise = (count: number, dice: () => number) => {
    // One value more than there are cells, because the last cell also reads its right neighbour.
    // The clamp below keeps the index inside: with 170 cells, t = 1 gives 169.98 and so cell 169.
    const values = Array.from({ length: count + 1 }, () => dice());
    return (t: number) => {
      const at = clamp(t, 0, 0.9999) * count;
      const i = Math.floor(at);
      return mix(values[i]!, values[i + 1]!, ease(0, 1, at - i));
    };
  };
  for (const { from, to, away, folds, swing, tall, power, seed } of some) {
    const dice = seeded(seed);
    // All three draw from the same dice, so changing their order or counts changes the whole
    // ribbon.
    const [fine, middling, coarse] = [noise(170, dice), noise(60, dice), noise(12, dice)];
    const count = 5200;
    for (let i = 0; i < count; i++) {
      const t = i / count;
      const wave = t * folds * turn;
      // Measured from the top, clockwise. The swing slows the advance at the folds but never
      // reverses it: for the first ribbon it takes at most about 171 from a speed of 214.
      const angle = ((from + (to - from) * t + swing * Math.sin(wave)) / 360) * turn;
      const hem = away + 0.018 * Math.cos(wave) + 0.015 * Math.sin(t * 9);
      const [x, y] = [Math.sin(angle) * hem, Math.cos(angle) * hem];
      // The rays point upwards and spread slightly.
      const lean = angle * 0.3;
      const [right, up] = [Math.sin(lean), Math.cos(lean)];
      // How far the ray can go before it reaches 0.975 at the side or the top. Position and lean
      // have the same sign, so absolute values are enough, and the small minimum prevents a
      // division by zero at the very top.
      const room = Math.min((0.975 - Math.abs(x)) / Math.max(1e-3, Math.abs(right)), (0.975 - y) / up);
      const long = Math.min(tall * (0.55 + 0.45 * coarse(t)), room) * (0.72 + 0.28 * middling(t));
      const ray = power * (0.25 + 0.75 * fine(t) ** 2 + 0.35 * middling(t)) * ease(0, 0.1, t) * ease(1, 0.9, t);
      // Reduces the light at the folds, where rays overlap.
      const fold = clamp(1 + (swing * folds * turn * Math.cos(wave)) / (to - from), 0.3, 1) ** 0.5;
      // About 1.4 samples per pixel, so that the ray has no gaps: a length of 0.5 covers 96 pixels
      // and gets 135 steps.
      const steps = Math.ceil(long * size * 0.7);
      // The nine negative steps lie below the hem and soften it: their strength rises from 0.01 at
      // -9 to 0.81 at -1.
      for (let k = -9; k < steps; k++) {
        const high = k / steps;
        const alpha = high < 0 ? (1 + k / 10) ** 2 : (1 - high) ** 1.5 * (0.55 + 0.6 * Math.exp(-high * 9));
        // The clone is needed because lerp changes its own object, and white is shared by all
        // samples. Each blend covers the one before it: at a height of 0.31 the ray is halfway
        // from green to cyan.
        const color = white
          .clone()
          .lerp(green, ease(-0.1, 0.06, high))
          .lerp(cyan, ease(0.2, 0.42, high))
          .lerp(violet, ease(0.4, 0.66, high))
          .lerp(rose, ease(0.66, 0.95, high));
        // Subtracting half a pixel makes whole numbers stand for pixel centres. Rows count
        // downwards, so y is flipped.
        const [column, row] = [
          ((x + right * high * long + 1) / 2) * size - 0.5,
          ((1 - y - up * high * long) / 2) * size - 0.5,
        ];
        const [c, r] = [Math.floor(column), Math.floor(row)];
        for (const [dc, dr] of [
          [0, 0],
          [1, 0],
          [0, 1],
          [1, 1],
        ] as const) {
          // Without this check a column outside the buffer would land in a neighbouring row.
          if (c + dc < 0 || r + dr < 0 || c + dc >= size || r + dr >= size) continue;
          // Shares the sample among four pixels by distance: at column 10.25, column 10 gets 0.75
          // and column 11 gets 0.25. The shares add up to 1, so moving a ray by less than a pixel
          // doesn't make it flicker in strength.
          const part = Math.abs(1 - dc - (column - c)) * Math.abs(1 - dr - (row - r)) * alpha * ray * fold * 0.15;
          const at = ((r + dr) * size + c + dc) * 4;
          light[at]! += color.r * part;
          light[at + 1]! += color.g * part;
          light[at + 2]! += color.b * part;
          light[at + 3]! += part;
        }
      }
    }
  }
  return light;
}

function veil(some: readonly (typeof ribbons)[number][]) {
  const light = painted(some);
  return (x: number, y: number): [number, number, number, number] => {
    // Takes the nearest pixel. The edge x = 1 gives column 384, which the clamp below brings back
    // to 383.
    const [column, row] = [Math.floor(((x + 1) / 2) * size), Math.floor(((1 - y) / 2) * size)];
    const at = (clamp(row, 0, size - 1) * size + clamp(column, 0, size - 1)) * 4;
    const sum = light[at + 3]!;
    // Almost empty pixels are fully transparent, which also avoids dividing by zero.
    if (sum < 0.004) return [0, 0, 0, 0];
    const border = ease(0.985, 0.86, Math.max(Math.abs(x), Math.abs(y)));
    const bright = 0.9 + 0.5 * ease(0.8, 2.4, sum);
    const [red, green, blue] = [0, 1, 2].map((i) => Math.min(1, (light[at + i]! / sum) * bright));
    // Opacity approaches 1 but can't exceed it, however many rays overlap: a sum of 0.5 gives
    // 0.53, and a sum of 2 gives 0.95.
    return [red!, green!, blue!, (1 - Math.exp(-1.5 * sum)) * border];
  };
}

/** Separate layers, so that the ribbons can sway independently. */
export const curtains = ribbons.map((ribbon): Light => {
  const color = veil([ribbon]);
  return {
    width: 256,
    height: 256,
    color: (x, y) => {
      // The layer's y runs opposite to the sampler's, hence the minus sign.
      const [red, green, blue, alpha] = color(x, -y);
      // The sampler returns linear colour, so it is encoded as sRGB before scaling to 255. Alpha
      // is only scaled.
      const { r, g, b } = new Color(red, green, blue).convertLinearToSRGB();
      return [r * 255, g * 255, b * 255, alpha * 255];
    },
  };
});

/** A snow crystal of silver and diamonds, of radius 1. */
function addSnowflake(stage: Stage): void {
  const bar = (from: [number, number], to: [number, number], thick: number) =>
    rod(
      [
        [...from, 0],
        [...to, 0],
      ],
      (t) => thick * (1 - 0.35 * t),
      { along: 8, around: 10 },
    );
  // Every part of an arm is laid out along y and then turned with it, so a change here appears six
  // times.
  for (let i = 0; i < 6; i++) {
    const arm = place(0, 0, 0, { turn: [0, 0, i * 60] });
    stage.add(coldSilver, bar([0, 0], [0, 0.93], 0.1), arm);
    for (const side of [1, -1]) {
      stage.add(coldSilver, bar([0, 0.42], [side * 0.27, 0.68], 0.08), arm);
      stage.add(coldSilver, bar([0, 0.66], [side * 0.18, 0.85], 0.065), arm);
    }
    setStone(stage, grandCut, diamond, within(arm, place(0, 0.96, 0.05, { size: 0.085 })), {
      plain: true,
      metal: coldSilver,
    });
    setStone(stage, grandCut, clear, within(arm, place(0, 0.5, 0.1, { size: 0.085 })), {
      plain: true,
      metal: coldSilver,
    });
  }
  setStone(stage, grandCut, topaz, place(0, 0, 0.12, { size: 0.22 }), { metal: coldSilver, rim: 0.2, beads: true });
}

const snow: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.6,
  specularColor: '#c8e4ff',
  emissive: '#b4d4ff',
  emissiveIntensity: 0.22,
};
const [lee, crest] = [new Color('#6ca4f4'), new Color('#ffffff')];
/** Snow along the lower right of the ring. */
const drift = tinted(
  limb(
    way([
      [-0.1, -0.94, 0.3],
      [0.3, -0.93, 0.34],
      [0.62, -0.9, 0.36],
      [0.8, -0.9, 0.36],
      [0.95, -0.935, 0.3],
    ]),
    { up: [0, 0, 1], along: 60, around: 30, size: (t) => [0.022 + 0.056 * Math.sin(Math.PI * t ** 1.15) ** 0.8, 0.08] },
  ),
  (_, facing) => lee.clone().lerp(crest, ease(-0.4, 0.85, facing.y)),
);

/** Northern lights over a winter night, with ice crystals around the ring and a snowflake. */
export const aurora = (shines: boolean) => (): Subject => {
  const stage = frameStage(dayLight, 220);
  band(stage, night, 0.64, 0.745, 0.04);
  hoop(stage, coldSilver, 0.643, 0.023, 0.03);
  hoop(stage, coldSilver, 0.748, 0.02, 0.02);
  stones(stage, [topaz, diamond], 0.694, { count: 32, size: 0.025, z: 0.05, metal: coldSilver });
  // Both sides use the same dice, the left one first, so their crystals are twisted differently.
  const dice = seeded(5);
  // Ice grows upwards from the snow on both sides, higher on the left.
  for (const [side, grown] of [
    [-1, 1],
    [1, 0.8],
  ] as const) {
    // Position, full length, thickness, lean, depth and stone. A positive lean tips the crystal
    // outwards, a negative one towards the middle.
    for (const [x, long, thick, lean, z, kind] of [
      [0.79, 0.78, 0.3, 3, 0.1, ice],
      [0.66, 0.5, 0.26, -8, 0.2, deep],
      [0.865, 0.46, 0.2, 4, 0.22, clear],
      [0.55, 0.32, 0.2, -20, 0.26, clear],
      [0.76, 0.3, 0.2, 4, 0.34, ice],
      [0.43, 0.2, 0.15, -30, 0.28, ice],
    ] as const) {
      // The crystal is scaled by half its length and raised by the same amount, so it grows from
      // its foot at -0.93 and leans around it. The first one has a half of 0.39 on the left and
      // 0.312 on the right.
      const half = (long * grown) / 2;
      stage.stone(
        quartzCut,
        kind,
        within(
          place(side * x, -0.93, z, { turn: [0, 0, -side * lean] }),
          place(0, half, 0, { turn: [12, 12 + 30 * dice(), 0], size: [thick, half, thick] }),
        ),
      );
    }
    // The drift is modelled for the right side only, and a width of -1 mirrors it to the left.
    stage.add(snow, drift, place(0, 0, 0, { size: [side, 1, 1] }));
  }
  addSnowflake(stage.at(place(0, -0.79, 0.4, { size: 0.2 })));
  return framed(stage, { glow: 1, veil: shines ? veil(ribbons) : undefined }, [
    { at: [-0.72, -0.4, 0.3], size: 34, phase: 0 },
  ]);
};

export default aurora(true);
