/*
 * Makes an animated gift in which a plush bear drops in, lands, hugs a heart out of its arms and
 * hops. The bear is a 3D model built mostly from one fluffy ball that is stretched, turned and
 * placed for the different parts, and it is rendered as a picture. In the show, role() combines
 * the fall, squash, hug and hops into one pose. The jumping heart and the glint read that pose, so
 * they move with the bear.
 */
import { Color, Vector3 } from 'three';
import { burst, carried, fallIn, glints, spring, squash, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { ribbon } from '../studio/leaves.ts';
import { glint, glow } from '../studio/lights.ts';
import { candy, type Look } from '../studio/looks.ts';
import { bell, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { mirrored, type Point, place } from '../studio/places.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import { heart } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { smallHeart } from '../subjects/small_heart.ts';
import { timing } from '../timing.ts';

const fluff = (color: string): Look => ({
  color,
  metalness: 0,
  roughness: 0.95,
  specularIntensity: 0.25,
  sheen: 1,
  sheenColor: new Color(color).lerp(new Color('#fff0d8'), 0.5),
  sheenRoughness: 0.45,
});
const [honey, cream] = [fluff('#c8742a'), fluff('#ffdcae')];
const black = candy('#140806');
const nose = candy('#3a1408');
const bow = candy('#8a2cf0', '#ffc8ff');
const red = candy('#f0103c', '#ffc0cc');
const dice = seeded(3);
/**
 * A fixed table of random offsets, made once from a seeded dice, so the fur looks the same in each
 * build.
 */
const grain = Array.from({ length: 4096 }, () => dice() - 0.5);

/** A plush part. Its short pile makes the light uneven. */
function stuffed(pile = 0.016) {
  // Makes a ball of radius about 1 whose points are pushed in or out a little. Callers give it its
  // real size through place().
  return surface(150, 100, (u, v) => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    // Turns a grid point into a place in the table. The inner remainder makes u = 1 use the same
    // value as u = 0, so the surface closes without a step: at v = 0.5 both give entry 3454.
    const index = Math.floor(((u * 150) % 150) + Math.round(v * 100) * 151) % 4096;
    // The cosine fades the pile to almost nothing at the two poles, where a whole row of points
    // meets in one spot and would otherwise form spikes.
    const away = 1 + pile * grain[index]! * Math.cos(up) ** 0.5;
    const spot = new Vector3(Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around));
    const { x, y, z } = spot.multiplyScalar(away);
    return [x, y, z];
  });
}

function bear(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 4, light: dayLight, lift: 6, at: [0, 0.1, 0], cells: 170 });
  const body = stuffed();
  const part = (look: Look, x: number, y: number, z: number, size: Point, degrees: Point = [0, 0, 0]) =>
    stage.add(look, body, place(x, y, z, { size, turn: degrees }));
  part(honey, 0, -0.62, 0, [0.78, 0.84, 0.68]);
  part(honey, 0, 0.72, 0.05, [0.82, 0.72, 0.68]);
  part(cream, 0, 0.48, 0.6, [0.36, 0.27, 0.25]);
  // Builds the left and right parts in one pass. A mirror image reverses turns about y and z but
  // not about x, so only those two are multiplied by side.
  for (const side of [-1, 1]) {
    part(honey, side * 0.63, 1.28, -0.02, [0.29, 0.29, 0.17]);
    part(cream, side * 0.62, 1.27, 0.11, [0.18, 0.18, 0.1]);
    part(honey, side * 0.62, -1.2, 0.42, [0.34, 0.34, 0.5], [-14, side * 20, 0]);
    part(cream, side * 0.7, -1.16, 0.86, [0.22, 0.23, 0.1], [-14, side * 22, 0]);
    part(honey, side * 0.72, -0.3, 0.34, [0.23, 0.47, 0.25], [-34, side * 6, side * -44]);
    stage.add(black, ball(0.1, 24), place(side * 0.31, 0.83, 0.66, { size: [1, 1.15, 0.6] }));
    // The shift of -0.035 is not multiplied by side, so both eyes shine on the same side, as if
    // lit by one lamp.
    stage.add(candy('#ffffff'), ball(0.03, 12), place(side * 0.31 - 0.035, 0.88, 0.725));
    const mouth: Point[] = [
      [0, 0.46, 0.86],
      [0.07, 0.38, 0.85],
      [0.16, 0.42, 0.81],
    ];
    stage.add(nose, rod(side > 0 ? mouth : mirrored(mouth), 0.017, { along: 20 }));
  }
  stage.add(nose, ball(0.12, 24), place(0, 0.6, 0.84, { size: [1.1, 0.78, 0.6] }));
  stage.add(red, heart(0.62, 72), place(0, -0.5, 0.86, { size: 0.52 }));
  for (const side of [-1, 1]) {
    // One half of the bow. It starts and ends at x = 0, where the ball added after the loops hides
    // the joint, and the ribbon widens from 0.05 at its ends to 0.14 in the middle.
    const loop: Point[] = [
      [0, 0.06, 0.68],
      [0.2, 0.2, 0.82],
      [0.46, 0.2, 0.68],
      [0.5, 0.06, 0.6],
      [0.42, -0.08, 0.66],
      [0.18, -0.04, 0.78],
      [0, 0.04, 0.7],
    ];
    const points = side > 0 ? loop : mirrored(loop);
    stage.add(
      bow,
      ribbon(
        points.map(([x, y, z]): Point => [x, y + 0.02, z]),
        (t) => 0.05 + 0.09 * Math.sin(t * Math.PI),
        { side: [0, 1, 0.5] },
      ),
    );
  }
  stage.add(bow, ball(0.1, 24), place(0, 0.08, 0.76));
  stage.build().fit(0.03);
  const spots = [{ at: [-0.16, -0.28, 1.2] as Point, size: 34, phase: 0.25 }];
  return { stage, finish: { exposure: 1.02, saturation: 1.16 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    bear: { subject: bear },
    heart: { subject: smallHeart('#f0103c', 90) },
    glow: glow('#ff8a9a', 96),
    glint: glint(),
  },
  still: 'bear',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.bear;
    const show = new Show(pictures, { width: 440, height: 440, seconds });
    const [x, y] = [220, 236];
    // How strong the hug is, centred 0.12 seconds after the hug begins.
    const hug = (t: number) => bell(moments.hugs + 0.12, 0.14, t);
    const role = (t: number): Pose => {
      // The square makes the bear speed up like a falling body: after half the time it has covered
      // a quarter of the way. The limit of 1 holds it on the ground afterwards.
      const fall = Math.min(1, t / moments.lands) ** 2;
      const [wide, high] = squash(t - moments.lands, 0.2);
      // Two hops after landing.
      const hop =
        Math.abs(Math.sin((t - moments.hugs - 0.3) * 6.4)) *
        ease(moments.hugs + 0.28, moments.hugs + 0.36, t) *
        ease(2.3, 2.25, t);
      // Size and alpha are taken out because they are combined with other effects below. Of what
      // remains, only y is used.
      const { size, alpha, ...way } = fallIn(show, 'bear', { y, size: 0.95 }, fall);
      // When the landing flattens the bear, its middle moves down by up to 160 times the lost
      // height, so the feet stay near the ground. A full hop lifts it by 26. The hug makes it up
      // to 7 percent narrower and 5 percent taller.
      return {
        x,
        y: way.y + (1 - high) * 160 - 26 * hop,
        size: [size * wide * (1 - 0.07 * hug(t)), size * high * (1 + 0.05 * hug(t) + 0.02 * hop)],
        turn: 5 * Math.sin((t - moments.lands) * 6.4) * ease(0.4, 0.7, t),
        alpha: alpha * untilEnd(t, seconds, 0.3),
      };
    };
    show.add('glow', (t) => ({
      x,
      y,
      size: 4.2 * ease(0, 0.3, t - moments.lands),
      alpha: 0.5 * untilEnd(t, seconds, 0.5),
    }));
    burst(show, {
      pictures: ['heart'],
      count: 14,
      at: moments.hugs,
      over: 0.1,
      x,
      y: y + 20,
      speed: [420, 820],
      angle: [-175, -5],
      drag: 2.6,
      gravity: -30,
      life: [0.9, 1.4],
      size: [0.25, 0.65],
      spin: 0.2,
    });
    // A second, slower group rises from a wide area after the first one. Its own seed gives it a
    // different pattern.
    burst(show, {
      pictures: ['heart'],
      count: 9,
      at: moments.hugs + 0.4,
      over: 0.7,
      x,
      y: y - 40,
      area: [190, 60],
      speed: [120, 220],
      angle: [-100, -80],
      drag: 0.8,
      life: [0.7, 1],
      size: [0.2, 0.45],
      seed: 4,
    });
    // Added after the two bursts and before the large heart, so the bear is between them.
    show.add('bear', role);
    // The heart jumps out of the bear's arms and grows.
    show.add('heart', (t) => {
      // Zero or less means the hug has not begun, and the heart is left out. After that its start
      // point is carried along with the bear's hops and sway, while its size grows from 0.85
      // towards 1.16 and beats by 12 percent about twice a second.
      const out = spring(t - moments.hugs, 0.8, 1.3);
      if (out <= 0) return undefined;
      const from = carried(role(t), 0, 64);
      return {
        x: from.x,
        y: from.y - 6 * out,
        size: mix(0.85, 1.16, out) * (1 + 0.12 * Math.sin(t * 13)),
        alpha: untilEnd(t, seconds, 0.3),
      };
    });
    glints(show, role, [{ x: -34, y: 46, size: 1.1, at: moments.hugs + 0.2 }]);
    return show;
  },
} satisfies Gift;
