/*
 * Animates a swarm of butterflies that spirals up from below, settles along a heart and scatters,
 * with one larger butterfly in the middle. The show function adds light and sparks around them and
 * gives each butterfly two functions of time, one for its pose and one for how far its wings are
 * open. The helper at the top turns such a pair into three sprites that read the same pose, so
 * wings and body stay together. A seeded dice feeds the random values of the swarm.
 */
import { burst, carried, glints, halos, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift } from '../studio/gift.ts';
import { beams, glint, glow, halo } from '../studio/lights.ts';
import { bell, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { heartLine } from '../studio/signs.ts';
import { body, dyes, unit, whole, wing } from '../subjects/butterflies.ts';
import { timing } from '../timing.ts';

/** A butterfly of three sprites. Its wings beat with the given path. */
function butterfly(
  show: Show,
  kind: string,
  path: (t: number) => (Pose & { size: number }) | undefined,
  open: (t: number) => number,
): void {
  // The wings share one picture. A negative width mirrors it for side -1.
  for (const side of [1, -1]) {
    show.add(kind, (t) => {
      const pose = path(t);
      if (!pose) return undefined;
      const wide = open(t);
      // The offset shrinks with the wing's width, so the inner edge stays at the body while the
      // wing folds. With a fixed offset a narrow wing would float away from it.
      const at = carried(pose, side * 0.75 * unit * wide, -0.08 * unit);
      return { ...pose, ...at, size: [side * pose.size * wide, pose.size] };
    });
  }
  show.add('body', (t) => {
    const pose = path(t);
    return pose && { ...pose, ...carried(pose, 0, -0.2 * unit) };
  });
}

export default {
  pictures: {
    still: { subject: whole },
    blue: { subject: wing(dyes.blue) },
    pink: { subject: wing(dyes.pink) },
    violet: { subject: wing(dyes.violet) },
    body: { subject: body },
    glow: glow('#6a8aff', 96),
    warm: glow('#ff7ad8', 96),
    beams: beams('#c8b0ff', 20, 400),
    halo: halo('#b8c8ff'),
    dust: glow('#d8e8ff', 24, 1),
    glint: glint('#f0f4ff'),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.butterflies;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const heart = { x: 360, y: 590 };
    // Each butterfly in the loop takes six values from this dice. An extra call, or a changed
    // order of calls, gives different values to all that follow.
    const dice = seeded(12);
    const parting = seconds - 0.95;
    const settled = (t: number) => t - moments.settles;
    show.add('glow', (t) => ({
      ...heart,
      size: 8 * ease(moments.rises, moments.settles, t),
      alpha: 0.5 * untilEnd(t, seconds - 0.2, 0.8),
    }));
    show.add('warm', (t) => ({
      ...heart,
      size: 5.5 * ease(-0.1, 0.5, settled(t)),
      alpha: 0.6 * untilEnd(t, seconds - 0.2, 0.8),
    }));
    show.add('beams', (t) => ({
      ...heart,
      size: 2.8 * ease(-0.1, 0.5, settled(t)),
      turn: 12 * t,
      alpha: 0.9 * untilEnd(t, seconds - 0.3, 1),
    }));
    halos(show, moments.settles, heart, 4.4, 2);
    burst(show, {
      pictures: ['dust'],
      count: 50,
      at: moments.rises,
      over: 2.4,
      x: 360,
      y: 760,
      area: [320, 420],
      speed: [30, 120],
      angle: [-120, -60],
      life: [0.7, 1.3],
      size: [0.3, 1],
      seed: 3,
    });

    const kinds = ['blue', 'violet', 'pink', 'blue'];
    const count = 26;
    for (let i = 0; i < count; i++) {
      // The half step centres the seats in their shares of the line: with 26 butterflies they run
      // from 0.019 to 0.981, so the first and the last do not meet at the seam.
      const [x, y] = heartLine((i + 0.5) / count, 1);
      // y is subtracted because it grows downwards on the canvas.
      const seat = { x: heart.x + x * 228, y: heart.y - y * 250 };
      const [phase, beat, size] = [dice() * turn, 15 + dice() * 6, 0.42 + dice() * 0.2];
      const start = moments.rises - 0.25 + dice() * 0.65;
      const away = { x: heart.x + x * 1100 + (dice() - 0.5) * 300, y: heart.y - y * 700 - 700 };
      const lean = x * 24 + (dice() - 0.5) * 24;
      const path = (t: number) => {
        // Progress from 0 at this butterfly's own start to 1 shortly after the settling moment.
        // Late starters fly faster, since the end is the same for all.
        const part = ease(start, moments.settles + 0.1, t);
        if (t < start) return undefined;
        // Flies upwards in a spiral to its place in the heart.
        const angle = phase + (1 - part) * 6.5;
        // The spiral is 8 wide at both ends and 338 halfway. part has to stay within 0 to 1,
        // because a negative sine raised to 0.8 gives NaN.
        const wide = 330 * Math.sin(part * Math.PI) ** 0.8 + 8;
        // The spiral shrinks to 3 percent as part reaches 1, so about 0.24 pixels of it are left
        // at the seat. The slow bobbing of 5 pixels goes on.
        const flying = {
          x: mix(360 + Math.cos(phase) * 200, seat.x, part) + Math.cos(angle) * wide * (1 - part * 0.97),
          y: mix(1420, seat.y, part) + Math.sin(angle) * wide * 0.4 * (1 - part * 0.97) + 5 * Math.sin(t * 5 + phase),
        };
        // Ends 0.1 seconds after the show, so the butterflies are still moving when they fade. The
        // power makes the departure start gently.
        const leaving = ease(parting, seconds + 0.1, t) ** 1.6;
        return {
          x: mix(flying.x, away.x, leaving),
          y: mix(flying.y, away.y, leaving),
          size: size * mix(1.25, 1, part) * (1 + 0.5 * leaving),
          turn: mix(40 * Math.sin(angle), lean, part),
          alpha: ease(seconds, seconds - 0.2, t),
        };
      };
      const open = (t: number) => {
        // The product is 1 only between settling and parting, so the wings beat fast on the way in
        // and again on the way out. The reversed limits make the second factor fall.
        const calm = ease(moments.settles - 0.2, moments.settles + 0.2, t) * ease(parting, parting - 0.2, t);
        // Fast beats open the wings between 0.18 and 0.98. Calm ones stay between 0.6 and 1.
        const quick = 0.58 + 0.4 * Math.cos(t * beat + phase);
        return mix(quick, 0.8 + 0.2 * Math.cos(t * 4.5 + phase), calm);
      };
      butterfly(show, kinds[i % kinds.length]!, path, open);
    }
    // The first butterfly wakes up alone, rises through the others, and opens its wings in the middle.
    const queen = (t: number) => {
      if (t < 0.05) return undefined;
      // Progress of the rise. The sine of a whole turn is 0 at both ends, so x starts and finishes
      // at 360 and swings to either side in between.
      const part = ease(0.7, moments.settles, t);
      const leaving = ease(parting + 0.1, seconds, t) ** 1.8;
      return {
        x: 360 + 90 * Math.sin(part * turn) * (1 - part * 0.3),
        y: mix(1010, heart.y + 6, part) - 1300 * leaving + 7 * Math.sin(t * 4),
        size: 1.62 * spring(t - 0.05, 0.8, 1) * mix(0.5, 1, part) * (1 + 0.13 * bell(0.1, 0.16, settled(t))),
        turn: 14 * Math.sin(part * turn) + 2 * Math.sin(t * 3),
        alpha: untilEnd(t, seconds, 0.2),
      };
    };
    const queenOpens = (t: number) => {
      // The first term keeps the wings calm until waking, the second while the heart stands. Their
      // sum is capped at 1 below, so an overlap cannot push the mix past its end.
      const resting =
        ease(moments.wakes + 0.5, moments.wakes, t) +
        ease(moments.settles - 0.25, moments.settles, t) * ease(parting + 0.1, parting, t);
      return mix(0.56 + 0.42 * Math.cos(t * 15), 0.9 + 0.1 * Math.cos(t * 3.4), Math.min(1, resting));
    };
    butterfly(show, 'blue', queen, queenOpens);
    burst(show, {
      pictures: ['glint', 'dust', 'dust'],
      count: 48,
      at: moments.settles,
      over: 0.15,
      ...heart,
      speed: [420, 1300],
      drag: 2.3,
      gravity: 90,
      life: [1, 1.9],
      size: [0.4, 1.1],
      seed: 8,
    });
    // The offsets are relative to the queen's pose, so the glints move along with her.
    glints(show, queen, [
      { x: 70, y: -66, size: 1, at: moments.settles },
      { x: -78, y: -60, size: 0.8, at: moments.settles + 0.45 },
      { x: 60, y: 20, size: 0.8, at: moments.settles + 0.9 },
    ]);
    return show;
  },
} satisfies Gift;
