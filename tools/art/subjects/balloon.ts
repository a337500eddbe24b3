/*
 * Builds three pictures: the balloon alone, a square one with clouds around it, and a single
 * drifting cloud. Each makes a Stage, adds geometry to it with a look and a place, and calls build
 * last. The envelope spans y 0 to 4 and the basket hangs below 0. The cloth, gold bands, seams,
 * chains and stones take their positions from the same function of (u, v), so a change to the
 * profile or the number of gores moves them together.
 */
import { type BufferGeometry, Color, Vector3 } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { curve, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface, tinted, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { pinkSapphire, topaz } from '../studio/stones.ts';

const cloth: Look = {
  color: '#ffffff',
  metalness: 0.12,
  roughness: 0.36,
  clearcoat: 0.5,
  clearcoatRoughness: 0.2,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const vapour: Look = { color: '#ffffff', metalness: 0, roughness: 0.95, emissive: '#ffffff', emissiveIntensity: 0.22 };
const [snow, rosy] = [new Color('#fff6f2'), new Color('#c48af0')];
const wicker: Look = { color: '#c8742a', metalness: 0, roughness: 0.7 };
/**
 * Stripes, swelling, seams, chains and stones share this count. A multiple of the four stripe
 * colours lets the pattern close: gore 15 takes colour 3 and meets gore 0 with colour 0, while 17
 * gores would put two violet ones side by side. An even count also keeps the two kinds of stone
 * alternating all the way round.
 */
const gores = 16;
const stripes = ['#7a1cf0', '#ff2f8a', '#ff9a1c', '#ff2f8a'].map((color) => new Color(color));
const [white, night] = [new Color('#fff4e4'), new Color('#3a0aa8')];
/** The profile of the envelope, from the bottom to the top. */
const profile = curve(
  [0, 0.3],
  [0.16, 0.62],
  [0.36, 1.2],
  [0.56, 1.66],
  [0.72, 1.72],
  [0.86, 1.38],
  [0.95, 0.8],
  [1, 0.02],
);
const tall = 4;

/**
 * Maps u (once around) and v (bottom to top) to a point on the cloth. The sine is 0 at each seam
 * and 1 in the middle of a gore, so at u = 1/32 the radius is 1.045 times the profile and at u =
 * 1/16 it is the bare profile again.
 */
function envelope(u: number, v: number): Point {
  const swell = 1 + 0.045 * Math.abs(Math.sin(u * gores * (turn / 2))) ** 0.8;
  const radius = profile(v) * swell;
  return [Math.sin(u * turn) * radius, v * tall, Math.cos(u * turn) * radius];
}

function addEnvelope(stage: Stage): void {
  stage.add(
    cloth,
    surface(320, 140, envelope, {
      tint: (u, v) => {
        // At u = 1 the index is 16 % 4 = 0, the same colour as at u = 0, so the surface closes
        // without a wrong edge. The clone keeps the shared palette from being changed by whoever
        // receives the colour.
        const stripe = stripes[Math.floor(u * gores) % stripes.length]!.clone();
        // A zigzag band around the widest part.
        const zigzag = Math.abs(((u * gores * 1) % 1) - 0.5) * 0.16;
        // zigzag is 0 in the middle of a gore and 0.08 at a seam. The lower edge of the white band
        // therefore climbs from 0.53 to 0.61, while the upper one only drops from 0.72 to 0.704.
        // Above 0.69 the white takes on a fifth of the stripe.
        if (v > 0.53 + zigzag && v < 0.72 - zigzag * 0.2) return white.clone().lerp(stripe, v > 0.69 ? 0.2 : 0);
        return v < 0.1 ? night.clone() : stripe;
      },
    }),
  );
  // Golden parts: the top, a band with stones, and the lower edge above the burner.
  for (const [from, to] of [
    [0.91, 1],
    [0.575, 0.675],
    [0.02, 0.1],
  ] as const) {
    // The sheet follows the cloth between two heights, 1.2% further out and slightly higher, so
    // that the two surfaces do not coincide and the gold stays visible.
    const sheet = surface(320, 16, (u, v) => {
      const [x, y, z] = envelope(u, mix(from, to, v));
      return [x * 1.012, y + 0.01, z * 1.012];
    });
    stage.add(warmGold, sheet);
  }
  for (let i = 0; i < gores; i++) {
    const seam = Array.from({ length: 24 }, (_, step) => envelope(i / gores, step / 23));
    stage.add(gold, rod(seam, 0.034, { along: 90, around: 8 }));
    // Chains below the band, with a pearl where they meet.
    const festoon = Array.from({ length: 9 }, (_, step) => {
      // One chain spans one gore. It starts at v = 0.53 on a seam, sags to 0.46 in the middle and
      // returns to 0.53 on the next seam, where the neighbouring chain begins.
      const [x, y, z] = envelope((i + step / 8) / gores, 0.53 - 0.07 * Math.sin((step / 8) * Math.PI));
      return [x * 1.015, y, z * 1.015] as Point;
    });
    stage.add(gold, rod(festoon, 0.034, { along: 30, around: 8 }));
    const [x, y, z] = envelope(i / gores, 0.52);
    stage.add(pearl, ball(0.075, 16), place(x * 1.03, y, z * 1.03));
  }
  for (const [v, thickness] of [
    [0.1, 0.05],
    [0.575, 0.045],
    [0.675, 0.045],
    [0.91, 0.05],
    [0.005, 0.06],
  ] as const) {
    // The rings are true circles and ignore the swelling: 1.03 lies between the bare profile at a
    // seam and 1.045 in mid-gore. The first four heights match edges of the golden sheets and
    // cover them, so change both lists together.
    stage.add(gold, ring(profile(v) * 1.03, thickness, 120), place(0, v * tall, 0, { turn: [90, 0, 0] }));
  }
  stage.add(gold, ball(0.17), place(0, tall + 0.08, 0));
  for (let i = 0; i < gores; i++) {
    const [x, y, z] = envelope((i + 0.5) / gores, 0.625);
    // The turn around y equals the angle of the position, so each stone faces outwards; stone 0
    // stands at 11.25 degrees. The height 0.625 is halfway up the band from 0.575 to 0.675.
    const at = place(x * 1.01, y, z * 1.01, { turn: [-4, ((i + 0.5) / gores) * 360, 0], size: 0.17 });
    setStone(stage, roundCut, i % 2 ? topaz : pinkSapphire, at, { plain: true });
  }
}

/** The basket on eight ropes. */
function addBasket(stage: Stage): void {
  const [deck, brim] = [-1.45, -0.82];
  for (let i = 0; i < 8; i++) {
    // The half step puts the ropes between the stones, which sit at whole eighths. Each rope ends
    // at radius 0.42, in the middle of the brim between 0.4 and 0.44.
    const angle = ((i + 0.5) / 8) * turn;
    const on = (radius: number, y: number): Point => [Math.sin(angle) * radius, y, Math.cos(angle) * radius];
    stage.add(warmGold, rod([on(0.31, 0), on(0.38, -0.45), on(0.42, brim)], 0.017, { along: 12, around: 7 }));
  }
  stage.add(
    wicker,
    turned([
      [0.001, deck],
      [0.34, deck],
      [0.4, deck + 0.3],
      [0.44, brim],
      [0.4, brim],
      [0.36, deck + 0.1],
    ]),
  );
  for (let row = 0; row < 8; row++) {
    const y = deck + 0.04 + row * 0.078;
    stage.add(wicker, ring(0.36 + row * 0.011, 0.036, 60), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  stage.add(gold, ring(0.45, 0.055, 80), place(0, brim, 0, { turn: [90, 0, 0] }));
  stage.add(gold, ring(0.37, 0.05, 80), place(0, deck, 0, { turn: [90, 0, 0] }));
  for (let i = 0; i < 8; i++) {
    const angle = (i / 8) * turn;
    setStone(
      stage,
      smallCut,
      i % 2 ? topaz : pinkSapphire,
      place(Math.sin(angle) * 0.46, brim - 0.2, Math.cos(angle) * 0.46, { turn: [0, i * 45, 0], size: 0.07 }),
      { plain: true },
    );
  }
}

const finish = { exposure: 1.02, saturation: 1.16 };
const view = { at: [0, 1.35, 0] as Point, lift: -4, distance: 26, light: dayLight, cells: 190 };

export function balloon(): Subject {
  const stage = new Stage({ ...view, width: 400, height: 640, view: 6.5 });
  addEnvelope(stage);
  addBasket(stage);
  return { stage: stage.build(), finish };
}

/** A cloud: a single surface around many balls, pink at the bottom. */
function cloud(seed: number): BufferGeometry {
  // The draws are taken in a fixed order: angle, height, depth, radius. Swapping or adding one
  // changes the cloud that a given seed produces.
  const dice = seeded(seed);
  const balls = Array.from({ length: 26 }, () => {
    const angle = dice() * turn;
    const up = 0.62 * Math.abs(Math.sin(angle)) * (0.6 + 0.4 * dice());
    return { middle: new Vector3(0.95 * Math.cos(angle), up, 0.55 * dice()), radius: 0.2 + 0.2 * dice() };
  });
  // This ball contains the origin, so a ray in any direction leaves through it, at least 0.45
  // away. Without it, gaps between the other balls would become deep dents.
  balls.push({ middle: new Vector3(0, 0.1, 0), radius: 0.55 });
  const skin = surface(240, 160, (u, v) => {
    const [around, up] = [u * turn, (v - 0.5) * (turn / 2)];
    const ray = new Vector3(Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around));
    const reach = balls.map(({ middle, radius }) => {
      // Finds where a ray from the origin leaves the ball. For a middle at (0.95, 0, 0), radius
      // 0.3 and a ray along x, along is 0.95, inside is 0.09 and the result is 1.25. A negative
      // inside means that the ray misses.
      const along = middle.dot(ray);
      const inside = radius ** 2 - middle.lengthSq() + along ** 2;
      return inside > 0 ? along + Math.sqrt(inside) : 0;
    });
    // The farthest ball wins, which merges all of them into one skin without inner faces. Below
    // the origin the height is then cut to 60%, for a flatter base.
    const away = Math.max(0.2, ...reach);
    return [ray.x * away, ray.y * away * (ray.y < 0 ? 0.6 : 1), ray.z * away];
  });
  return tinted(skin, (_, facing) => rosy.clone().lerp(snow, ease(-0.6, 0.75, facing.y)));
}

/** The square catalog picture. The basket is larger and closer, and clouds fill the corners. */
export function whole(): Subject {
  const stage = new Stage({ ...view, width: 400, height: 400, view: 6.5 });
  addEnvelope(stage.at(place(0, 0, 0, { size: [1.08, 1, 1.08] })));
  // The basket grows sideways but shrinks a little in height, and the lift of 0.12 brings its deck
  // from -1.45 to about -1.26, closer to the envelope.
  addBasket(stage.at(place(0, 0.12, 0, { size: [1.55, 0.95, 1.55] })));
  for (const [seed, x, y, z, size] of [
    [3, -1.4, -1.05, 0.5, 0.84],
    [8, 1.45, -0.95, 0.4, 0.8],
    [5, 0.85, -1.4, 1.1, 0.46],
  ] as const) {
    stage.add(vapour, cloud(seed), place(x, y, z, { size }));
  }
  return { stage: stage.build().fit(0.01), finish };
}

/** A cloud that passes by. */
export const passingCloud = (seed: number) => (): Subject => {
  const stage = new Stage({ width: 300, height: 300, view: 2.6, light: dayLight, cells: 96 });
  stage.add(vapour, cloud(seed));
  return { stage: stage.build().fit(0.02), finish };
};
