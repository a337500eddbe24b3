/**
 * The layout of the camera effects. The folder of an effect also has `tile.webp` (195 by 174 pixels), which stands for
 * it in the list. `npm run art -- effects/crown` renders all its pictures.
 *
 * The unit of length is the distance between the eyes (6.3 cm on an adult). The origin is the point between them, x
 * goes to the right edge of the picture, y down. In this unit a head is 2.45 wide and 3 deep. Its top is 1.9 above the
 * eyes, its chin 1.8 below, and the ears are 1.6 behind them.
 *
 * A part is rendered on a head that turns around the origin. The head hides what is behind it, but is itself not in the
 * picture. The camera is in front of it, at eye level.
 */
export interface EffectPart {
  /**
   * `public/assets/orvik/effects/{effect}/{picture}.webp`, with a column for each of `turns` and a row for each frame
   * of `loop`.
   */
  readonly picture: string;
  /**
   * The rotation of the head in each column, in degrees, ascending. Positive: turned to the right edge of the picture.
   */
  readonly turns: readonly number[];
  /** The position of the picture on the head, the same for all columns and rows. */
  readonly box: { readonly left: number; readonly top: number; readonly width: number; readonly height: number };
  /**
   * How far the part's centre lies behind the eyes; negative when it lies in front of them. Used to move the part when
   * the head nods.
   */
  readonly depth: number;
  /** An endless animation, such as wings or flames, with `moments` frames. */
  readonly loop?: { readonly moments: number; readonly seconds: number };
  readonly motion?: EffectMotion;
  /** For light, which brightens what is behind it. The picture is rendered on black, without transparency. */
  readonly glows?: boolean;
}

/**
 * Moves the whole picture. `float`: up and down by `amount` units. `sway`: rotates by `amount` degrees to both sides
 * around the middle of the lower edge. `pulse`: grows by `amount` (0.1: a tenth). `flicker`: loses up to `amount` of
 * its opacity.
 */
export interface EffectMotion {
  readonly kind: 'float' | 'sway' | 'pulse' | 'flicker';
  readonly amount: number;
  readonly seconds: number;
}

/** Particles around the head: hearts, embers, snow. */
export interface EffectMotes {
  /** A row of `kinds` square cells. */
  readonly picture: string;
  readonly kinds: number;
  /** How many are visible at a time. Each one adds to the cost of every frame. */
  readonly count: number;
  /** The smallest and the largest size. */
  readonly size: readonly [number, number];
  /** `orbit`: around the head, and hidden behind it. */
  readonly path: 'rise' | 'fall' | 'orbit';
  /** How long a particle takes for its path. */
  readonly seconds: number;
  readonly glows?: boolean;
}

export interface EffectArt {
  /** Drawn in this order. */
  readonly parts: readonly EffectPart[];
  readonly motes?: EffectMotes;
}

const views = [-40, -27, -13, 0, 13, 27, 40];

/** By the back-end's effect id. */
export const effectArt: Readonly<Record<string, EffectArt>> = {
  crown: {
    parts: [{ picture: 'crown', turns: views, box: { left: -2.5, top: -3.2, width: 5, height: 2.6 }, depth: 1.35 }],
  },
  cat: {
    parts: [
      { picture: 'ears', turns: views, box: { left: -2.4, top: -3.1, width: 4.8, height: 2.1 }, depth: 0.85 },
      { picture: 'nose', turns: views, box: { left: -1.9, top: 0.25, width: 3.8, height: 1.1 }, depth: -0.3 },
    ],
  },
  fox: {
    parts: [
      { picture: 'ears', turns: views, box: { left: -2.4, top: -3.4, width: 4.8, height: 2.4 }, depth: 0.85 },
      { picture: 'nose', turns: views, box: { left: -1.9, top: 0.25, width: 3.8, height: 1.1 }, depth: -0.3 },
    ],
  },
  butterfly: {
    parts: [
      {
        picture: 'blue',
        turns: [-30, 0, 30],
        box: { left: -0.1, top: -3, width: 2.3, height: 2.1 },
        depth: 0.5,
        loop: { moments: 6, seconds: 1.6 },
        motion: { kind: 'float', amount: 0.05, seconds: 3.1 },
      },
      {
        picture: 'pink',
        turns: [-30, 0, 30],
        box: { left: -2.25, top: -2.1, width: 2, height: 1.5 },
        depth: 0.5,
        loop: { moments: 6, seconds: 1.1 },
        motion: { kind: 'float', amount: 0.08, seconds: 2.3 },
      },
      {
        picture: 'blue',
        turns: [-30, 0, 30],
        box: { left: -2.55, top: -3.1, width: 1.2, height: 1.1 },
        depth: 0.5,
        loop: { moments: 6, seconds: 0.9 },
        motion: { kind: 'float', amount: 0.16, seconds: 2.7 },
      },
    ],
    motes: { picture: 'dust', kinds: 2, count: 12, size: [0.08, 0.2], path: 'orbit', seconds: 9 },
  },
  hearts: {
    parts: [
      { picture: 'wreath', turns: views, box: { left: -2.7, top: -2.8, width: 5.4, height: 2.2 }, depth: 1.2 },
      { picture: 'cheeks', turns: views, box: { left: -1.4, top: 0.15, width: 2.8, height: 0.8 }, depth: 0 },
    ],
    motes: { picture: 'rising', kinds: 3, count: 12, size: [0.18, 0.42], path: 'rise', seconds: 4.5 },
  },
  royal: {
    parts: [
      { picture: 'tiara', turns: views, box: { left: -2.55, top: -2.9, width: 5.1, height: 2.3 }, depth: 0.9 },
      { picture: 'earrings', turns: views, box: { left: -2.6, top: 0.2, width: 5.2, height: 1.6 }, depth: 1.4 },
    ],
    motes: { picture: 'gleam', kinds: 1, count: 8, size: [0.16, 0.4], path: 'orbit', seconds: 11, glows: true },
  },
  flora: {
    parts: [{ picture: 'wreath', turns: views, box: { left: -2.85, top: -2.7, width: 5.7, height: 2.4 }, depth: 1.1 }],
    motes: { picture: 'petals', kinds: 3, count: 9, size: [0.16, 0.32], path: 'fall', seconds: 6 },
  },
  halo: {
    parts: [
      {
        picture: 'halo',
        turns: views,
        box: { left: -2.7, top: -3.9, width: 5.4, height: 2.4 },
        depth: 1.25,
        motion: { kind: 'float', amount: 0.06, seconds: 3.4 },
      },
    ],
    motes: { picture: 'sparks', kinds: 2, count: 12, size: [0.14, 0.36], path: 'rise', seconds: 7, glows: true },
  },
  neon: {
    parts: [
      {
        picture: 'crown',
        turns: views,
        box: { left: -2.8, top: -3.1, width: 5.6, height: 2.3 },
        depth: 1,
        motion: { kind: 'flicker', amount: 0.14, seconds: 1.9 },
      },
      { picture: 'glasses', turns: views, box: { left: -2, top: -0.7, width: 4, height: 1.4 }, depth: -0.1 },
    ],
  },
  ice: {
    parts: [
      { picture: 'crown', turns: views, box: { left: -2.75, top: -3.1, width: 5.5, height: 2.6 }, depth: 1.1 },
      { picture: 'cheeks', turns: views, box: { left: -1.4, top: 0, width: 2.8, height: 0.8 }, depth: 0 },
    ],
    motes: { picture: 'snow', kinds: 2, count: 14, size: [0.12, 0.32], path: 'fall', seconds: 7 },
  },
  cyber: {
    parts: [
      { picture: 'visor', turns: views, box: { left: -2.1, top: -0.7, width: 4.2, height: 1.4 }, depth: 0 },
      {
        picture: 'scan',
        turns: views,
        box: { left: -1.7, top: -0.2, width: 3.4, height: 0.4 },
        depth: -0.2,
        motion: { kind: 'float', amount: 0.2, seconds: 2.6 },
      },
    ],
    motes: { picture: 'bits', kinds: 3, count: 10, size: [0.08, 0.2], path: 'rise', seconds: 5 },
  },
  dragon: {
    parts: [
      { picture: 'headdress', turns: views, box: { left: -2.9, top: -3.6, width: 5.8, height: 3.3 }, depth: 0.6 },
    ],
    motes: { picture: 'embers', kinds: 2, count: 14, size: [0.1, 0.3], path: 'rise', seconds: 4, glows: true },
  },
};
