/*
 * Builds a faceted heart in a jewelled frame and animates how two small hearts meet to form it.
 * `largeHeart` models the subject on a stage, while the two small hearts serve both as the pair
 * that meets and as the pieces of the bursts. In `show`, the pair ends at `beats`, where the large
 * heart springs up, and `role` then carries its pose to the heart, its shine and its glints so
 * that they stay together. The second heartbeat drives the size, the glow and the rings through
 * the same moments.
 */
import { Color } from 'three';
import { burst, glints, shine, shockRing, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import { smallCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, glint, glow, sweep } from '../studio/lights.ts';
import { gold, type Look } from '../studio/looks.ts';
import { bell, ease, mix, seeded } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod } from '../studio/shapes.ts';
import { cutHeart, heartLine } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { diamond } from '../studio/stones.ts';
import { smallHeart } from '../subjects/small_heart.ts';
import { timing } from '../timing.ts';

const facets: Look = { color: '#ffffff', metalness: 0.82, roughness: 0.07, clearcoat: 1, clearcoatRoughness: 0.02 };
const fires = ['#5a0ad8', '#8a1cff', '#b23cff', '#e04cff', '#ff7ae8', '#3c06a8', '#9a2cff'].map(
  (fire) => new Color(fire),
);

/** A violet heart in a golden frame of small diamonds. */
function largeHeart(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 2.9, lift: 6 });
  // The fixed seed gives the facets the same mix of colours on each build.
  const dice = seeded(8);
  stage.add(
    facets,
    cutHeart(() => fires[Math.floor(dice() * fires.length)]!),
  );
  // Samples the heart outline at 72 points, scaled by `grow` and set at depth z. i / 72 stops
  // short of 1 because the closed rods join the last point to the first.
  const line = (grow: number, z: number) => Array.from({ length: 72 }, (_, i) => heartLine(i / 72, grow, z));
  stage.add(gold, rod(line(1.02, 0.02), 0.05, { along: 260, closed: true }));
  stage.add(gold, rod(line(1.2, 0), 0.042, { along: 260, closed: true }));
  // The thickest rod lies between the two others and a little further back, which leaves a bed for
  // the stones, set at the same 1.11.
  stage.add(gold, rod(line(1.11, -0.05), 0.075, { along: 260, closed: true }));
  const count = 38;
  for (let i = 0; i < count; i++) {
    // The half step keeps stones off the positions 0 and 0.5. Stones 18 and 19 land at 0.487 and
    // 0.513, on either side of the golden ball at 0.5. An odd count would put a stone right there:
    // 18.5 / 37 is 0.5.
    const [x, y, z] = heartLine((i + 0.5) / count, 1.11, 0.05);
    setStone(stage, smallCut, diamond, place(x, y, z, { size: 0.052 }), { plain: true, rim: 0.16 });
  }
  stage.add(gold, ball(0.09), place(...heartLine(0.5, 1.25)));
  stage.build().fit(0.03);
  const spots = [{ at: [-0.45, 0.5, 0.5] as Point, size: 46, phase: 0.25 }, ...onStones(stage, 26, 7)];
  return { stage, finish: { exposure: 1.05 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    heart: { subject: largeHeart },
    pink: { subject: smallHeart('#ff2f86', 110) },
    violet: { subject: smallHeart('#7a14e8', 110) },
    beams: beams('#ff7ad0', 16, 320),
    glow: glow('#c23cff', 96),
    sweep: sweep([180, 360]),
    glint: glint('#ffe6fb'),
  },
  still: 'heart',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.heart;
    const show = new Show(pictures, { width: 480, height: 480, seconds });
    const [x, y] = [240, 240];
    // A strong pulse and a weaker one 0.2 seconds later. The rings below repeat this 0.2, so
    // change both together.
    const beat = (t: number) => bell(moments.beatsAgain, 0.07, t) + 0.6 * bell(moments.beatsAgain + 0.2, 0.07, t);
    // The spring starts 0.05 seconds before `beats`, so the large heart is already growing when
    // the small ones vanish. In the last half second it rises by 30 pixels.
    const role = (t: number): Pose => ({
      x,
      y: y - 30 * ease(seconds - 0.5, seconds, t),
      size: spring(t - moments.beats + 0.05, 0.8, 1.4) * (1 + 0.11 * beat(t)),
      turn: 3 * Math.sin(t * 2.2),
      alpha: untilEnd(t, seconds, 0.3),
    });
    show.add('glow', (t) => ({
      x,
      y,
      size: 4.6 * ease(0, 0.3, t - moments.beats),
      alpha: (0.55 + 0.3 * beat(t)) * untilEnd(t, seconds, 0.6),
    }));
    show.add('beams', (t) => ({
      x,
      y,
      size: 1.7 * ease(0, 0.4, t - moments.beatsAgain),
      turn: 20 * t,
      alpha: untilEnd(t, seconds, 0.9),
    }));
    for (const at of [moments.beats, moments.beatsAgain, moments.beatsAgain + 0.2]) {
      shockRing(show, { at, x, y, radius: 235, color: '#ff9be0', length: 0.6 });
    }
    // Two hearts move together and become one.
    for (const [picture, side] of [
      ['pink', -1],
      ['violet', 1],
    ] as const) {
      show.add(picture, (t) => {
        const part = t / moments.beats;
        if (part > 1) return undefined;
        // `away` falls from 1 to 0, which brings both hearts to the same centre from 210 pixels to
        // either side. The sine of away * 3 is near 0 at both ends and near 1 halfway, so pink
        // swings over the top while violet passes below.
        const away = 1 - ease(0, 1, part);
        return {
          x: x + side * 210 * away,
          y: y + side * 90 * Math.sin(away * 3),
          size: mix(1.05, 0.7, part) * ease(0, 0.25, part),
          turn: side * 40 * away,
        };
      });
    }
    burst(show, {
      pictures: ['pink', 'violet'],
      count: 16,
      at: moments.beats,
      x,
      y,
      speed: [480, 880],
      drag: 2.6,
      gravity: -60,
      life: [0.8, 1.5],
      size: [0.16, 0.42],
      spin: 0.3,
    });
    show.add('heart', role);
    shine(show, 'heart', role, [moments.shines], 0.6);
    // Angles count from the right, with -90 pointing straight up, so these hearts drift upwards.
    // Added after the large heart, they pass in front of it, unlike the first burst.
    burst(show, {
      pictures: ['pink', 'violet'],
      count: 12,
      at: moments.shines,
      over: 0.7,
      x,
      y: y + 60,
      area: [150, 60],
      speed: [120, 220],
      angle: [-110, -70],
      drag: 0.6,
      life: [0.8, 1.2],
      size: [0.14, 0.32],
      seed: 3,
    });
    glints(show, role, [
      { x: -70, y: -78, size: 1.4, at: moments.shines + 0.1 },
      { x: 128, y: -64, size: 0.9, at: moments.shines + 0.4 },
      { x: 0, y: 140, size: 0.8, at: moments.shines + 0.6 },
    ]);
    return show;
  },
} satisfies Gift;
