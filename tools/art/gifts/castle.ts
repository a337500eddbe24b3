/*
 * Raises a dark castle out of clouds, lights it up and sets off fireworks above it. Both pictures
 * of the castle take their pose from one shared function, which lets the bright one fade in
 * exactly over the dark one. A height curve drives that pose and also the first bank of clouds.
 * Each entry in the list of shots produces a climbing shell and the firework that follows it.
 */
import { burst, firework, glints, smoke, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift } from '../studio/gift.ts';
import { beams, glint, glow, puff, trail } from '../studio/lights.ts';
import { curve, ease, mix, turn } from '../studio/numbers.ts';
import { bright, castle, dark } from '../subjects/castle.ts';
import { timing } from '../timing.ts';

export default {
  pictures: {
    asleep: { subject: castle(dark) },
    castle: { subject: castle(bright) },
    cloud1: puff('#ffe8ff', '#8a5ad0', 1, 224),
    cloud2: puff('#ffe4ee', '#c05ab0', 2, 224),
    warm: glow('#ff9ac8', 128, 0.2),
    beams: beams('#ffb45a', 22, 400),
    flash: glow('#ffffff', 96, 1),
    gold: glow('#ffc83c', 30, 0.8),
    pink: glow('#ff4aa8', 30, 0.6),
    blue: glow('#4ab4ff', 30, 0.7),
    violet: glow('#b06aff', 30, 0.6),
    shell: trail('#ffe0a0', [120, 16]),
    glint: glint(),
  },
  still: 'castle',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.castle;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const x = 360;
    // Pairs of time and y, where a smaller y is higher up. They are listed in time order, so
    // moments.rises has to stay below 1.1 and moments.lights between 1.1 and 4. The castle starts
    // at 1680, far below the canvas of 1280.
    const height = curve(
      [0, 1680],
      [moments.rises, 1480],
      [1.1, 900],
      [moments.lights, 830],
      [4, 812],
      [seconds - 0.7, 830],
      [seconds, 900],
    );
    // The two eases limit the shaking of 4 pixels to the climb: it grows from 0.3 to 0.6 seconds
    // and dies away between 1.2 and 1.7.
    const role = (t: number): Pose => ({
      x: x + 4 * Math.sin(t * 53) * ease(0.3, 0.6, t) * ease(1.7, 1.2, t),
      y: height(t) + 28 + 6 * Math.sin(t * 1.6),
      size: 0.94,
    });
    // Seconds since the lights came on, negative before that.
    const awake = (t: number) => t - moments.lights;
    show.add('warm', (t) => ({
      x,
      y: 800,
      size: 6.2 * ease(0.4, moments.lights, t),
      alpha: (0.3 + 0.35 * ease(0, 0.3, awake(t))) * untilEnd(t, seconds, 0.7),
    }));
    show.add('beams', (t) => ({
      x,
      y: 760,
      size: 3.4 * ease(0, 0.6, awake(t)),
      turn: 8 * t,
      alpha: 0.75 * untilEnd(t, seconds, 0.9),
    }));

    // Flight time of a shell. It leaves 0.45 seconds before its shot's time, so that it arrives
    // just as the firework opens.
    const climb = 0.45;
    const shots = [
      { at: moments.firework1, x: 160, y: 330, radius: 240, pictures: ['pink', 'gold'] },
      { at: moments.firework2, x: 560, y: 290, radius: 250, pictures: ['blue', 'violet'] },
      { at: moments.firework3, x: 310, y: 200, radius: 260, pictures: ['gold', 'violet'] },
      { at: moments.finale, x: 400, y: 260, radius: 420, pictures: ['gold', 'pink', 'gold', 'blue'], count: 48 },
      { at: moments.finale + 0.3, x: 130, y: 420, radius: 240, pictures: ['violet', 'pink'] },
      { at: moments.finale + 0.55, x: 600, y: 440, radius: 240, pictures: ['gold', 'blue'] },
    ];
    for (const [i, shot] of shots.entries()) {
      show.add('shell', (t) => {
        const part = (t - shot.at + climb) / climb;
        // Besides hiding the shell outside its flight, this keeps the base of the power below from
        // going negative, which would give NaN.
        if (part < 0 || part > 1) return undefined;
        const from = { x: mix(x, shot.x, 0.5), y: 900 };
        // Fast at first and slowing towards the top: halfway through the flight the shell has
        // covered 71 percent of the way.
        const risen = 1 - (1 - part) ** 1.8;
        return {
          x: mix(from.x, shot.x, risen),
          y: mix(from.y, shot.y, risen),
          turn: (Math.atan2(shot.y - from.y, shot.x - from.x) * 360) / turn,
          alpha: ease(1, 0.85, part),
        };
      });
      // Shots without a count get 28 sparks. The index gives each firework its own seed, so no two
      // share a pattern.
      firework(show, { ...shot, count: shot.count ?? 28, seed: i + 3 });
    }
    // The dark castle stays for 0.3 seconds after the lights, while the bright one needs 0.16 to
    // become opaque. Removing it sooner would let the background show through.
    show.add('asleep', (t) => (t > moments.lights + 0.3 ? undefined : role(t)));
    // The flicker peaks at half strength from 0.18 to 0.12 seconds before the lights and is gone
    // 0.08 before them. Both branches give 0 at the switch, so there is no jump.
    show.add('castle', (t) => {
      // The windows flicker once before they light up.
      const on =
        awake(t) < 0 ? 0.5 * ease(-0.22, -0.18, awake(t)) * ease(-0.08, -0.12, awake(t)) : ease(0, 0.16, awake(t));
      return { ...role(t), alpha: on * untilEnd(t, seconds, 0.5) };
    });
    const clouds = { pictures: ['cloud1', 'cloud2'], alpha: 0.92 };
    smoke(show, {
      ...clouds,
      count: 24,
      at: 0,
      over: 1.5,
      // The clouds follow the castle's foot, 330 below its centre. The limit keeps them just under
      // the canvas while the castle is still deep down: at a height of 1680 they start at 1330
      // instead of 2010.
      from: (t) => ({ x, y: Math.min(1330, height(t) + 330) }),
      area: [330, 40],
      drift: { x: [-170, 170], y: [-30, 80] },
      life: [1.6, 2.5],
      size: [1, 2],
    });
    // Takes over at 1.5 seconds, when the first bank stops releasing clouds.
    smoke(show, {
      ...clouds,
      count: 24,
      at: 1.5,
      over: 3.2,
      // The same foot with the castle at its resting height: 830 + 330.
      from: () => ({ x, y: 1160 }),
      area: [360, 40],
      drift: { x: [-130, 130], y: [-30, 50] },
      life: [1.4, 2.1],
      size: [0.9, 1.8],
      seed: 22,
    });
    // Angles around 90 point downwards, so this is a slow golden rain from the top of the canvas.
    burst(show, {
      pictures: ['gold', 'glint', 'gold'],
      count: 40,
      at: moments.finale + 0.2,
      over: 1,
      x,
      y: 120,
      area: [360, 200],
      speed: [10, 60],
      angle: [70, 110],
      gravity: 190,
      drag: 1.6,
      life: [0.9, 1.6],
      size: [0.5, 1.3],
      seed: 19,
    });
    glints(show, role, [
      { x: 0, y: -330, size: 2, at: moments.lights },
      { x: -104, y: -220, size: 1.2, at: moments.lights + 0.3 },
      { x: 106, y: -220, size: 1.2, at: moments.lights + 0.5 },
      { x: 0, y: 90, size: 1.3, at: 3.3 },
    ]);
    return show;
  },
} satisfies Gift;
