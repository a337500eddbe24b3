/*
 * Renders a pumpkin and its hat as separate pictures, so that the hat can wobble while the pumpkin
 * stands still. `show` puts violet flames behind them, flickering light on the pumpkin, and sparks
 * and glints in front. Everything repeats after three seconds, because the waves and ages complete
 * whole cycles in that time.
 */
import { hinged } from '../show/acts.ts';
import { Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { flame, glint, glow } from '../studio/lights.ts';
import { turn } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { Stage } from '../studio/stage.ts';
import { addHat, addPumpkin } from '../subjects/pumpkin.ts';

/** The size of one cell. */
const [width, height] = [225, 320];
const unit = 96;

const stage = () =>
  new Stage({ width, height, view: height / unit, distance: 16, lift: 6, cells: 190, light: dayLight });

function pumpkin(): Subject {
  const there = stage();
  addPumpkin(there.at(place(0, -0.66, 0)));
  there.build();
  return { stage: there, finish: { exposure: 1.06, glow: 1.1 } };
}

function hat(): Subject {
  const there = stage();
  addHat(there.at(place(0, 0.06, 0, { turn: [10, 0, -7], size: 1.02 })));
  there.build();
  return { stage: there, finish: { exposure: 1.25, glow: 0.8 } };
}

export default {
  pictures: {
    pumpkin: { subject: pumpkin },
    hat: { subject: hat },
    fire: flame('#a028ff', [60, 120]),
    candle: glow('#ffb61c', 120, 0.3),
    spark: glow('#e8a8ff', 18, 1),
    glint: glint('#fff0d0', 64),
  },
  still: 'pumpkin',
  format: 'webp',
  show: (pictures) => {
    const show = new Show(pictures, { width, height, seconds: 3, rate: 15 });
    const middle = { x: width / 2, y: height / 2 };
    const wave = (t: number, rounds = 1, phase = 0) => Math.sin((t / 3) * turn * rounds + phase);
    // Five poses per second are enough at this size, and more would make the file larger.
    const posed = (t: number) => Math.floor(t * 5 + 0.01) / 5;
    // Violet flames in the background.
    for (let i = 0; i < 7; i++) {
      // From -1 at the left edge to 1 at the right, with 0 in the middle.
      const side = (i - 3) / 3;
      show.add('fire', (t) => {
        // Flames are longest in the middle, 1.15 against 0.8 at the edges, and vary by 14 percent.
        // Raising the centre with the length makes them grow upwards from a nearly fixed base.
        const long = (1.15 - 0.35 * Math.abs(side)) * (1 + 0.14 * wave(posed(t), 3 + (i % 2), i * 2));
        return { x: middle.x + side * 84, y: 262 - 62 * long, size: [0.95, long], turn: side * 14, alpha: 0.85 };
      });
    }
    show.add('pumpkin', () => middle);
    for (const [x, y, size] of [
      [76, 200, 0.62],
      [149, 200, 0.62],
      [112, 258, 1],
    ] as const) {
      // Using x and y as phases makes the lights flicker differently. The alpha stays between 0.08
      // and 0.56, so they don't go out.
      show.add('candle', (t) => ({ x, y, size, alpha: 0.32 + 0.14 * wave(t, 4, x) + 0.1 * wave(t, 7, y) }));
    }
    // `Math.abs` lifts the hat by up to 2 pixels twice per loop, once for each side it tilts to.
    // At rest the two offsets of 8 cancel out, and the hat is centred like the pumpkin.
    show.add('hat', (t) =>
      hinged(
        { x: middle.x, y: middle.y - 8 - 2 * Math.abs(wave(posed(t))), turn: 3.5 * wave(posed(t)) },
        { x: 0, y: -8 },
      ),
    );
    for (let i = 0; i < 7; i++) {
      show.add('spark', (t) => {
        const age = (t / 3 + i / 7) % 1;
        return {
          x: middle.x + (i % 2 ? 1 : -1) * (60 + 8 * i) + 5 * Math.sin(age * turn),
          y: 250 - 200 * age,
          size: 0.7 + 0.1 * i,
          alpha: Math.sin(age * Math.PI),
        };
      });
    }
    for (const [i, [x, y, size]] of [
      [112, 132, 1.1],
      [158, 36, 0.9],
    ].entries()) {
      show.add('glint', (t) => {
        // Visible for a quarter of the loop, 0.75 seconds. The second star starts 1.5 seconds
        // after the first, so they don't overlap.
        const part = ((t / 3 + i / 2) % 1) / 0.25;
        if (part > 1) return undefined;
        const power = Math.sin(part * Math.PI);
        return { x: x!, y: y!, size: size! * power, turn: 30 * part, alpha: power };
      });
    }
    return show;
  },
} satisfies Gift;
