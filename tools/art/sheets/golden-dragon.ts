/*
 * Renders a golden dragon as two pictures, body and head, and plays them as a loop of three
 * seconds. Both come from stages with the same framing, so they fit together when centred on the
 * same point. `show` stacks the body, a pulsing glow, the nodding head, the eye, embers and
 * glints, later ones on top. Movements complete whole cycles per loop, so its end joins its start.
 */
import { Color, Vector3 } from 'three';
import { hinged } from '../show/acts.ts';
import { Show } from '../show/show.ts';
import { roundCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { glint, glow } from '../studio/lights.ts';
import { ease, mix, seeded, turn } from '../studio/numbers.ts';
import { place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { Stage } from '../studio/stage.ts';
import { ruby } from '../studio/stones.ts';
import { addBody, addHead, type Hide } from '../subjects/dragon.ts';

/** The size of one cell. */
const [width, height] = [187, 320];
/**
 * Pixels per unit of the scene: the view is 320 / 100 = 3.2 units high.
 */
const unit = 100;

const golden: Hide = {
  back: new Color('#e08a10'),
  flank: new Color('#ffbe3c'),
  belly: new Color('#fff0b4'),
  mane: [new Color('#c4100c'), new Color('#ff8a1c')],
};

const stage = () => new Stage({ width, height, view: height / unit, distance: 18, cells: 200 });

/** An S-shaped line from the tail up to the neck. */
function body(): Subject {
  const there = stage();
  const line = way([
    [0.3, 0.5, -0.16],
    [0.58, 0.1, -0.1],
    [0.28, -0.32, 0],
    [-0.28, -0.52, 0.04],
    [-0.56, -0.88, 0.02],
    [-0.2, -1.2, 0],
    [0.34, -1.14, 0],
    [0.6, -1.34, 0.02],
    [0.28, -1.48, 0.04],
  ]);
  // The points run from the neck down to the tail, so the thickness shrinks from 0.26 to 0.035. `x
  // || 1` prevents a zero vector where x and y are both 0.
  addBody(
    there,
    line,
    (t) => mix(0.26, 0.035, ease(0.1, 1, t)),
    ({ x, y }) => new Vector3(x || 1, y * 0.2, 0).normalize(),
    golden,
  );
  setStone(there, roundCut, ruby, place(-0.5, -0.08, 0.1, { size: 0.18 }), { rim: 0.14, beads: true });
  there.build();
  return { stage: there, finish: { exposure: 1.12, glow: 1.1 } };
}

function head(): Subject {
  const there = stage();
  addHead(there, place(0.2, 0.68, 0, { turn: [0, 0, 2], size: 1.1 }), golden);
  there.build();
  return { stage: there, finish: { exposure: 1.14, glow: 1.1 } };
}

export default {
  pictures: {
    body: { subject: body },
    head: { subject: head },
    glow: glow('#ff5a1c', 96),
    eye: glow('#fff09a', 40, 1),
    ember: glow('#ffb83c', 18, 1),
    glint: glint('#fff6d8', 64),
  },
  still: 'head',
  format: 'webp',
  show: (pictures) => {
    const show = new Show(pictures, { width, height, seconds: 3, rate: 15 });
    const middle = { x: width / 2, y: height / 2 };
    const wave = (t: number, rounds = 1, phase = 0) => Math.sin((t / 3) * turn * rounds + phase);
    // Five poses per second are enough at this size, and more would make the file larger.
    const posed = (t: number) => Math.floor(t * 5 + 0.01) / 5;
    // The hinge is near the upper end of the body, (0.3, 0.5) in units or about 30 pixels right
    // and 50 up, so the neck stays joined while the head tilts.
    const nod = (t: number) =>
      hinged(
        { x: middle.x + 34, y: middle.y - 52 + 2.5 * wave(posed(t)), turn: 4 * wave(posed(t)) },
        { x: 34, y: -52 },
      );
    show.add('body', () => middle);
    // Lies over the ruby: (-0.5, -0.08) units from the middle (93.5, 160) is about (43, 168) in
    // pixels.
    show.add('glow', (t) => ({ x: 43, y: 168, size: 0.75 + 0.15 * wave(t, 2), alpha: 0.35 + 0.3 * wave(t, 2) }));
    show.add('head', nod);
    show.add('eye', (t) => ({ x: 79, y: 82 + 2.5 * wave(t), size: 0.6, alpha: 0.35 + 0.35 * wave(t, 1, 1) }));
    const dice = seeded(5);
    for (let i = 0; i < 6; i++) {
      const [x, phase, size] = [20 + dice() * 150, i / 6, 0.5 + dice() * 0.5];
      show.add('ember', (t) => {
        // When the age wraps from 1 to 0, the alpha is 0 too, which hides the jump from y = 70
        // back to 300.
        const age = (t / 3 + phase) % 1;
        return { x: x + 6 * Math.sin(age * turn + i), y: 300 - 230 * age, size, alpha: Math.sin(age * Math.PI) };
      });
    }
    for (const [i, [x, y, size]] of [
      [36, 160, 1.1],
      [130, 176, 0.8],
      [62, 250, 0.7],
    ].entries()) {
      show.add('glint', (t) => {
        const part = ((t / 3 + i / 3) % 1) / 0.24;
        if (part > 1) return undefined;
        const power = Math.sin(part * Math.PI);
        return { x: x!, y: y!, size: size! * power, turn: 30 * part, alpha: power };
      });
    }
    return show;
  },
} satisfies Gift;
