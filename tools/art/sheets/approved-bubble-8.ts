/*
 * Renders a pink dragon head, a rose and a loose petal, and animates them over a bubble. The rose
 * and the petal use the same addPetal shape on their own stages, so the petals in flight match the
 * flower. The show callback plays the head's poses, lets the rose swell and rock gently, and sends
 * four copies of the petal picture upwards in turn.
 */
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { glint, glow } from '../studio/lights.ts';
import { dye } from '../studio/locks.ts';
import { turn } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { Stage } from '../studio/stage.ts';
import { addPetal } from '../subjects/blossom.ts';
import type { Coat } from '../subjects/dragon_head.ts';
import { breathingHead, bubble, bubbleShow, flash, phase, sway } from './approved.ts';

const poses = 48;
const finish = { exposure: 1.15, glow: 0.6, threshold: 1.5, rim: ['#2a0418', 0.007] as const };

const rose: Coat = {
  skin: '#ffa0dc',
  pale: '#ffe0ee',
  scale: '#ff80cc',
  lining: '#98045c',
  mane: dye('#b0045c', '#ff4cac', '#ffb0dc', '#fff0d8'),
  shade: dye('#780450', '#e01890', '#ff70c4', '#ffb0d8'),
  iris: ['#fff0a0', '#ff9a30'],
  antlers: ['#e08a3c', '#fff0dc'],
};

const head = (): Subject =>
  breathingHead({
    view: 3.05,
    at: [-0.8, 0.18, -0.28],
    turn: 54,
    finish,
    pose: { coat: rose, antlers: [0.9, 0.68, 0.95] },
  });

/** The rose: layers of petals, which are steeper towards the middle. */
function bloom(): Subject {
  const stage = new Stage({ width: 120, height: 120, view: 2.3, cells: 90, light: dayLight });
  // Each entry holds a petal count, a size and a tilt in degrees, from the outermost layer
  // inwards.
  for (const [whorl, [count, size, tilt]] of (
    [
      [6, 1.02, 14],
      [6, 0.88, 30],
      [5, 0.7, 46],
      [4, 0.5, 60],
      [3, 0.34, 72],
    ] as const
  ).entries()) {
    for (let i = 0; i < count; i++) {
      // Odd layers are shifted by half a petal and every layer by 11 degrees more, so that petals
      // cover the gaps below them. The first petal of layer 1 stands at 0.5 / 6 * 360 + 11 = 41
      // degrees.
      const angle = ((i + (whorl % 2) / 2) / count) * 360 + whorl * 11;
      // Inner layers also sit higher, by 0.09 each, and petals are a quarter wider than long.
      addPetal(stage, place(0, 0, whorl * 0.09, { turn: [tilt, 0, angle], size: [size * 1.25, size, size] }));
    }
  }
  stage.build();
  return { stage, finish: { ...finish, rim: ['#2a0418', 0.016] } };
}

function petal(): Subject {
  // The view is centred half a unit above the origin at which the petal is placed.
  const stage = new Stage({ width: 28, height: 28, view: 1.3, at: [0, 0.5, 0], cells: 40, light: dayLight });
  addPetal(stage, place(0, 0, 0, { turn: [10, 30, 0] }));
  stage.build();
  return { stage, finish: { ...finish, rim: ['#2a0418', 0.04] } };
}

export default {
  pictures: {
    head: { subject: head, frames: poses, samples: 1 },
    bloom: { subject: bloom },
    petal: { subject: petal },
    glow: glow('#ff5cb0', 120),
    glint: glint('#fff0f8', 64),
  },
  still: 'head0',
  format: 'webp',
  show: (pictures) => {
    const show = bubbleShow(pictures);
    const middle = { x: bubble.width / 2, y: bubble.height / 2 };
    const breath = (t: number) => ({ x: middle.x + 18 + sway(t, 2, 0.25), y: middle.y - 3 + 1.5 * sway(t, 2) });
    // Added before the head and the rose, so the light stays behind both.
    show.add('glow', (t) => ({ x: 76, y: 112, size: 1.1, alpha: 0.4 + 0.15 * sway(t, 2) }));
    show.film('head', poses, (t) => Math.round(phase(t) * 2 * poses) % poses, breath);
    show.add('bloom', (t) => ({ x: 72, y: 121, size: 0.84 + 0.025 * sway(t, 2, 0.6), turn: 5 * sway(t, 1) }));
    // Petals that fly from the rose over the bubble.
    for (let i = 0; i < 4; i++) {
      show.add('petal', (t) => {
        // The petals are a quarter of the loop apart: at phase 0.6, petal 2 has age 1.1 % 1 = 0.1.
        const age = (phase(t) + i / 4) % 1;
        // Zero at both ends of the flight, which hides the jump from the end back to the rose. The
        // petal is fully opaque from an age of about 0.14 to 0.86.
        const alpha = Math.min(1, 2.4 * Math.sin(age * Math.PI));
        // The offset i * 2 gives each petal its own swing, and the last term spreads them to the
        // right by up to 36 pixels.
        const x = 78 + 34 * Math.sin(age * turn + i * 2) + 12 * i * age;
        // Climbs 84 pixels in all, from 96 to 12, with two small waves on the way.
        return { x, y: 96 - 84 * age + 6 * Math.sin(age * 2 * turn), size: 0.8, turn: 360 * age + 90 * i, alpha };
      });
    }
    show.add('glint', flash(0.15, { x: 280, y: 24 }, 1));
    show.add('glint', flash(0.55, { x: 64, y: 108 }, 0.9));
    return show;
  },
} satisfies Gift;
