/*
 * Models a wave that runs around the portrait and curls over at the upper left, then adds a
 * dolphin, a scallop and a pearl. The curve `course` is the spine of the wave, and `swell` gives
 * its thickness along it. The body, the foam clumps and the streaks ahead of the crest read both
 * at positions from 0 to 1, so a change to either also moves the foam.
 */
import { Color, Vector3 } from 'three';
import { clay, type Lump } from '../studio/clay.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look, pearl } from '../studio/looks.ts';
import { curve, ease, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, way, within } from '../studio/places.ts';
import { ball, limb, rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { addDolphin } from '../subjects/dolphin.ts';
import { arc, around, band, beads, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';
import { addScallop } from '../subjects/scallop.ts';

const water: Look = {
  color: '#ffffff',
  metalness: 0.25,
  roughness: 0.16,
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#58c8ff',
  emissiveIntensity: 0.2,
};
const deep = enamel('#06409a');
const froth: Look = {
  color: '#f4fcff',
  metalness: 0,
  roughness: 0.4,
  clearcoat: 0.6,
  emissive: '#a8e4ff',
  emissiveIntensity: 0.25,
};
const [abyss, sea, foam] = [new Color('#0430a0'), new Color('#12a8e8'), new Color('#f0ffff')];

/** The path of the large wave: from the lower right around the bottom and up on the left, where it curls over. */
const eyeOfWave: Point = [-0.64, 0.64, 0];
const rise = curve([0, 0.775], [0.4, 0.835], [0.66, 0.885], [0.85, 0.855], [1, 0.84]);
/**
 * The first 17 points follow the ring from 136 to about 280 degrees. The other 28 wind 1.12 turns
 * around `eyeOfWave` while their distance shrinks from 0.215 to 0.065. As that is more than a full
 * turn, z rises to 0.06 to keep the inner end in front.
 */
const course = way([
  ...Array.from({ length: 17 }, (_, i) => polar(136 + 9.03 * i, rise(i / 16))),
  ...Array.from({ length: 28 }, (_, i): Point => {
    const t = i / 27;
    const [angle, away] = [t * 1.12 * turn, 0.215 - 0.15 * t ** 1.2];
    return [eyeOfWave[0] - Math.cos(angle) * away, eyeOfWave[1] + Math.sin(angle) * away, 0.06 * t];
  }),
]);
const swell = curve(
  [0, 0.012],
  [0.1, 0.05],
  [0.26, 0.1],
  [0.42, 0.155],
  [0.58, 0.125],
  [0.74, 0.1],
  [0.86, 0.08],
  [1, 0.03],
);

function addWave(stage: Stage): void {
  // Streams of water along the wave.
  const stream = (t: number, angle: number) =>
    1 - 1.7 * Math.abs(Math.sin(angle * 5 + 9 * t + 0.8 * Math.sin(angle * 2)));
  const wave = limb(course, {
    up: [0, 0, 1],
    along: 420,
    around: 108,
    size: (t) => [swell(t), 0.75 * swell(t)],
    // `stream` runs from -0.7 to 1, so the relief lies between -0.07 and 0.1. The factors of its
    // angle are whole numbers, 5 and 2, so that the pattern closes without a seam around the limb.
    relief: (t, angle) => 0.1 * stream(t, angle),
    tint: (t, angle) => {
      const outside = 0.5 - 0.5 * Math.cos(angle);
      const high = stream(t, angle);
      // `lerp` changes the colour it is called on, so the shared `abyss` has to be cloned.
      return abyss
        .clone()
        .lerp(sea, ease(0, 1, 0.5 * outside + 0.5 * t + 0.3 * high))
        .lerp(foam, ease(0.45, 1, high) * ease(0.1, 0.8, t))
        .lerp(foam, ease(0.85, 1, t) * 0.8);
    },
  });
  stage.add(water, wave);
  // The dark hollow below the crest.
  stage.add(deep, ball(1, 48), place(eyeOfWave[0], eyeOfWave[1], -0.1, { size: [0.2, 0.2, 0.05] }));
  stage.add(
    deep,
    arc(
      268,
      322,
      () => 0.81,
      () => [0.09, 0.04],
    ),
    place(0, 0, -0.1),
  );
  // Foam in clumps of different sizes.
  const dice = seeded(8);
  const up = new Vector3(0, 0, 1);
  // Each lump draws five numbers from `dice`, so one more draw would change the lumps after it.
  const lumps = Array.from({ length: 110 }, (_, i): Lump => {
    const t = 0.775 + 0.14 * (i / 109) ** 0.8;
    const power = ease(0.74, 0.84, t) * ease(0.95, 0.88, t);
    // The cross product points to the right of the path, and the negative factor turns it to the
    // outer side.
    const out = course
      .getTangentAt(t)
      .cross(up)
      .multiplyScalar(-swell(t) * (0.75 + 0.3 * dice()) - 0.06 * power * dice() ** 2);
    const at = course.getPointAt(t).add(out);
    // The power of 2.5 favours small lumps: where `power` is 1, a draw of 0.5 gives about 0.026,
    // while the upper limit is 0.072.
    const size = 0.012 + (0.004 + 0.056 * dice() ** 2.5) * power;
    // The lumps are shifted towards the origin for `clay`, and the translation at the end moves
    // the foam back. The height is capped below 0.96, with a random gap so that the top isn't
    // flat.
    return {
      at: [at.x + 0.62, Math.min(at.y, 0.96 - size * (0.8 + 1.1 * dice())) - 0.6, at.z + 0.08 * dice()],
      size,
      color: '#ffffff',
      soft: 0.014,
    };
  });
  // Foam that reaches ahead of the crest.
  for (const [t, long, bend] of [
    [0.848, 0.25, -150],
    [0.866, 0.215, -170],
    [0.883, 0.12, -150],
  ] as const) {
    const along = course.getTangentAt(t);
    // `cross` overwrites its vector, and the heading still needs `along`, hence the clone.
    const from = course.getPointAt(t).addScaledVector(along.clone().cross(up), -swell(t) * 1.1);
    const heading = (Math.atan2(along.y, along.x) * 360) / turn + 80;
    stage.add(
      froth,
      rod(scroll(from.x, from.y, heading, long, bend, { late: 1.6, z: 0.12 }), (s) => 0.036 * (1 - s) ** 0.7 + 0.004, {
        along: 30,
      }),
    );
  }
  stage.add(froth, clay(lumps, [0.48, 0.48, 0.18], 190).translate(-0.62, 0.6, 0));
}

/** Waves around the portrait, with a jumping dolphin, and a shell with a pearl. */
export default function ocean(): Subject {
  const stage = frameStage(dayLight, 230);
  addWave(stage);
  band(stage, deep, 0.64, 0.74, 0.05, 0.05);
  hoop(stage, gold, 0.643, 0.023, 0.08);
  hoop(stage, gold, 0.742, 0.014, 0.07);
  beads(stage, pearl, 0.695, { count: 30, size: 0.018, z: 0.11 });
  addDolphin(stage.at(within(around(43, 0.895, 0.2), place(-0.03, 0, 0, { size: 0.57 }))));
  const shell = around(138, 0.75, 0.2, { size: 0.9 });
  addScallop(stage, shell);
  stage.add(pearl, ball(0.085, 40), within(shell, place(0, 0.07, 0.13)));
  return framed(stage);
}
