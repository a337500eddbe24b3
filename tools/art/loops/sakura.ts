/*
 * Lets a wind move over a frame of blossoms. A single blossom and a single petal are modelled as
 * small subjects; the show places a copy of the blossom at each entry of the list that comes with
 * the frame, sways it with a shared wind function, and adds drifting petals.
 */
import { blossoms, sakura } from '../frames/sakura.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { turn } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { Stage } from '../studio/stage.ts';
import { addBlossom, addPetal } from '../subjects/blossom.ts';
import { calm, drift, loop, room, side, spot } from './ring.ts';

const width = 112;

function blossom(): Subject {
  const stage = new Stage({ width, height: width, view: 2.1, light: dayLight });
  addBlossom(stage, place());
  return { stage: stage.build(), finish: { exposure: 1.35, saturation: 1 } };
}

function petal(): Subject {
  const stage = new Stage({ width: 28, height: 28, view: 1.1, at: [0, 0.5, 0], light: dayLight });
  addPetal(stage, place());
  return { stage: stage.build() };
}

export default {
  pictures: { frame: calm(sakura(false)), blossom: { subject: blossom }, petal: { subject: petal }, room },
  still: 'frame',
  format: 'svga',
  show: (pictures) => {
    const show = loop(pictures, 5);
    // Both waves fit into the loop a whole number of times, once and three times, so the end meets
    // the start without a jump. Their sum stays within about 1 either way.
    const wind = (t: number, late: number) =>
      Math.sin((t / show.seconds - late) * turn) + 0.4 * Math.sin((t / show.seconds - late) * turn * 3);
    for (const [i, [angle, away, size]] of blossoms.entries()) {
      show.add(
        'blossom',
        (t) => {
          const { x, y } = spot(angle, away);
          // The wind moves over the branches from left to right.
          const gust = wind(t, (0.25 * x) / side);
          // So a blossom sways by at most about 2.5 sideways and 0.8 up or down.
          return { x: x + 2.5 * gust, y: y + 0.8 * gust, size: (size * 1.05 * side) / width, turn: i * 29 + 7 * gust };
        },
        'room',
      );
    }
    drift(show, {
      pictures: ['petal'],
      count: 12,
      from: [30, 120],
      way: [0.1, -0.6],
      size: [0.5, 0.9],
      sway: 0.06,
      spin: 1,
    });
    return show;
  },
} satisfies Gift;
