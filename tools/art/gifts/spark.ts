/*
 * Models a four-rayed spark with two smaller ones and animates it as a short show. The shapes have
 * to be on the stage before build() runs, and the finished subject carries its own pose function
 * for the twinkle. In the show a point of light flies to the centre, and the star springs open
 * around moments.flashes. Layers added later lie on top, so the star covers the glow and the
 * beams.
 */
import { Color } from 'three';
import { burst, glints, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, glint, glow } from '../studio/lights.ts';
import { gold, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { rod, tinted } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { timing } from '../timing.ts';

const amber: Look = {
  color: '#ffffff',
  metalness: 0.1,
  roughness: 0.34,
  specularColor: '#ffd860',
  clearcoat: 0.35,
  clearcoatRoughness: 0.1,
  emissive: '#ffc030',
  emissiveIntensity: 0.7,
};
/**
 * lerp changes the colour it is called on, so deep is cloned for each point, while white and light
 * are only read.
 */
const [white, light, deep] = [new Color('#fff6a8'), new Color('#ffdf2c'), new Color('#ff8c00')];

/** A large spark with four rays, and two small ones. */
function spark(): Subject {
  const stage = new Stage({ width: 320, height: 320, view: 2.5 });
  // White in the middle, amber at the tips.
  const shape = tinted(star(4, 0.32, 0.36), (at, facing) =>
    deep
      .clone()
      .lerp(light, ease(-0.4, 0.7, facing.y - facing.x))
      .lerp(white, 0.85 * ease(0.62, 0, Math.hypot(at.x, at.y))),
  );
  for (const [x, y, size, tilt] of [
    [-0.12, -0.08, 1.06, 8],
    [0.74, 0.72, 0.4, -10],
    [0.72, -0.72, 0.27, 14],
  ] as const) {
    const at = place(x, y, 0, { turn: [0, 0, tilt], size });
    stage.add(amber, shape, at);
    // The corners alternate between a tip at 1 and a notch at 0.32: i = 0 gives (0, 1), i = 1
    // about (0.23, 0.23). The 0.32 repeats the one passed to star().
    const outline = Array.from({ length: 8 }, (_, i): [number, number, number] => {
      const away = i % 2 ? 0.32 : 1;
      return [Math.sin((i * Math.PI) / 4) * away, Math.cos((i * Math.PI) / 4) * away, 0];
    });
    // The remainder joins corner 7 back to corner 0, which closes the outline.
    outline.forEach((from, i) => {
      stage.add(gold, rod([from, outline[(i + 1) % 8]!], 0.022, { along: 4, around: 8 }), at);
    });
  }
  stage.build().fit(0.03);
  const spots = [{ at: [-0.28, 0.2, 0.3] as [number, number, number], size: 34, phase: 0.25 }];
  return { stage, finish: { glow: 1.3 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: { spark: { subject: spark }, beams: beams('#ffc83a', 14, 256), glow: glow('#ffab1a', 96), glint: glint() },
  still: 'spark',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.spark;
    const show = new Show(pictures, { width: 360, height: 360, seconds });
    // Seconds since the star began to open, which is 0.12 before the flash. Negative until then.
    const born = (t: number) => t - moments.flashes + 0.12;
    // The turn decays from 200 degrees to about 16 after half a second. Without Math.max it would
    // grow far beyond 200 before the star opens.
    const role = (t: number): Pose => ({
      x: 180,
      y: 180,
      size: 0.86 * spring(born(t), 0.8, 1.3) * (1 + 0.05 * Math.sin(t * 9)),
      turn: 200 * Math.exp(-5 * Math.max(0, born(t))),
      alpha: untilEnd(t, seconds, 0.3),
    });
    // A point of light appears before the burst.
    show.add('glint', (t) =>
      t < moments.flashes
        ? {
            x: 180 - 150 * (1 - t / moments.flashes) ** 2,
            y: 180 + 150 * (1 - t / moments.flashes),
            size: 0.5 + t,
            turn: t * 200,
          }
        : undefined,
    );
    show.add('glow', (t) => ({
      x: 180,
      y: 180,
      size: 3.2 * spring(born(t), 0.6, 1),
      alpha: 0.7 * untilEnd(t, seconds, 0.6),
    }));
    // With its limits reversed, ease falls: the beams open within 0.25 seconds and fade out by
    // 1.1.
    show.add('beams', (t) => ({
      x: 180,
      y: 180,
      size: 1.35 * ease(0, 0.25, born(t)),
      turn: 30 * t,
      alpha: ease(1.1, 0.1, born(t)),
    }));
    burst(show, {
      pictures: ['glint'],
      count: 14,
      at: moments.flashes,
      x: 180,
      y: 180,
      speed: [260, 620],
      drag: 3.4,
      gravity: 60,
      life: [0.6, 1.2],
      size: [0.2, 0.55],
      spin: 0.5,
    });
    show.add('spark', role);
    // These times are seconds of the show, not offsets from the flash, so they don't move along
    // with moments.flashes.
    glints(show, role, [
      { x: -30, y: -40, size: 1.3, at: 0.75 },
      { x: 96, y: -92, size: 0.8, at: 1.05 },
    ]);
    return show;
  },
} satisfies Gift;
