/*
 * Models a jewelled ring, renders it in several pictures with different sparkles, and animates it
 * on a square canvas of 480 pixels. `role` is the pose that the ring's pictures, the shine and the
 * glints share, so they stay aligned while the ring hops and spins. At `moments.shines` the spin
 * ends, and beams, halos, a shock ring and a burst of gems start from `stone`, a fixed point on
 * the canvas. That point suits the ring at rest and does not follow `role`.
 */
import { burst, glints, halos, hinged, shine, shockRing, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, gem, glint, glow, halo, sweep } from '../studio/lights.ts';
import { gold, silver, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { limb, rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { swaySparkles, twinkle } from '../studio/stars.ts';
import { diamond, pinkSapphire } from '../studio/stones.ts';
import { timing } from '../timing.ts';

/**
 * The number of ring pictures, which the show reaches by name as `ring0` to `ring3`. The loop that
 * fades them uses the same constant, so both change together.
 */
const sparkles = 4;

/** A golden ring with a large diamond between two pink stones. */
function ring(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 3.6, lift: 14, at: [0, 0.3, 0] });
  // The points run from the bottom (i = 0) over the top (i = 24) and back, so the band's t is 0 at
  // the bottom and 0.5 at the top. Letting z grow with x turns the hoop slightly, bringing its
  // right side forward.
  const hoop = Array.from({ length: 48 }, (_, i): Point => {
    const angle = (i / 48) * turn;
    return [Math.sin(angle), -Math.cos(angle), 0.24 * Math.sin(angle)];
  });
  // Thin at the bottom, and split into two strands at the top.
  const band = limb(way(hoop, true), {
    along: 220,
    around: 20,
    size: (t) => [0.085 + 0.055 * ease(0.2, 0.5, Math.min(t, 1 - t)), 0.15 + 0.05 * ease(0.2, 0.5, Math.min(t, 1 - t))],
  });
  stage.add(warmGold, band);
  for (const side of [-1, 1]) {
    for (let i = 0; i < 7; i++) {
      // Counted from the top of the hoop, the stones sit at 0.5 to 1.4 radians on either side and
      // shrink from 0.088 to 0.064. Their z repeats the hoop's slant, so a change to the 0.24
      // there is needed here too.
      const angle = turn / 2 - side * (0.5 + i * 0.15);
      const [x, y] = [Math.sin(angle) * 1.05, -Math.cos(angle) * 1.05];
      const at = place(x, y, 0.24 * Math.sin(angle) + 0.19, { turn: [0, side * 8, 0], size: 0.088 - i * 0.004 });
      setStone(stage, smallCut, diamond, at, { plain: true, metal: silver, rim: 0.14 });
    }
    setStone(stage, roundCut, pinkSapphire, place(side * 0.56, 1.12, 0.2, { turn: [-42, side * 22, 0], size: 0.19 }), {
      rim: 0.15,
      claws: 4,
    });
  }
  // Eight prongs open from a narrow foot into a crown. Its rim leans towards the viewer: the front
  // prong ends at height 1.12 and depth 0.62, the back one at 1.76 and -0.3.
  for (let i = 0; i < 8; i++) {
    const angle = (i / 8) * turn;
    const prong: Point[] = [
      [0.1 * Math.cos(angle), 1, 0.08 * Math.sin(angle)],
      [0.36 * Math.cos(angle), 1.18, 0.08 + 0.3 * Math.sin(angle)],
      [0.56 * Math.cos(angle), 1.44 - 0.32 * Math.sin(angle), 0.16 + 0.46 * Math.sin(angle)],
    ];
    stage.add(gold, rod(prong, 0.036, { along: 24, around: 10 }));
  }
  setStone(stage, grandCut, diamond, place(0, 1.5, 0.2, { turn: [-46, 0, 0], size: 0.62 }), { rim: 0.06, claws: 8 });
  stage.build().fit(0.04);
  const spots = [{ at: [-0.22, 1.72, 0.6] as Point, size: 62, phase: 0.25 }];
  return {
    stage,
    finish: { exposure: 1.12, glow: 1.2 },
    pose: (t) => {
      swaySparkles(stage, t, 15);
      return twinkle(stage, spots, t === 0 ? 0 : 0.5);
    },
  };
}

export default {
  pictures: {
    ring: { subject: ring, frames: sparkles },
    beams: beams('#ffc8ec', 20, 360),
    halo: halo('#ffd0f0'),
    glow: glow('#ff9ad8', 96),
    pink: gem('#ff6ab0'),
    clear: gem('#cfe4ff'),
    sweep: sweep([170, 360]),
    glint: glint('#ffffff'),
    violet: glint('#c8a0ff', 96),
    blue: glint('#90e0ff', 96),
  },
  still: 'ring0',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.ring;
    const show = new Show(pictures, { width: 480, height: 480, seconds });
    const [x, y] = [240, 250];
    // The ring spins like a coin and comes to rest.
    const spin = (t: number) => Math.cos(Math.min(1, t / moments.shines) ** 0.55 * turn * 2.5 - turn / 2);
    const role = (t: number): Pose => {
      const size = 0.98 * ease(0, 0.3, t) * (1 + 0.05 * ease(seconds - 0.6, seconds, t));
      // `spin` makes two and a half turns, from -1 (mirrored) to 1, fast at first: half of the
      // time covers 68% of the way. A width near 0 would make the ring vanish when it is edge-on,
      // so 0.03 becomes 0.1 and -0.03 becomes -0.1.
      const wide = t < moments.shines ? Math.sign(spin(t)) * Math.max(0.1, Math.abs(spin(t))) : 1;
      // The hinge is near the ring's lower edge, so it grows and sways from its foot. The hop
      // peaks at 0.35 seconds and lands at 0.7. Limiting `t / 0.7` to 1 also keeps the sine from
      // going negative, where the fractional power would give NaN.
      return hinged(
        {
          x,
          y: y + 170 - 130 * Math.sin(Math.min(1, t / 0.7) * Math.PI) ** 1.2,
          size: [size * wide, size],
          turn: 4 * Math.sin(t * 2),
          alpha: untilEnd(t, seconds, 0.35),
        },
        { x: 0, y: 165 },
      );
    };
    const climax = (t: number) => t - moments.shines;
    const stone = { x, y: y - 84 };
    show.add('glow', (t) => ({ x, y, size: 4.4 * ease(0.1, 0.8, t), alpha: 0.5 * untilEnd(t, seconds, 0.6) }));
    show.add('beams', (t) => ({
      ...stone,
      size: 1.2 * spring(climax(t), 0.8, 1),
      turn: 18 * t,
      alpha: untilEnd(t, seconds, 0.8),
    }));
    show.add('beams', (t) => ({
      ...stone,
      size: 0.95 * spring(climax(t), 0.8, 1),
      turn: 70 - 26 * t,
      alpha: 0.7 * untilEnd(t, seconds, 0.8),
    }));
    halos(show, moments.shines, stone, 1.1, 2);
    show.add('ring0', role);
    // The sparkles fade into one another.
    for (let i = 1; i < sparkles; i++) {
      // `ring0` stays visible below these. Their phases are a third of a cycle apart and each one
      // shows for half of its cycle of 0.625 seconds, so at least one is always lit until the
      // final fade.
      show.add(`ring${i}`, (t) => ({
        ...role(t),
        alpha: untilEnd(t, seconds, 0.35) * Math.max(0, Math.sin((t * 1.6 + i / (sparkles - 1)) * turn)),
      }));
    }
    shine(show, 'ring0', role, [moments.shines + 0.15, moments.shines + 1], 0.6);
    shockRing(show, { at: moments.shines, ...stone, radius: 220, color: '#ffe4f6' });
    burst(show, {
      pictures: ['pink', 'clear'],
      count: 26,
      at: moments.shines,
      ...stone,
      speed: [420, 980],
      drag: 2.8,
      gravity: 260,
      life: [0.9, 1.5],
      size: [0.3, 0.8],
      spin: 1,
    });
    glints(
      show,
      role,
      [
        { x: -30, y: -96, size: 2.4, at: moments.shines - 0.15 },
        { x: 52, y: -66, size: 1.2, at: moments.shines + 0.4 },
        { x: -66, y: -70, size: 1.1, at: moments.shines + 0.75 },
        { x: 6, y: -110, size: 1.7, at: moments.shines + 1.1 },
      ],
      0.6,
    );
    for (const [i, picture] of ['violet', 'blue', 'violet', 'blue'].entries()) {
      show.add(picture, (t) => {
        // Each star lasts 0.4 seconds and the next starts 0.27 after it, so neighbours overlap:
        // the first runs from 0.2 to 0.6 seconds after the climax, the second from 0.47 to 0.87.
        // The offset lists below need one entry per picture.
        const part = (climax(t) - 0.2 - i * 0.27) / 0.4;
        return part < 0 || part > 1
          ? undefined
          : {
              x: stone.x + [-40, 34, 12, -22][i]!,
              y: stone.y + [16, 22, -24, -14][i]!,
              size: 1.1 * Math.sin(part * Math.PI),
              turn: 45,
            };
      });
    }
    return show;
  },
} satisfies Gift;
