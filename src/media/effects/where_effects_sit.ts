/**
 * What the camera effects are made of. Beside the pictures of an effect lies `tile.webp`, 195 by 174 pixels, by which it is
 * chosen: the thing on nobody in particular. `npm run art -- effects/crown` makes all of them.
 *
 * All lengths are in distances between the eyes (6.3 cm on a grown person), from the
 * middle between them: x to the right edge of the picture, y down, as the camera sees the person. In these lengths a head
 * is 2.45 wide and 3 deep; its top lies 1.9 above the eyes, its chin 1.8 below, the ears 1.6 behind.
 *
 * A part is photographed on a head that turns about the middle between its eyes, which itself hides what lies behind it
 * and is not in the picture. The camera stands before it, level with the eyes.
 */
export interface EffectPart {
  /** `public/assets/orvik/effects/{effect}/{picture}.webp`: a column for each of `turns`, a row for each moment of `loop`. */
  readonly picture: string;
  /** How far the head is turned in each column, in degrees, rising; above 0 it looks to the right edge of the picture. */
  readonly turns: readonly number[];
  /** Where each cell lies on the head, the same for all. */
  readonly box: { readonly left: number; readonly top: number; readonly width: number; readonly height: number };
  /** How far the middle of the thing lies behind the eyes; below 0 it lies before them. Moves it when the head nods. */
  readonly depth: number;
  /** Wings that beat, flames: rows that follow each other for ever. */
  readonly loop?: { readonly moments: number; readonly seconds: number };
  /** Moves the picture as a whole. */
  readonly motion?: EffectMotion;
  /** For light: it brightens what lies behind it. The picture is photographed on black, without transparency. */
  readonly glows?: boolean;
}

/**
 * `float`: up and down, by `amount` eye distances. `sway`: turns by `amount` degrees to either side, about the middle of
 * the lower edge. `pulse`: grows by `amount` (0.1: a tenth). `flicker`: loses up to `amount` of its strength.
 */
export interface EffectMotion {
  readonly kind: 'float' | 'sway' | 'pulse' | 'flicker';
  readonly amount: number;
  readonly seconds: number;
}

/** Small things in the air around the head: hearts, embers, snow. */
export interface EffectMotes {
  /** A row of `kinds` square cells. */
  readonly picture: string;
  readonly kinds: number;
  /** How many are in the air at a time: each costs a little of every frame. */
  readonly count: number;
  /** The smallest and the largest. */
  readonly size: readonly [number, number];
  /** `orbit`: around the head, hidden behind it. */
  readonly path: 'rise' | 'fall' | 'orbit';
  /** How long one is on its way. */
  readonly seconds: number;
  readonly glows?: boolean;
}

export interface EffectArt {
  /** Drawn in this order, over the person. */
  readonly parts: readonly EffectPart[];
  readonly motes?: EffectMotes;
}

const views = [-40, -27, -13, 0, 13, 27, 40];

/** By the id that the back-end gives them. */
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
