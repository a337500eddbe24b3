/*
 * Renders a golden wing that beats, with a jewel at its root, and layers both over a bubble in a
 * loop. The wing has one stage, which is emptied and refilled for each pose: three rows of
 * feathers fan out from the shoulder towards a common outline, and an arm with pearls covers their
 * roots. The jewel is a still picture on a stage of its own. The show callback plays the wing
 * poses and keeps the jewel, its glow and one glint together through a shared position.
 */
import { Vector3 } from 'three';
import { grandCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { palaceLight } from '../studio/lamps.ts';
import { leaf } from '../studio/leaves.ts';
import { glint, glow } from '../studio/lights.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { mix, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, ring } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { addPlumeAlong } from '../subjects/plumage.ts';
import { bubble, bubbleShow, flash, phase, sway } from './approved.ts';

const unit = 100;
/**
 * Used both for the number of rendered wing frames and for the frame index in the show, which must
 * agree.
 */
const poses = 24;
const finish = { exposure: 1.2, glow: 0.6, threshold: 1.5, rim: ['#241002', 0.007] as const };

/** Lacquered gold, so that the rows stay distinguishable at small sizes. */
const plume: Look = {
  color: '#ffffff',
  metalness: 0.72,
  roughness: 0.24,
  clearcoat: 0.6,
  clearcoatRoughness: 0.1,
  emissive: '#ffffff',
  emissiveIntensity: 0.2,
};
const amber: Stone = { color: '#ff9a1c', depth: '#c83800', fire: 0.04 };
const dark = enamel('#3a1402');

/** The tips of the longest feathers, from top to bottom. */
const outline = way([
  [0.62, 0.8, 0],
  [1.16, 0.66, 0],
  [1.5, 0.3, 0],
  [1.5, -0.14, 0],
  [1.2, -0.5, 0],
  [0.66, -0.74, 0],
]);
/** From the longest feathers at the back to the short ones on the arm, with their colours from base to tip. */
const rows = [
  { count: 8, part: 1, width: 0.155, z: -0.3, dye: ['#6c2400', '#ffa828', '#ffdc80'] },
  { count: 7, part: 0.68, width: 0.14, z: -0.14, dye: ['#8c3c00', '#ffdc84', '#fff4c8'] },
  { count: 5, part: 0.42, width: 0.125, z: 0.02, dye: ['#b06820', '#ffffff', '#ffffff'] },
] as const;
/**
 * The pivot of the feathers and the origin from which the arm is laid out.
 */
const shoulder = new Vector3(-0.85, -0.14, 0);

/** The wing beats: it opens from the front edge, and the long feathers follow with a delay. */
function wing(): Subject {
  const stage = new Stage({
    ...bubble,
    view: (1.06 * bubble.height) / unit,
    distance: 18,
    cells: 110,
    light: palaceLight,
  });
  // Makes the whole wing for one moment of the beat. Time enters through sines of t times a full
  // turn, so t = 1 gives the same wing as t = 0 and the poses join up.
  const shaped = (t: number) => {
    stage.clear();
    for (const [row, { count, part, width, z, dye }] of rows.entries()) {
      for (let i = 0; i < count; i++) {
        // Runs from 0 at the top feather to 1 at the lowest. A row needs at least two feathers,
        // since a count of 1 would divide zero by zero.
        const at = i / (count - 1);
        // The back row lags by 0.1 of a beat and the front row by nothing, and the lowest feather
        // of a row lags by 0.1 more. The last long feather is therefore 0.2 of a beat behind the
        // arm.
        const beat = Math.sin((t - 0.05 * (2 - row) - 0.1 * at) * turn);
        const long = outline.getPointAt(at).sub(shoulder);
        // An eighth of a turn is 45 degrees, so at full beat the lowest feather swings up by 0.13
        // * 45 = 5.85 degrees while the top one moves 0.9 degrees the other way. The fan thus
        // closes and opens.
        long.applyAxisAngle(new Vector3(0, 0, 1), (beat * mix(-0.02, 0.13, at) * turn) / 8);
        // Perpendicular to the feather; its length sets the bow, between 0.05 and 0.15 of the
        // feather's reach.
        const up = new Vector3(-long.y, long.x, 0).multiplyScalar(0.1 + 0.05 * beat);
        // Shorter rows start nearer to the shoulder: 0.32 of the way for the back row, about 0.25
        // for the front row.
        const from = 0.2 + 0.12 * part;
        const spine = [0, 0.25, 0.5, 0.75, 1].map((k): Point => {
          // The factor 4k(1 - k) is 0 at both ends and 1 in the middle, so the bow leaves base and
          // tip on the straight line.
          const { x, y } = shoulder
            .clone()
            .addScaledVector(long, mix(from, part, k))
            .addScaledVector(up, 4 * k * (1 - k) * part);
          // Each feather lies 0.014 in front of the one before. Eight of them raise the back row
          // from -0.3 to -0.202, which stays behind the next row at -0.14.
          return [x, y, z + i * 0.014 + 0.06 * Math.sin(Math.PI * k)];
        });
        addPlumeAlong(stage, spine, { width, look: plume, shaft: gold, dye });
      }
    }
    // The arm has no delay, so it leads the beat. Its first point stays fixed and the second gets
    // half the lift.
    const lift = Math.sin(t * turn) * 0.04;
    const arm = way([
      [shoulder.x - 0.02, shoulder.y - 0.1, 0.2],
      [shoulder.x + 0.2, shoulder.y + 0.4 + 0.5 * lift, 0.24],
      [shoulder.x + 0.66, shoulder.y + 0.76 + lift, 0.16],
      [shoulder.x + 1.24, shoulder.y + 0.9 + lift, 0.02],
    ]);
    const size = (k: number): [number, number] => [0.13 * (1 - 0.72 * k), 0.12 * (1 - 0.72 * k)];
    stage.add(warmGold, limb(arm, { along: 40, around: 16, size }));
    for (const [i, k] of [0.42, 0.66, 0.86].entries()) {
      // Taken from this pose's arm, so the pearls ride on it.
      const { x, y, z } = arm.getPointAt(k);
      stage.add(pearl, ball(0.075 - i * 0.012, 20), place(x, y, z + 0.08));
    }
    return stage;
  };
  // The first pose is built here, so the stage has content before anyone asks for a pose.
  shaped(0).build();
  return {
    stage,
    finish,
    // Every pose reuses the same stage, so one has to be drawn before the next is requested.
    pose: (t) => {
      shaped(t).build({ mirrors: false });
      return undefined;
    },
  };
}

function gem(): Subject {
  const stage = new Stage({ width: 130, height: 130, view: 1.3, distance: 18, cells: 100, light: palaceLight });
  // The half-sine starts at 0.2 of its arch and ends at 0.98, which gives a broad base of about
  // 0.09, a bulge of 0.152 and a nearly pointed tip of 0.011.
  const tongue = (lean: number, long: number) =>
    leaf(scroll(0, 0, lean, long, 0, {}), (t) => 0.15 * Math.sin(Math.PI * (0.2 + 0.78 * t)) + 0.002, {
      thick: 0.3,
      ridge: 0.5,
    });
  // Long leaves point along the axes and shorter ones along the diagonals, all set back behind the
  // stone.
  for (let i = 0; i < 8; i++) stage.add(gold, tongue(i * 45, i % 2 ? 0.56 : 0.63), place(0, 0, -0.06));
  setStone(stage, grandCut, amber, place(0, 0, 0.1, { size: 0.3 }), { rim: 0.1, claws: 0 });
  stage.add(dark, ring(0.385, 0.05, 60), place(0, 0, 0.06));
  stage.add(gold, ring(0.45, 0.05, 60), place(0, 0, 0.04));
  stage.build();
  // The spread comes first, so that the exposure and rim after it replace the shared values.
  return { stage, finish: { ...finish, exposure: 1.4, rim: ['#241002', 0.018] } };
}

export default {
  pictures: {
    wing: { subject: wing, frames: poses, samples: 1 },
    gem: { subject: gem },
    glow: glow('#ffb02c', 120, 0.4),
    glint: glint('#fff6d8', 72),
  },
  still: 'wing0',
  format: 'webp',
  show: (pictures) => {
    const show = bubbleShow(pictures);
    const middle = { x: bubble.width / 2, y: bubble.height / 2 };
    const heart = (t: number) => ({ x: 88, y: 104 + 2 * sway(t, 2, 0.5) });
    const beat = (t: number) => ({ x: middle.x + 10, y: middle.y + 2 * sway(t, 2, 0.45) });
    // Two beats per loop. Rounding can reach 24 just before the half, and the remainder makes that
    // frame 0.
    show.film('wing', poses, (t) => Math.round(phase(t) * 2 * poses) % poses, beat);
    show.add('gem', heart);
    show.add('glow', (t) => ({ ...heart(t), size: 0.9, alpha: 0.2 + 0.2 * sway(t, 2) }));
    show.add('glint', (t) => {
      // Only the timing and brightness of this flash are used; the zero position is replaced below
      // by one that follows the jewel. Between flashes the result is empty and is passed on as it
      // is.
      const star = flash(0.1, { x: 0, y: 0 }, 1)(t);
      return star && { ...star, x: heart(t).x - 12, y: heart(t).y - 14 };
    });
    show.add('glint', flash(0.42, { x: 210, y: 28 }, 0.9));
    show.add('glint', flash(0.72, { x: 280, y: 74 }, 0.7));
    return show;
  },
} satisfies Gift;
