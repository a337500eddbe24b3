/*
 * Plays a burst that leaves a planet with two moons, and then folds the scene back into a point of
 * light. The picture table names what can be drawn, and `show` turns the moments of timing.galaxy
 * into functions of t that return a pose, or undefined while a layer is hidden. Most layers share
 * `middle` as their centre and read time through `banged` and `gone`, so moving a moment shifts
 * the layers tied to it. Layers stack in the order in which they are added, from back to front.
 */
import { burst, glints, halos, spring } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift } from '../studio/gift.ts';
import { beams, glint, glow, halo, trail } from '../studio/lights.ts';
import { curve, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { citrine, topaz } from '../studio/stones.ts';
import { moon, planet, portrait, shots } from '../subjects/galaxy.ts';
import { timing } from '../timing.ts';

export default {
  pictures: {
    planet: { subject: planet, frames: shots },
    portrait: { subject: portrait },
    moon1: { subject: moon(topaz) },
    moon2: { subject: moon(citrine) },
    violet: glow('#8a3cff', 128),
    pink: glow('#ff3ca8', 128),
    blue: glow('#2c8aff', 128),
    glow: glow('#a05aff', 128, 0.2),
    core: glow('#ffe8ff', 128, 1),
    beams: beams('#e8b8ff', 24, 400),
    halo: halo('#d8a0ff'),
    comet: trail('#b8e4ff', [256, 28]),
    dust: glow('#f4e4ff', 24, 1),
    glint: glint('#ffffff'),
  },
  still: 'portrait',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.galaxy;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const middle = { x: 360, y: 580 };
    // Seconds since the burst. The value is negative before it, which is how layers know to stay
    // hidden.
    const banged = (t: number) => t - moments.bursts;
    // Goes from 0 to 1 in the 0.55 seconds after `leaves`. Layers multiply by 1 - gone(t) to fade
    // or shrink on their way out.
    const gone = (t: number) => ease(moments.leaves, moments.leaves + 0.55, t);
    // Both loops below draw from this one seeded sequence. The clouds take 28 numbers first, so
    // another cloud count or another order of calls also reshuffles the gathering particles.
    const dice = seeded(5);

    // Coloured clouds after the burst, in two spiral arms.
    for (let i = 0; i < 14; i++) {
      // Even and odd clouds go to opposite arms, and `along` climbs from 0 at the centre to 1 at
      // the tip. Cloud 13 gets arm 1, along 6 / 6 = 1 and, since 13 % 4 is 1, pink.
      const arm = i % 2;
      const along = Math.floor(i / 2) / 6;
      const [kind, size, wobble] = [['violet', 'pink', 'blue', 'violet'][i % 4]!, 1 + dice() * 0.7, dice()];
      show.add(kind, (t) => {
        const open = ease(0, 1.2, banged(t)) * (1 - gone(t));
        if (banged(t) < 0 || open < 0.02) return undefined;
        // An arm curls by 4.4 radians from centre to tip. The last term winds it up by 3 radians
        // while `open` is 0, so the arms unroll as they grow and roll up again as they leave.
        const angle = arm * Math.PI + along * 4.4 + 0.42 * banged(t) - 3 * (1 - open);
        const away = (70 + along * 390) * open;
        return {
          x: middle.x + Math.cos(angle) * away,
          y: middle.y + Math.sin(angle) * away * 0.78,
          size: 2.3 * size * (0.5 + along * 0.7) * (0.3 + 0.9 * open),
          turn: angle * 57 + wobble * 40,
          alpha: 0.52 * ease(0, 0.3, banged(t)) * (1 - gone(t)) * (1 - along * 0.35),
        };
      });
    }
    // Everything moves to one point.
    for (let i = 0; i < 54; i++) {
      const [angle, away, start, size] = [
        dice() * turn,
        420 + dice() * 420,
        moments.gathers + dice() * 0.6,
        0.3 + dice() * 0.8,
      ];
      show.add(i % 3 ? 'dust' : 'glint', (t) => {
        // Whatever its start, a particle arrives exactly at the burst. Starts reach up to 0.6
        // seconds past `gathers`, so that span must end before `bursts`, or this divides by zero
        // or a negative time.
        const part = (t - start) / (moments.bursts - start);
        if (part < 0 || part > 1) return undefined;
        // The power holds a particle back and then lets it plunge: halfway through, 0.5 ** 2.4 is
        // 0.19, so 81 percent of the distance is left. The check above also keeps negative values
        // out of these fractional powers, which would give NaN.
        const near = 1 - part ** 2.4;
        const now = angle + 3.4 * part ** 1.5;
        return {
          x: middle.x + Math.cos(now) * away * near,
          y: middle.y + Math.sin(now) * away * near,
          size: size * (1 + part),
          turn: part * 200,
          alpha: ease(0, 0.2, part),
        };
      });
    }
    show.add('glow', (t) => ({
      ...middle,
      size: mix(0.3, 1.5, ease(0.3, moments.bursts, t)) + 5.5 * ease(0, 0.3, banged(t)),
      alpha: 0.75 * ease(0.2, 0.8, t) * (1 - gone(t)),
    }));
    show.add('core', (t) => {
      const charge = ease(0.4, moments.bursts, t);
      return {
        ...middle,
        size: banged(t) < 0 ? 0.1 + 0.9 * charge ** 2 * (1 + 0.1 * Math.sin(t * 50)) : 1 + 9 * ease(0, 0.25, banged(t)),
        alpha: banged(t) < 0 ? charge : ease(0.7, 0.05, banged(t)),
      };
    });
    show.add('beams', (t) => ({
      ...middle,
      size: 3.4 * ease(0, 0.4, banged(t)),
      turn: 10 * t,
      alpha: ease(2, 0.5, banged(t)),
    }));
    halos(show, moments.bursts, middle, 5.4);
    burst(show, {
      pictures: ['dust', 'glint', 'dust'],
      count: 70,
      at: moments.bursts,
      over: 0.1,
      ...middle,
      speed: [400, 1900],
      drag: 2,
      life: [1.3, 3],
      size: [0.4, 1.4],
      seed: 2,
    });

    // The points are in time order. The fixed 3.2 has to stay between turns + 0.15 and leaves -
    // 0.1 when the timing changes.
    const size = curve(
      [moments.bursts, 0],
      [moments.bursts + 0.2, 0.25],
      [moments.turns + 0.15, 1],
      [3.2, 0.96],
      [moments.leaves - 0.1, 1.02],
      [moments.leaves + 0.5, 0],
      [seconds, 0],
    );
    const role = (t: number): Pose => ({
      x: middle.x,
      y: middle.y + 8 * Math.sin(t * 1.7),
      size: size(t),
      turn: 4 * Math.sin(t * 0.9) + 260 * gone(t) ** 2 - 50 * (1 - ease(0, 0.8, banged(t))),
    });
    // The moons orbit behind and in front of the planet.
    const moonAt = (t: number, index: number): Pose & { near: boolean } => {
      // A flat ellipse, tilted by `lean` and scaled with the planet. The sine of this angle sets
      // both the size and `near`, so a moon is largest in the middle of its front half and changes
      // layers at the far ends of the ellipse.
      const angle = t * (1.5 + index * 0.35) + index * 2.6;
      const [along, across] = [Math.cos(angle) * (335 + index * 24), Math.sin(angle) * (96 + index * 20)];
      const lean = index ? 0.42 : -0.5;
      const scale = size(t);
      return {
        x: middle.x + (along * Math.cos(lean) - across * Math.sin(lean)) * scale,
        y: middle.y + (along * Math.sin(lean) + across * Math.cos(lean)) * scale,
        size: scale * (0.78 + 0.2 * Math.sin(angle)),
        turn: 12 * Math.sin(t * 2),
        near: Math.sin(angle) > 0,
      };
    };
    const moons = (near: boolean) => {
      for (const index of [0, 1]) {
        // A moon is added once per layer, and the comparison with `near` lets just one of the two
        // show at a time. This works because the planet is added between the two calls of `moons`.
        show.add(`moon${index + 1}`, (t) => {
          const pose = moonAt(t, index);
          return banged(t) < 0.2 || pose.near !== near ? undefined : pose;
        });
      }
    };
    moons(false);
    show.film(
      'planet',
      shots,
      (t) => (t * 15) % shots,
      (t) => (banged(t) < 0 ? undefined : role(t)),
    );
    moons(true);
    for (const [i, start] of [2.7, 3.25, 3.7, 4.3].entries()) {
      show.add('comet', (t) => {
        // A comet crosses in 0.75 seconds, starting and ending outside the 720 wide picture. It
        // goes 1020 to the left and 260 down, a heading of about 166 degrees, which is the `turn`
        // below.
        const part = (t - start) / 0.75;
        const y = [180, 980, 330, 1090][i]!;
        return part < 0 || part > 1
          ? undefined
          : { x: mix(860, -160, part), y: y + 260 * part, size: [1.3, 1], turn: 166, alpha: Math.sin(part * Math.PI) };
      });
    }
    burst(show, {
      pictures: ['glint'],
      count: 40,
      at: moments.turns,
      over: 2.5,
      x: 360,
      y: 620,
      area: [340, 560],
      speed: [2, 14],
      life: [0.6, 1.2],
      size: [0.25, 0.9],
      seed: 14,
    });
    glints(show, role, [
      { x: -50, y: -88, size: 1.9, at: moments.turns },
      { x: 190, y: 34, size: 1.2, at: 2.9 },
      { x: -170, y: 84, size: 1.3, at: 3.5 },
      { x: 30, y: 120, size: 1.4, at: 4.1 },
    ]);
    // It shrinks to a single star.
    show.add('glint', (t) => {
      const part = (t - moments.leaves - 0.3) / 0.65;
      return part < 0 || part > 1
        ? undefined
        : { ...middle, size: 5 * spring(part, 1, 0.8) * (1 - part), turn: 30 * part, alpha: 1 - part ** 3 };
    });
    return show;
  },
} satisfies Gift;
