/*
 * Builds a portrait frame with a jade dragon coiled around an enamel ring. One list of points
 * gives the path of the body, and the curve made from it feeds both the body and its tuft, so
 * those two move together. The head and the pearl have fixed places and must be moved by hand if
 * the path changes.
 */
import { Color, Vector3 } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, pearl } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { emerald, ruby } from '../studio/stones.ts';
import { addBody, addHead, addTuft, type Hide } from '../subjects/dragon.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const green = enamel('#0a7a50');
const jade: Hide = {
  back: new Color('#08a868'),
  flank: new Color('#28e098'),
  belly: new Color('#ffd07a'),
  mane: [new Color('#b0240c'), new Color('#ffb42c')],
};

/** A jade dragon around the portrait, with a pearl. */
export default function dragon(): Subject {
  const stage = frameStage(undefined, 250);
  band(stage, green, 0.64, 0.73, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.03);
  hoop(stage, gold, 0.733, 0.018, 0.01);
  stones(stage, [emerald], 0.688, { count: 30, size: 0.022, z: 0.045 });
  // From the neck at the upper right, clockwise around the ring to the tail.
  const line: Point[] = Array.from({ length: 40 }, (_, i) => {
    const t = i / 39;
    const angle = ((52 + t * 305) / 360) * turn;
    // Distance and depth swing together, as a sine and a cosine over 3.5 turns, so the body winds
    // like a coil: 0.025 in and out, 0.05 forward and back.
    const away = 0.79 + 0.025 * Math.sin(t * turn * 3.5) + 0.03 * ease(0.2, 0, t);
    return [Math.sin(angle) * away, Math.cos(angle) * away, 0.1 + 0.05 * Math.cos(t * turn * 3.5)];
  });
  // Half the thickness along the path: 0.1 × 0.86 = 0.086 at the neck, and 0.026 × 0.55 = 0.0143
  // at the end of the tail.
  const half = (t: number) =>
    mix(0.1, 0.026, ease(0.25, 1, t)) * (0.86 + 0.14 * ease(0, 0.12, t)) * (1 - 0.45 * ease(0.9, 1, t));
  const body = way(line);
  addBody(stage, body, half, ({ x, y }) => new Vector3(x, y, 0).normalize(), jade);
  addTuft(stage, body, 0.21, jade);
  addHead(stage, place(0.66, 0.66, 0.24, { turn: [0, 0, -14], size: 0.45 }), jade, true);
  stage.add(pearl, ball(0.092, 40), around(-15, 0.84, 0.18));
  setStone(stage, roundCut, ruby, place(0, -0.7, 0.16, { size: 0.06 }), { rim: 0.2, beads: true });
  return framed(stage);
}
