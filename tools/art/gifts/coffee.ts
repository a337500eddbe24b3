/*
 * Models a cup of coffee with a heart drawn in the milk, then drops it into the picture and lets
 * it steam. The cup is built from turned profiles, and the drink is a disc whose colour is worked
 * out point by point. In the show, the fall ends at moments.lands, and the steam, the small hearts
 * and the large heart are timed from moments.steams. The shine and the glints share the cup's
 * pose, so they follow its squash and wobble.
 */
import { Color } from 'three';
import { burst, fallIn, glints, shine, spring, squash, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { glint, glow, sweep } from '../studio/lights.ts';
import { candy, gold, type Look, porcelain } from '../studio/looks.ts';
import { clamp, ease, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { limb, ring, surface, tinted, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { smallHeart } from '../subjects/small_heart.ts';
import { timing } from '../timing.ts';

const milk: Look = { color: '#ffffff', metalness: 0, roughness: 0.3, specularIntensity: 0.5 };
const [coffeeBrown, foam, rim] = [new Color('#5a2408'), new Color('#fff0d4'), new Color('#b0642a')];
const violet = candy('#6a1ce0', '#ffc8ff');

/** How far a point of the coffee is inside the milk heart. Negative outside. */
function inHeart(x: number, y: number): number {
  // Direction of the point, measured from the y axis. In the exact centre atan2(0, 0) is 0, so the
  // search simply goes straight up.
  const [sin, cos] = [Math.sin(Math.atan2(x, y)), Math.cos(Math.atan2(x, y))];
  let [near, far] = [0, 1.5];
  // Halves the range along this direction until the border of the heart is found. near stays
  // inside and far outside; after 16 steps the gap is about 0.00002.
  for (let i = 0; i < 16; i++) {
    const away = (near + far) / 2;
    const [u, v] = [away * sin, away * cos + 0.12];
    // The well-known heart curve: the left side is smaller inside. The shift of 0.12 above moves
    // the heart relative to the middle of the cup.
    if ((u * u + v * v - 1) ** 3 < u * u * v ** 3) near = away;
    else far = away;
  }
  // Scales the border to the cup and subtracts the point's own distance. The centre gives 0.88 *
  // 0.46 = 0.40. This is measured along the ray, not to the nearest border.
  return near * 0.46 - Math.hypot(x, y);
}

function cup(): Subject {
  const stage = new Stage({
    width: 340,
    height: 340,
    view: 3.4,
    lift: 34,
    at: [0.1, 0.35, 0],
    light: dayLight,
    cells: 240,
  });
  stage.add(
    porcelain,
    turned([
      [0.001, -0.1],
      [0.62, -0.1],
      [0.9, -0.04],
      [1.34, 0.14],
      [1.42, 0.25],
      [1.36, 0.26],
      [0.9, 0.14],
      [0.6, 0.1],
      [0.001, 0.1],
    ]),
  );
  // A ring stands upright by itself, so it is turned by 90 degrees to lie flat on the saucer's
  // edge.
  stage.add(gold, ring(1.4, 0.035, 140), place(0, 0.25, 0, { turn: [90, 0, 0] }));
  // Pairs of radius and height. The profile climbs the outside to the lip at 1.27 and comes back
  // down the inside, which gives the wall its thickness.
  stage.add(
    porcelain,
    turned([
      [0.3, 0.12],
      [0.42, 0.14],
      [0.46, 0.24],
      [0.7, 0.46],
      [0.88, 0.8],
      [0.96, 1.2],
      [0.97, 1.27],
      [0.92, 1.27],
      [0.9, 1.18],
      [0.82, 0.8],
      [0.5, 0.4],
    ]),
  );
  // A violet band between golden lines.
  stage.add(
    violet,
    turned([
      [0.893, 0.82],
      [0.93, 0.92],
      [0.955, 1.02],
      [0.963, 1.08],
    ]),
  );
  // Height, radius and thickness. The first two frame the violet band, which spans 0.82 to 1.08,
  // the third covers the lip and the last one circles the foot.
  for (const [y, radius, thickness] of [
    [0.815, 0.89, 0.018],
    [1.09, 0.965, 0.018],
    [1.275, 0.945, 0.034],
    [0.17, 0.45, 0.03],
  ] as const) {
    stage.add(gold, ring(radius, thickness, 140), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  const handle: Point[] = [
    [0.95, 1.08, 0],
    [1.2, 1.16, 0],
    [1.46, 0.96, 0],
    [1.34, 0.64, 0],
    [1.04, 0.48, 0],
    [0.72, 0.5, 0],
  ];
  // The handle is slimmest in the middle, 0.075, and grows to 0.09 where it meets the cup.
  stage.add(
    porcelain,
    limb(way(handle), { up: [0, 0, 1], along: 60, around: 20, size: (t) => [0.075 + 0.03 * Math.abs(t - 0.5), 0.1] }),
  );
  // u runs around the cup and v from the centre to the wall. The sixth power keeps the drink flat
  // and lifts just its edge, by 0.02. The radius of 0.9 reaches the inner wall at that height, so
  // no gap shows.
  const drink = surface(200, 110, (u, v) => [
    Math.sin(u * turn) * v * 0.9,
    1.14 + 0.02 * v ** 6,
    Math.cos(u * turn) * v * 0.9,
  ]);
  stage.add(
    milk,
    tinted(drink, (at) => {
      // The disc lies in x and z, so -z serves as the heart's upward direction. The narrow range
      // around 0 softens the border of the milk.
      const white = ease(-0.012, 0.012, inHeart(at.x, -at.z));
      const away = Math.hypot(at.x, at.z);
      // A foamy rim with faint ripples. The ripple can be negative near the centre, hence the
      // clamp.
      const cream = clamp(0.85 * ease(0.74, 0.87, away) + 0.1 * Math.sin(away * 40));
      // lerp changes the colour it is called on, so the shared brown has to be cloned for every
      // point.
      return coffeeBrown.clone().lerp(rim, cream).lerp(foam, white);
    }),
  );
  stage.build().fit(0.03);
  const spots = [{ at: [-0.66, 1.3, 0.66] as Point, size: 34, phase: 0.25 }];
  return { stage, finish: { exposure: 0.98 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    coffee: { subject: cup },
    heart: { subject: smallHeart('#ff3a6a', 72) },
    steam: glow('#fff6ee', 96),
    glow: glow('#ffb070', 96),
    sweep: sweep([160, 340]),
    glint: glint(),
  },
  still: 'coffee',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.coffee;
    const show = new Show(pictures, { width: 400, height: 440, seconds });
    const [x, y] = [200, 288];
    const role = (t: number): Pose => {
      // Squaring makes the cup speed up: after half the time it has fallen a quarter of the way.
      // From the landing on, fall stays 1.
      const fall = Math.min(1, t / moments.lands) ** 2;
      const [wide, high] = squash(t - moments.lands, 0.14);
      const { size, alpha, ...way } = fallIn(show, 'coffee', { y, size: 0.9 }, fall);
      // A flattened cup is moved down so that its foot stays in place: at a height of 0.9 that is
      // 11 pixels. The limit of 0 in the wobble keeps the exponential from growing beyond 1 before
      // the landing.
      return {
        x,
        y: way.y + (1 - high) * 110,
        size: [size * wide, size * high],
        turn: -10 * (1 - fall) + 3 * Math.exp(-5 * Math.max(0, t - moments.lands)) * Math.sin(t * 22),
        alpha: alpha * untilEnd(t, seconds, 0.3),
      };
    };
    show.add('glow', (t) => ({
      x,
      y: y - 10,
      size: 3.9 * ease(0, 0.3, t - moments.lands),
      alpha: 0.5 * untilEnd(t, seconds, 0.5),
    }));
    show.add('coffee', role);
    shine(show, 'coffee', role, [moments.steams + 0.35], 0.6);
    // Three wisps of steam.
    for (let i = 0; i < 36; i++) {
      // The 36 sprites are 12 puffs for each wisp, evenly spaced along its height.
      const wisp = i % 3;
      show.add('steam', (t) => {
        // Position in an endless loop of about 1.6 seconds, from 0 at the cup to 1 at the top.
        const up = ((t - moments.steams) * 0.62 + Math.floor(i / 3) / 12) % 1;
        const strength = ease(moments.steams - 0.1, moments.steams + 0.5, t) * untilEnd(t, seconds - 0.1, 0.6);
        if (strength < 0.02) return undefined;
        // The alpha is 0 at both ends of the loop, which hides the jump from the top back to the
        // cup. It also hides puffs whose position is still negative just before the steam starts.
        return {
          x: x + (wisp - 1) * 38 + 15 * Math.sin(up * 7 + wisp * 2 - t) * (0.3 + up),
          y: y - 96 - 165 * up,
          size: [0.24 + 0.3 * up, 0.55 + 0.3 * up],
          alpha: 0.3 * strength * ease(0, 0.2, up) * ease(1, 0.45, up),
        };
      });
    }
    burst(show, {
      pictures: ['heart'],
      count: 6,
      at: moments.steams,
      over: 0.9,
      x,
      y: y - 90,
      area: [60, 10],
      speed: [150, 240],
      angle: [-105, -75],
      drag: 1,
      life: [0.7, 1],
      size: [0.45, 0.9],
      seed: 8,
    });
    glints(show, role, [
      { x: -84, y: -30, size: 1, at: moments.steams + 0.2 },
      { x: 92, y: 40, size: 0.8, at: moments.steams + 0.7 },
    ]);
    // Pops up 0.3 seconds after the steam begins. The drift of 14 pixels per second counts from
    // the start of the show, so a later entrance also means a higher one.
    show.add('heart', (t) => {
      const size = spring(t - moments.steams - 0.3, 0.7, 1.2);
      return { x, y: y - 170 - 14 * t, size: 1.3 * size, turn: 7 * Math.sin(t * 6), alpha: untilEnd(t, seconds, 0.35) };
    });
    return show;
  },
} satisfies Gift;
