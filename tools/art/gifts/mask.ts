/*
 * Animates a carnival mask whose feathers fan out from behind it, followed by confetti from both
 * lower corners. The feathers and the mask are separate pictures so that they can move apart,
 * while the picture `still` holds the whole subject and is not used in `show`. `role` gives the
 * pose of the mask, and the feathers, shine and glints derive theirs from it. Feathers are added
 * first, then confetti, then the mask, which therefore covers both.
 */
import { burst, glints, hinged, shine, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift } from '../studio/gift.ts';
import { beams, glint, glow, paper, sweep } from '../studio/lights.ts';
import { ease } from '../studio/numbers.ts';
import { addMask, addPlume, fan, part, plumes, unit, whole } from '../subjects/mask.ts';
import { timing } from '../timing.ts';

export default {
  pictures: {
    still: { subject: whole },
    mask: { subject: part(3, 2, 0.15, addMask) },
    violet: { subject: part(2, 2.8, 1.3, (stage) => addPlume(stage, plumes.violet)) },
    pink: { subject: part(2, 2.8, 1.3, (stage) => addPlume(stage, plumes.pink)) },
    blue: { subject: part(2, 2.8, 1.3, (stage) => addPlume(stage, plumes.blue)) },
    beams: beams('#ffb0e0', 18, 360),
    glow: glow('#ff5ac8', 96),
    paper1: paper('#ffd21c'),
    paper2: paper('#1fc87a'),
    paper3: paper('#ff3c96'),
    paper4: paper('#3c9aff'),
    sweep: sweep([170, 220]),
    glint: glint(),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.mask;
    const show = new Show(pictures, { width: 660, height: 610, seconds });
    const [x, y] = [330, 420];
    // Stays at 0 until `bursts` and then fades in, so the mask does not jump into its swing.
    // `role` takes the absolute value for the height, which lifts the mask at both ends of a
    // swing.
    const sway = (t: number) => Math.sin((t - moments.unfolds) * 4.4) * ease(moments.bursts, moments.bursts + 0.3, t);
    const role = (t: number): Pose => ({
      x: x + 8 * sway(t),
      y: y - 8 * Math.abs(sway(t)),
      size: 1.3 * spring(t, 0.8, 1.1) * (1 + 0.06 * ease(seconds - 0.5, seconds, t)),
      turn: 4 * sway(t),
      alpha: untilEnd(t, seconds, 0.3),
    });
    show.add('glow', (t) => ({ x, y: y - 70, size: 5 * ease(0.1, 0.7, t), alpha: 0.5 * untilEnd(t, seconds, 0.6) }));
    show.add('beams', (t) => ({
      x,
      y: y - 60,
      size: 1.9 * spring(t - moments.bursts, 0.8, 1),
      turn: 18 * t,
      alpha: 0.9 * untilEnd(t, seconds, 0.8),
    }));
    // These options are shared by both bursts. The casts keep the ranges as pairs, since
    // TypeScript would otherwise widen them to number[] in a separate object.
    const confetti = {
      drag: 2.1,
      gravity: 280,
      flutters: true,
      spin: 1,
      pictures: ['paper1', 'paper2', 'paper3', 'paper4'],
      life: [1.5, 2.2] as [number, number],
      size: [0.7, 1.4] as [number, number],
    };
    // The feathers are folded behind the mask, and open like a fan.
    for (const [i, { kind, turn: lean, size }] of fan.entries()) {
      const side = lean < 0 ? -1 : 1;
      show.add(kind, (t) => {
        // Outer feathers start later: a lean of 50 waits 50 * 0.004 = 0.2 seconds. While `open` is
        // 0 the lean has no effect, so the feathers begin as a closed bundle.
        const open = spring(t - moments.unfolds - Math.abs(lean) * 0.004, 1, 1.2);
        const now = role(t);
        if (t < moments.unfolds) return undefined;
        // Growth starts 0.05 seconds before the feather shows, so its first frame already has some
        // size. A negative `side` mirrors the picture for feathers on the left.
        const scale = size * 1.04 * ease(moments.unfolds - 0.05, moments.unfolds + 0.35, t);
        // The feather turns about a point 1.3 units below its centre. The same 1.3 is passed to
        // `part` for the feather pictures above, so check both when one changes. The 1.6 makes
        // feathers swing wider than the mask, and adding i to the phase keeps them from fluttering
        // in step.
        return hinged(
          {
            x: now.x + lean * 0.9,
            y: now.y - 34,
            size: [side * scale, scale],
            turn: (now.turn ?? 0) * 1.6 + lean * open + 3 * Math.sin(t * 5 + i),
            alpha: now.alpha,
          },
          { x: 0, y: 1.3 * unit },
        );
      });
    }
    burst(show, {
      ...confetti,
      count: 44,
      at: moments.bursts,
      over: 0.15,
      x: 40,
      y: 610,
      speed: [700, 1600],
      angle: [-80, -46],
      seed: 2,
    });
    // Mirrors the burst on the left: 660 - 40 is 620, and -80 to -46 becomes -100 to -134. The
    // other seed keeps the two sprays from being mirror images.
    burst(show, {
      ...confetti,
      count: 44,
      at: moments.bursts,
      over: 0.15,
      x: 620,
      y: 610,
      speed: [700, 1600],
      angle: [-134, -100],
      seed: 3,
    });
    show.add('mask', role);
    shine(show, 'mask', role, [moments.bursts + 0.2, moments.bursts + 1.2], 0.6);
    glints(show, role, [
      { x: 0, y: -26, size: 1.7, at: moments.bursts },
      { x: 134, y: -56, size: 1.1, at: moments.bursts + 0.35 },
      { x: -134, y: -56, size: 1.1, at: moments.bursts + 0.65 },
      { x: 0, y: -26, size: 1.4, at: moments.bursts + 1.3 },
    ]);
    return show;
  },
} satisfies Gift;
