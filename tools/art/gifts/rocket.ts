/*
 * Animates a rocket launch on a tall canvas: smoke and flames at ignition, a shaking climb, a
 * burst of gems, a fast exit at the top, and then a tiny rocket that flies an arc and turns into a
 * star. `height` and `thrust` drive the first flight. `role` and `nozzle` derive from `height`,
 * and flames, glow and most of the smoke read these, so they follow when the path is changed.
 * `journey` drives the second flight alone. Literal seconds stand beside the times from
 * `timing.rocket` and have to be adjusted by hand when those change.
 */
import { burst, glints, halos, smoke, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift } from '../studio/gift.ts';
import { beams, flame, gem, glint, glow, halo, puff, trail } from '../studio/lights.ts';
import { curve, ease, mix, turn } from '../studio/numbers.ts';
import { leaning, rocket, upright } from '../subjects/rocket.ts';
import { timing } from '../timing.ts';

export default {
  pictures: {
    rocket: { subject: rocket(upright) },
    still: { subject: rocket(leaning) },
    fire: flame('#ff4a10'),
    blaze: flame('#ff1c6a'),
    cloud1: puff('#ffd9f0', '#7a4ac0', 1),
    cloud2: puff('#fff0e0', '#a05ad0', 2),
    cloud3: puff('#ffc0a0', '#b03a8a', 3),
    ember: glow('#ffb030', 28, 1),
    glow: glow('#ff8a2a', 96, 0.4),
    beams: beams('#ffbe3c', 22, 400),
    halo: halo('#ffc24a'),
    speed: trail('#c8a8ff', [256, 24]),
    ruby: gem('#ff2a58'),
    topaz: gem('#38c8ff'),
    gold: gem('#ffb81c'),
    glint: glint(),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.rocket;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const x = 360;
    // The height of the rocket's middle: it stands low, rises slowly, hovers in the middle of the picture and
    // disappears.
    const height = curve(
      [0, 1600],
      [0.35, 1010],
      [moments.lifts, 960],
      [2.2, 760],
      [moments.bursts - 0.1, 610],
      [moments.bursts + 0.1, 640],
      [moments.leaves, 430],
      [moments.leaves + 0.5, -700],
      [seconds, -900],
    );
    const thrust = curve(
      [0, 0],
      [moments.ignites, 0.2],
      [0.6, 0.75],
      [moments.lifts, 1],
      [3, 0.9],
      [moments.leaves, 1.7],
      [seconds, 1.7],
    );
    // Two spells of shaking, as amplitudes in pixels. The first builds up to 5 until lift-off and
    // dies away between 1.5 and 2.6 seconds; the second lasts from 3 to 3.7 and peaks at 7. `role`
    // uses different frequencies for x and y, so that the rocket trembles instead of sliding along
    // one line.
    const shake = (t: number) =>
      5 * ease(moments.ignites, moments.lifts, t) * ease(2.6, 1.5, t) + 7 * ease(3, 3.2, t) * ease(3.7, 3.3, t);
    const role = (t: number): Pose => ({
      x: x + shake(t) * Math.sin(t * 71),
      y: height(t) + shake(t) * Math.sin(t * 83),
      size: 1.08 * mix(1, 1.08, ease(moments.lifts, moments.bursts, t)),
      turn: 1.6 * Math.sin(t * 2.4) + 0.3 * shake(t) * 0.2 * Math.sin(t * 57),
    });
    const nozzle = (t: number) => height(t) + 300;

    // Stars rush past while it climbs.
    burst(show, {
      pictures: ['speed'],
      count: 34,
      at: moments.lifts,
      over: 2.6,
      x,
      y: -140,
      area: [350, 60],
      speed: [1500, 2300],
      angle: [90, 90],
      darts: true,
      drag: 0.1,
      life: [0.7, 1],
      size: [0.5, 1.2],
      seed: 21,
    });
    show.add('glow', (t) => ({
      x,
      y: nozzle(t) + 60,
      size: 8 * thrust(t),
      alpha: 0.6 * ease(0, 0.5, thrust(t)) * ease(4.2, 3.9, t),
    }));
    const climax = (t: number) => t - moments.bursts;
    show.add('beams', (t) => ({
      x,
      y: 600,
      size: 3.2 * ease(-0.1, 0.3, climax(t)),
      turn: 14 * t,
      alpha: ease(0.95, 0.35, climax(t)),
    }));
    show.add('beams', (t) => ({
      x,
      y: 600,
      size: 2.5 * ease(-0.1, 0.3, climax(t)),
      turn: 60 - 22 * t,
      alpha: 0.7 * ease(0.85, 0.3, climax(t)),
    }));
    halos(show, moments.bursts, { x, y: 600 }, 4.6);
    // Flames that flicker independently.
    for (let i = 0; i < 9; i++) {
      const side = (i - 4) / 4;
      // `side` runs from -1 to 1 across the nine flames, and the two colours alternate.
      show.add(i % 2 ? 'fire' : 'blaze', (t) => {
        const power = thrust(t);
        if (power < 0.05 || t > moments.leaves + 0.5) return undefined;
        // The middle flame is the longest, 1.75 times the thrust against 0.85 at the edges. The
        // two sines change this by up to 26%, and `i` shifts their phases so that neighbours do
        // not pulse together.
        const long =
          power * (1.75 - Math.abs(side) * 0.9) * (1 + 0.16 * Math.sin(t * 47 + i * 2.3) + 0.1 * Math.sin(t * 83 + i));
        // The picture is turned upside down, and its middle moves down as `long` grows, so a
        // longer flame reaches away from the rocket rather than into it.
        return {
          x: role(t).x + side * 52 * (0.6 + power * 0.5),
          y: nozzle(t) - 14 + 96 * long,
          size: [1.15 + 0.35 * power, long],
          turn: 180 - side * 9,
          alpha: 0.95,
        };
      });
    }
    show.add('rocket', role);
    // Defaults for the smoke. Calls that give their own `from` must do so after spreading this, or
    // the fixed point at y 1250 would win.
    const ground = { pictures: ['cloud1', 'cloud2', 'cloud3'], from: () => ({ x, y: 1250 }) };
    smoke(show, {
      ...ground,
      count: 30,
      at: moments.ignites,
      over: 1.7,
      area: [120, 30],
      drift: { x: [-460, 460], y: [-170, 30] },
      life: [1.6, 2.6],
      size: [1.2, 2.5],
    });
    smoke(show, {
      ...ground,
      count: 16,
      at: moments.lifts,
      over: 2,
      // At lift-off the nozzle is at 1260, so the sum would be 1590. The limit keeps the smoke at
      // the lower edge until the nozzle has risen above 970.
      from: (t) => ({ x, y: Math.min(1300, nozzle(t) + 330) }),
      area: [50, 40],
      drift: { x: [-110, 110], y: [60, 260] },
      life: [0.9, 1.6],
      size: [0.8, 1.7],
      seed: 13,
    });
    // Smoke stays where the rocket has passed.
    const passes = (y: number) => {
      // Steps forward in time until the nozzle has reached height y. The cap of 0.6 seconds ends
      // the search for heights that it does not reach in that time.
      let t: number = moments.leaves;
      while (t < moments.leaves + 0.6 && nozzle(t) > y) t += 0.005;
      return t;
    };
    smoke(show, {
      ...ground,
      count: 32,
      at: moments.leaves,
      over: 0.6,
      // Spaces the puffs evenly by height instead of by time, since the rocket is speeding up. The
      // range starts at 730 because that is where the nozzle is at `moments.leaves`: `height` is
      // 430 there and `nozzle` adds 300.
      when: (part) => passes(mix(730, -80, part)),
      from: (t) => ({ x, y: nozzle(t) + 150 }),
      area: [36, 44],
      drift: { x: [-90, 90], y: [0, 110] },
      life: [0.9, 1.5],
      size: [1.3, 2.2],
      seed: 15,
    });
    smoke(show, {
      ...ground,
      count: 14,
      at: moments.leaves - 0.25,
      over: 0.25,
      from: () => ({ x, y: 1090 }),
      area: [50, 200],
      drift: { x: [-130, 130], y: [0, 90] },
      life: [1.1, 1.7],
      size: [1.3, 2.3],
      seed: 16,
    });
    burst(show, {
      pictures: ['ember'],
      count: 30,
      at: moments.ignites,
      over: 1.6,
      x,
      y: 1230,
      area: [80, 10],
      speed: [400, 1100],
      angle: [-170, -10],
      gravity: 500,
      drag: 1.4,
      life: [0.7, 1.4],
      size: [0.5, 1.3],
      seed: 5,
    });
    burst(show, {
      pictures: ['ruby', 'gold', 'topaz', 'gold'],
      count: 60,
      at: moments.bursts,
      over: 0.08,
      x,
      y: 600,
      speed: [500, 2100],
      drag: 2.2,
      gravity: 420,
      life: [1.5, 2.7],
      size: [0.6, 1.5],
      spin: 1.5,
      seed: 9,
    });
    burst(show, {
      pictures: ['glint'],
      count: 34,
      at: moments.bursts + 0.1,
      over: 1.6,
      x,
      y: 560,
      area: [330, 520],
      speed: [20, 80],
      angle: [60, 120],
      gravity: 60,
      life: [0.5, 1],
      size: [0.3, 1.1],
      seed: 17,
    });
    // Then a small light flies in a curve and becomes one of the stars.
    const there = moments.leaves + 0.5;
    // A quarter of a sine wave: steep at first and level at the end. It goes from (-80, 980)
    // through about (240, 492) halfway to (560, 290). The easing starts 0.3 seconds before
    // `there`, so the light is already moving when it first shows.
    const journey = (t: number): Pose => {
      const part = ease(there - 0.3, seconds - 0.45, t);
      return { x: mix(-80, 560, part), y: 980 - 690 * Math.sin((part * turn) / 4), turn: mix(12, 82, part) };
    };
    burst(show, {
      pictures: ['glint'],
      count: 44,
      at: moments.leaves,
      over: 1.5,
      x,
      y: 560,
      area: [340, 540],
      speed: [2, 12],
      life: [0.8, 1.7],
      size: [0.25, 1],
      seed: 17,
    });
    for (let i = 0; i < 16; i++) {
      // The tail is the same journey seen up to 0.42 seconds late, smaller and fainter with each
      // step. Dividing by 17 and 16 keeps even the last ember above zero in size and alpha.
      show.add('ember', (t) =>
        t < there
          ? undefined
          : {
              ...journey(t - i * 0.028),
              size: 0.95 * (1 - i / 17),
              alpha: (1 - i / 16) * untilEnd(t, seconds - 0.3, 0.3),
            },
      );
    }
    // The large rocket's picture again, at a fifth of its size and less. By now `role` has carried
    // the first one above the canvas, so the two are not seen together.
    show.add('rocket', (t) =>
      t < there
        ? undefined
        : {
            ...journey(t),
            size: mix(0.2, 0.06, ease(there, seconds - 0.5, t)),
            alpha: ease(seconds - 0.35, seconds - 0.5, t),
          },
    );
    // The star stands where `journey` ends, so both places have to change together. It is largest
    // 0.4 seconds before the end, while the small rocket fades out between 0.5 and 0.35.
    show.add('glint', (t) => {
      const part = (t - seconds + 0.75) / 0.7;
      return part < 0 || part > 1
        ? undefined
        : { x: 560, y: 290, size: 3.4 * Math.sin(part * Math.PI) ** 2, turn: 40 * part };
    });
    glints(show, role, [
      { x: 0, y: -318, size: 1.9, at: moments.bursts - 0.15 },
      { x: -10, y: -92, size: 1.6, at: 2.3 },
      { x: -64, y: 12, size: 1.1, at: 2.7 },
    ]);
    return show;
  },
} satisfies Gift;
