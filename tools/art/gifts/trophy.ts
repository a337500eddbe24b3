/*
 * Models a gold cup with handles, grooves and set stones, and animates it as a prize that drops
 * in, lands and is cheered. The model is put together from turned profiles, rods and rings in
 * shared units, with the foot at y = 0 and the rim at about 2.8, so a changed profile means moving
 * the parts that sit on it. In the show, moments.lands and moments.cheers drive nearly everything.
 * The trophy is added after the confetti, which therefore flies behind it.
 */
import { burst, fallIn, glints, shine, shockRing, spring, squash, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, glint, glow, paper, sweep } from '../studio/lights.ts';
import { enamel, gold, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { mirrored, type Point, place, scroll } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { amethyst, ruby } from '../studio/stones.ts';
import { timing } from '../timing.ts';

const violet = enamel('#4a0cb8');

function trophy(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 3.7, lift: 9, at: [0, 1.6, 0], cells: 170 });
  // Each pair is a radius and a height. The profile starts and ends almost on the axis, which
  // closes the foot at the bottom and the top.
  stage.add(
    violet,
    turned([
      [0.001, 0],
      [0.78, 0],
      [0.82, 0.05],
      [0.74, 0.32],
      [0.6, 0.42],
      [0.001, 0.42],
    ]),
  );
  stage.add(
    warmGold,
    turned([
      [0.001, 0.42],
      [0.5, 0.42],
      [0.42, 0.52],
      [0.18, 0.66],
      [0.12, 0.86],
      [0.2, 0.96],
      [0.12, 1.06],
      [0.14, 1.16],
      [0.34, 1.28],
    ]),
  );
  // The outside and inside of the open cup.
  stage.add(
    warmGold,
    turned([
      [0.1, 1.16],
      [0.42, 1.3],
      [0.72, 1.62],
      [0.83, 2.05],
      [0.86, 2.5],
      [0.95, 2.78],
      [0.9, 2.8],
      [0.79, 2.5],
      [0.74, 2.0],
      [0.4, 1.5],
      [0.001, 1.4],
    ]),
  );
  // Height, radius and thickness. The radii follow the profiles: at 2.4 the cup is about 0.853
  // wide from the axis, and the ring there has 0.86.
  for (const [y, radius, thickness] of [
    [0.03, 0.8, 0.055],
    [0.38, 0.66, 0.04],
    [0.96, 0.17, 0.06],
    [2.79, 0.93, 0.055],
    [2.4, 0.86, 0.035],
  ] as const) {
    stage.add(gold, ring(radius, thickness), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  // Dividing by the count, not by one less, keeps the last ball from landing on the first.
  for (let i = 0; i < 22; i++) {
    const angle = (i / 22) * turn;
    stage.add(gold, ball(0.04, 12), place(Math.sin(angle) * 0.9, 2.6, Math.cos(angle) * 0.9));
  }
  // Vertical grooves in the lower part.
  for (let i = 0; i < 16; i++) {
    // The half step puts the front, at angle 0, between two rods: the nearest ones are 11.25
    // degrees to either side.
    const angle = ((i + 0.5) / 16) * turn;
    const on = (radius: number, y: number): Point => [Math.sin(angle) * radius, y, Math.cos(angle) * radius];
    stage.add(
      gold,
      rod([on(0.3, 1.24), on(0.58, 1.42), on(0.76, 1.68), on(0.84, 2)], (t) => 0.02 + 0.05 * Math.sin(Math.PI * t), {
        along: 30,
      }),
    );
  }
  const handle: Point[] = [
    [0.82, 2.62, 0],
    [1.1, 2.86, 0],
    [1.42, 2.66, 0],
    [1.4, 2.24, 0],
    [1.12, 1.9, 0],
    [0.78, 1.72, 0],
  ];
  // The curl starts at the handle's fifth point, so the two must be moved together.
  const curl = scroll(1.12, 1.9, -30, 0.62, -300, { late: 1.2 });
  for (const points of [handle, mirrored(handle)])
    stage.add(
      warmGold,
      rod(points, (t) => 0.05 + 0.045 * Math.sin(Math.PI * t), { along: 90, around: 16 }),
    );
  for (const points of [curl, mirrored(curl)])
    stage.add(
      gold,
      rod(points, (t) => 0.055 * (1 - 0.6 * t), { along: 60 }),
    );
  stage.add(gold, star(5, 0.46, 0.34), place(0, 2.13, 0.84, { size: 0.46 }));
  setStone(stage, roundCut, ruby, place(0, 2.12, 1, { size: 0.14 }), { rim: 0.18, claws: 5, beads: true });
  // Five stones, 0.42 radians or about 24 degrees apart. For the middle one i is 0 and counts as
  // false, so it becomes the larger amethyst with the round cut, and the others are small plain
  // rubies. The angle is converted to degrees for place().
  for (let i = -2; i <= 2; i++) {
    const angle = i * 0.42;
    const at = place(Math.sin(angle) * 0.79, 0.2, Math.cos(angle) * 0.79, {
      turn: [-10, (angle * 360) / turn, 0],
      size: i ? 0.075 : 0.12,
    });
    setStone(stage, i ? smallCut : roundCut, i ? ruby : amethyst, at, { plain: i !== 0, rim: 0.18 });
  }
  stage.build().fit(0.03);
  const spots = [
    { at: [-0.5, 2.62, 0.8] as Point, size: 50, phase: 0.25 },
    { at: [1.38, 2.5, 0.1] as Point, size: 28, phase: 0.2 },
  ];
  return { stage, finish: { exposure: 1.1 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    trophy: { subject: trophy },
    beams: beams('#ffcf5a', 18, 360),
    glow: glow('#ffa52e', 96),
    violet: paper('#9a3cff'),
    pink: paper('#ff3c96'),
    yellow: paper('#ffd23c'),
    blue: paper('#2cc4ff'),
    sweep: sweep([170, 360]),
    glint: glint(),
  },
  still: 'trophy',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.trophy;
    const show = new Show(pictures, { width: 480, height: 480, seconds });
    const [x, y] = [240, 256];
    const role = (t: number): Pose => {
      // Squaring makes the fall speed up: at half the time a quarter of the way is done. After
      // landing it stays at 1.
      const fall = Math.min(1, t / moments.lands) ** 2;
      // A squashed trophy is also moved down by (1 - high) * 160, which keeps its foot on the
      // ground: a height of 0.9 moves it by 16 pixels.
      const [wide, high] = squash(t - moments.lands, 0.15);
      // One hop of 26 pixels. The sine is 0 at both ends of the ease, so the trophy stands still
      // before and after it.
      const lifted = 26 * Math.sin(Math.PI * ease(moments.cheers - 0.12, moments.cheers + 0.5, t));
      const { alpha, ...way } = fallIn(show, 'trophy', { y, size: 0.95 }, fall);
      const size = way.size * (1 + 0.07 * ease(moments.cheers - 0.1, moments.cheers + 0.1, t));
      // The tilt of 9 degrees is gone on landing. The wobble starts at the cheer, where its sine
      // is 0, so nothing jumps. It fades between 0.9 and 1.7 seconds of the show, which are fixed
      // times and don't follow moments.cheers.
      return {
        x,
        y: way.y + (1 - high) * 160 - lifted,
        size: [size * wide, size * high],
        turn:
          9 * (1 - fall) +
          4 * Math.sin((t - moments.cheers) * 9) * ease(1.7, 0.9, t) * ease(moments.cheers, moments.cheers + 0.1, t),
        alpha: alpha * untilEnd(t, seconds, 0.3),
      };
    };
    const cheer = (t: number) => t - moments.cheers;
    show.add('glow', (t) => ({
      x,
      y,
      size: 4.4 * ease(0, 0.3, t - moments.lands),
      alpha: 0.6 * untilEnd(t, seconds, 0.6),
    }));
    show.add('beams', (t) => ({
      x,
      y: y - 40,
      size: 1.35 * spring(cheer(t), 0.8, 1),
      turn: 20 * t,
      alpha: 0.9 * untilEnd(t, seconds, 0.7),
    }));
    shockRing(show, { at: moments.lands, x, y: y + 150, radius: 210, color: '#ffe09a', flat: 0.22 });
    const confetti = {
      pictures: ['violet', 'yellow', 'pink', 'blue'],
      drag: 2.4,
      gravity: 300,
      flutters: true,
      spin: 1,
    };
    burst(show, {
      ...confetti,
      count: 34,
      at: moments.cheers,
      over: 0.12,
      x: 30,
      y: 460,
      speed: [700, 1500],
      angle: [-82, -48],
      life: [1.4, 2],
      size: [0.6, 1.2],
      seed: 2,
    });
    // Mirrors the burst from the left: x is 480 - 30, and the angles are -180 minus the others, so
    // -48 becomes -132. Negative angles point up because y grows downwards. The different seed
    // keeps the two sides from looking alike.
    burst(show, {
      ...confetti,
      count: 34,
      at: moments.cheers,
      over: 0.12,
      x: 450,
      y: 460,
      speed: [700, 1500],
      angle: [-132, -98],
      life: [1.4, 2],
      size: [0.6, 1.2],
      seed: 3,
    });
    show.add('trophy', role);
    shine(show, 'trophy', role, [moments.cheers + 0.2, moments.cheers + 1.1], 0.55);
    glints(show, role, [
      { x: -52, y: -112, size: 1.6, at: moments.cheers },
      { x: 132, y: -96, size: 1.1, at: moments.cheers + 0.4 },
      { x: 0, y: -46, size: 1.2, at: moments.cheers + 0.75 },
      { x: -128, y: -98, size: 1, at: moments.cheers + 1.1 },
    ]);
    return show;
  },
} satisfies Gift;
