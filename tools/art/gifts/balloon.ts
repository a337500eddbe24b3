/*
 * Makes an animated gift in which a hot-air balloon rises through clouds, releases hearts and
 * leaves at the top. One pose function, role(), moves the balloon, and the flame, its light and
 * the glints are attached to that pose. The burner's strength drives both the flame and the light.
 * Layers are added from back to front, with one set of clouds before the balloon and one after it.
 */
import { burst, carried, glints, hinged, smoke, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift } from '../studio/gift.ts';
import { beams, flame, glint, glow, puff } from '../studio/lights.ts';
import { curve, ease, mix } from '../studio/numbers.ts';
import { balloon, passingCloud, whole } from '../subjects/balloon.ts';
import { smallHeart } from '../subjects/small_heart.ts';
import { timing } from '../timing.ts';

export default {
  pictures: {
    still: { subject: whole },
    balloon: { subject: balloon },
    heart: { subject: smallHeart('#ff2a62') },
    heap1: { subject: passingCloud(3) },
    heap2: { subject: passingCloud(8) },
    heap3: { subject: passingCloud(5) },
    cloud1: puff('#ffffff', '#b8a8f0', 1, 256),
    cloud2: puff('#fff4ec', '#f0a8c8', 2, 256),
    cloud3: puff('#ffffff', '#a8c0f8', 6, 256),
    fire: flame('#ff6a1c', [56, 120]),
    sun: glow('#ffb43a', 128, 0.25),
    beams: beams('#ffc45a', 20, 400),
    glint: glint(),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.balloon;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    // The y position over time. It grows downwards, so smaller numbers are higher: the balloon
    // starts below the 1280 high picture and ends above it. The fixed time 3.6 has to stay between
    // the moments around it to keep the points in order.
    const height = curve(
      [0, 1620],
      [moments.appears, 1560],
      [moments.burns, 960],
      [moments.sails + 0.2, 640],
      [3.6, 560],
      [moments.leaves, 590],
      [seconds - 0.1, -620],
      [seconds, -700],
    );
    const role = (t: number): Pose =>
      hinged(
        { x: 360 + 26 * Math.sin(t * 1.2 - 0.6), y: height(t) - 120, size: 1.06, turn: 3.4 * Math.sin(t * 1.5) },
        { x: 0, y: -160 },
      );
    // Adds up three bursts of flame, each a start and a length. A burst rises in 0.1 seconds and
    // falls in its last 0.15: the one at 3.3 is full from 3.4 to 3.55 and out at 3.7. The sum
    // stays within 1 as long as the bursts do not overlap.
    const burning = (t: number) =>
      [
        [moments.burns, 0.75],
        [3.3, 0.4],
        [moments.leaves - 0.15, 0.8],
      ].reduce((sum, [at, length]) => sum + ease(at!, at! + 0.1, t) * ease(at! + length!, at! + length! - 0.15, t), 0);
    const day = (t: number) => t - moments.sails;
    show.add('sun', (t) => ({
      x: 360,
      y: mix(900, 540, ease(moments.burns, moments.sails + 0.6, t)),
      size: 6.5 * ease(0.5, moments.sails + 0.4, t),
      alpha: 0.75 * untilEnd(t, moments.leaves + 0.5, 0.6),
    }));
    show.add('beams', (t) => ({
      x: 360,
      y: 540,
      size: 3.2 * ease(-0.3, 0.5, day(t)),
      turn: 10 * t,
      alpha: 0.8 * untilEnd(t, moments.leaves + 0.4, 0.6),
    }));
    // Two more balloons far away, for depth.
    for (const [x, from, size, speed] of [
      [128, 1240, 0.27, 150],
      [604, 1420, 0.2, 170],
    ] as const) {
      // Using x as a phase keeps the two balloons from swaying in step.
      show.add('balloon', (t) =>
        t < moments.burns
          ? undefined
          : {
              x: x + 10 * Math.sin(t + x),
              y: from - speed * (t - moments.burns) - 500 * ease(moments.burns, moments.sails + 0.8, t),
              size,
              turn: 3 * Math.sin(t * 1.3 + x),
              alpha: 0.94 * untilEnd(t, seconds, 0.5),
            },
      );
    }
    const sky = (layer: number) => {
      for (let i = 0; i < 9; i++) {
        // Clouds in front of the balloon stay at the sides.
        const x = layer ? [20, 700, 90, 640][i % 4]! : ((i * 271) % 820) - 50;
        // 7 and 9 share no factor, so the nine clouds get nine different starts, 0.33 seconds
        // apart. Cloud 2, for example, gets slot 5 and starts 1.65 seconds after the first.
        const start = moments.appears + ((i * 7) % 9) * 0.33;
        show.add(`heap${((i + layer) % 3) + 1}`, (t) => {
          // Near clouds cross the picture in 3.1 seconds and far ones in 4.2. This difference
          // gives depth, and their way down makes the balloon seem to rise.
          const part = (t - start) / (layer ? 3.1 : 4.2);
          if (part < 0 || part > 1) return undefined;
          return {
            x: x + (layer ? 50 : 24) * (part - 0.5),
            y: mix(-160, 1430, part),
            size: (layer ? 0.95 : 0.5) + (i % 3) * 0.16,
            alpha: (layer ? 1 : 0.9) * ease(0, 0.12, part) * ease(1, 0.85, part) * untilEnd(t, seconds - 0.1, 0.5),
          };
        });
      }
    };
    sky(0);
    // The flame takes its turn from the balloon's pose, but carried() must come after the pose in
    // the object so that its position wins. The fast sine makes the height flicker.
    show.add('fire', (t) => {
      const power = burning(t);
      if (power < 0.03) return undefined;
      const pose = role(t);
      return {
        ...pose,
        ...carried(pose, 0, 166 - 24 * power),
        size: [0.8 * power, power * (0.9 + 0.14 * Math.sin(t * 60))],
      };
    });
    show.add('balloon', role);
    // The same glow picture again, now in front of the balloon and only as bright as the burner.
    show.add('sun', (t) => {
      const pose = role(t);
      return { ...pose, ...carried(pose, 0, 60), size: 2.1, alpha: 0.36 * burning(t) };
    });
    burst(show, {
      pictures: ['heart'],
      count: 34,
      at: moments.sails + 0.1,
      over: 2.3,
      x: 360,
      y: 850,
      area: [50, 10],
      speed: [120, 420],
      angle: [-170, -10],
      gravity: 210,
      drag: 1.1,
      life: [1.6, 2.4],
      size: [0.35, 0.85],
      spin: 0.3,
      seed: 6,
    });
    smoke(show, {
      pictures: ['cloud1', 'cloud2', 'cloud3'],
      count: 20,
      at: moments.appears - 0.1,
      over: 0.9,
      // Just below the lower edge at 1280, so the clouds come up from outside the picture.
      from: () => ({ x: 360, y: 1290 }),
      area: [360, 30],
      drift: { x: [-70, 70], y: [-60, 40] },
      life: [1.8, 2.6],
      size: [1, 1.7],
      alpha: 0.95,
    });
    sky(1);
    glints(show, role, [
      { x: -64, y: -170, size: 1.7, at: moments.sails + 0.3 },
      { x: 60, y: -90, size: 1.2, at: 2.9 },
      { x: -30, y: -88, size: 1.2, at: 3.6 },
      { x: 0, y: -282, size: 1.5, at: moments.leaves - 0.3 },
    ]);
    return show;
  },
} satisfies Gift;
