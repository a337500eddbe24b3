/*
 * Renders a golden dragon and its burning pearl as separate pictures and layers them over a bubble
 * in a looping animation. The body and pearl functions fill a stage, build it and return it with
 * the shared finish, while the head comes ready-made from breathingHead as a run of poses. The
 * show callback then refers to the pictures by their keys and gives each layer a function of time.
 * The body is added before the head, so that the neck disappears behind it.
 */
import { Color, Vector3 } from 'three';
import type { Gift, Subject } from '../studio/gift.ts';
import { emberLight } from '../studio/lamps.ts';
import { glint, glow } from '../studio/lights.ts';
import { blend, dye, lock } from '../studio/locks.ts';
import type { Look } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { way } from '../studio/places.ts';
import { ball, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { addBody, addTuft, type Hide } from '../subjects/dragon.ts';
import { lacquer } from '../subjects/dragon_head.ts';
import { breathingHead, bubble, bubbleShow, flash, phase, sway } from './approved.ts';

const poses = 48;
const finish = { exposure: 1.15, glow: 0.6, threshold: 1.5, rim: ['#2a0208', 0.007] as const };
/**
 * Pixels per scene unit: dividing the bubble's height by it gives the view at which the body keeps
 * this scale.
 */
const unit = 100;

const golden: Hide = {
  back: new Color('#f08a14'),
  flank: new Color('#ffb83a'),
  belly: new Color('#ffe6a0'),
  mane: [new Color('#c00818'), new Color('#ff6a28')],
  flames: { apart: 0.12, tall: 1.15 },
};
const burning: Look = { color: '#ffffff', metalness: 0, roughness: 0.15, emissive: '#ffffff', emissiveIntensity: 0.7 };

/** The head faces along the bubble, and mane and antlers reach beyond its end. */
const head = (): Subject =>
  breathingHead({ view: 3.02, at: [-0.88, 0.17, -0.22], turn: 54, finish, pose: { antlers: [0.9, 0.66, 1] } });

/** The body comes from behind the head and winds around the pearl. */
function body(): Subject {
  const stage = new Stage({ ...bubble, view: bubble.height / unit, distance: 18, cells: 130, light: emberLight });
  // The first points have a negative z and the rest lie at 0, so the body starts behind the head
  // and comes forward as it runs left.
  const line = way([
    [0.5, -0.2, -0.3],
    [0.2, -0.4, -0.1],
    [-0.42, -0.5, 0],
    [-1, -0.46, 0],
    [-1.31, -0.1, 0],
    [-1.22, 0.34, 0],
    [-0.86, 0.54, 0],
  ]);
  // The back points away from (-0.8, -0.02), the middle of the coil. At (-1.31, -0.1) this gives
  // (-0.51, -0.08) before normalizing, which is to the left and thus outwards.
  addBody(
    stage,
    line,
    (t) => mix(0.19, 0.05, ease(0.25, 1, t)),
    ({ x, y }) => new Vector3(x + 0.8, y + 0.02, 0).normalize(),
    golden,
  );
  addTuft(stage, line, 0.42, golden);
  stage.build();
  return { stage, finish };
}

/** The pearl, in flames. */
function pearl(): Subject {
  const stage = new Stage({ width: 80, height: 80, view: 2, cells: 60, light: emberLight });
  const fire = dye('#e0142e', '#ff8a2a', '#ffd060', '#ffba45');
  for (let i = 0; i < 7; i++) {
    const angle = (i / 7) * turn;
    const out = new Vector3(Math.cos(angle), Math.sin(angle), -0.2);
    // A quarter turn from out within the picture plane, so the flames all curl the same way round:
    // for i = 0, out is (1, 0, -0.2) and aside is (0, 1, 0).
    const aside = new Vector3(-out.y, out.x, 0);
    // The clone is needed because multiplyScalar changes its vector, and out still serves as the
    // direction.
    stage.add(lacquer, lock(out.clone().multiplyScalar(0.3), out, aside, 0.6, 0.2, fire, { curl: 0.9 }));
  }
  const [ember, cream] = [new Color('#ff7a10'), new Color('#fff0c0')];
  stage.add(
    burning,
    tinted(ball(0.48, 32), ({ x, y }) => blend(ember, cream, 0.55 + y - 0.6 * x)),
  );
  stage.build();
  return { stage, finish };
}

export default {
  pictures: {
    body: { subject: body },
    head: { subject: head, frames: poses, samples: 1 },
    pearl: { subject: pearl },
    glow: glow('#ff6a1c', 120),
    glint: glint('#fff6d8', 64),
  },
  still: 'head0',
  format: 'webp',
  show: (pictures) => {
    const show = bubbleShow(pictures);
    const middle = { x: bubble.width / 2, y: bubble.height / 2 };
    // Shared by the glow and the pearl, so that they drift as one.
    const float = (t: number) => ({ x: 73 + 1.5 * sway(t, 1, 0.3), y: 86 + 4 * sway(t, 2, 0.2) });
    show.add('body', (t) => ({ x: middle.x + 0.8 * sway(t, 2, 0.4), y: middle.y - 3, turn: 0.7 * sway(t, 2, 0.15) }));
    show.add('glow', (t) => ({ ...float(t), size: 0.78 + 0.1 * sway(t, 4), alpha: 0.6 + 0.2 * sway(t, 4) }));
    show.add('pearl', (t) => ({ ...float(t), size: 0.78, turn: -360 * phase(t) }));
    const breath = (t: number) => ({ x: middle.x - 1 + sway(t, 2, 0.25), y: middle.y - 2 + 1.5 * sway(t, 2) });
    // The poses run twice per loop: a phase of 0.25 gives frame 24, and 0.5 gives 48, which the
    // remainder turns back into 0.
    show.film('head', poses, (t) => Math.round(phase(t) * 2 * poses) % poses, breath);
    show.add('glint', flash(0.16, { x: 262, y: 24 }, 1));
    show.add('glint', flash(0.5, { x: 122, y: 70 }, 0.8));
    show.add('glint', flash(0.8, { x: 30, y: 60 }, 0.7));
    return show;
  },
} satisfies Gift;
