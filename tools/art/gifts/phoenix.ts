/*
 * Renders a fiery bird both as one still picture and as separate wing, body and tail pictures that
 * the show moves as jointed parts. Everything in the show is a function of the time t in seconds.
 * `rise`, `growth` and `beat` feed `role`, the pose of the bird's origin, and the parts are hung
 * on that pose with `carried` and `hinged`, so a change to `role` moves the whole bird. Glow and
 * fire follow `rise` directly. Times come from `timing.phoenix`, mixed with literal seconds that
 * do not move with it.
 */
import { burst, carried, glints, halos, hinged, smoke, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, flame, glint, glow, halo } from '../studio/lights.ts';
import { bell, curve, ease, mix } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { Stage } from '../studio/stage.ts';
import { addBody, addTail, addWing } from '../subjects/phoenix.ts';
import { timing } from '../timing.ts';

/** Pixels per unit. All parts of the bird use the same scale, so that they fit together. */
const unit = 120;
const shoulder = { x: 0.3, y: 0.25 };

/** A part of the bird: its size in units and its centre. */
function part(width: number, height: number, x: number, y: number, add: (stage: Stage) => void): () => Subject {
  // Width and height become pixels while `view` takes the height in units, so each part comes out
  // at 120 pixels per unit: the wing, 3.6 by 4.9 units, fills 432 by 588 pixels. The show relies
  // on this when it turns offsets in units into pixels.
  return () => {
    const stage = new Stage({
      width: width * unit,
      height: height * unit,
      view: height,
      at: [x, y, 0],
      distance: 22,
      cells: 190,
    });
    add(stage);
    return { stage: stage.build(), finish: { exposure: 1.14, glow: 1.2 } };
  };
}

/**
 * One wing serves both sides: the second is the same shape with its x scale negated. The depths
 * put the tail (-0.2) behind the wings (-0.1) and both behind the body, and the show adds its
 * parts in that same order.
 */
function whole(): Subject {
  const stage = new Stage({ width: 420, height: 420, view: 7, distance: 22, cells: 200 });
  addWing(stage, place(shoulder.x, shoulder.y, -0.1));
  addWing(stage, place(-shoulder.x, shoulder.y, -0.1, { size: [-1, 1, 1] }));
  addTail(stage, place(0, -0.7, -0.2, { size: 0.62 }));
  addBody(stage);
  return { stage: stage.build().fit(0.01), finish: { exposure: 1.14, glow: 1.2 } };
}

export default {
  pictures: {
    still: { subject: whole },
    wing: { subject: part(3.6, 4.9, 1.4, 1.05, (stage) => addWing(stage)) },
    body: { subject: part(2.2, 4.2, 0, 0.55, addBody) },
    tail: { subject: part(4.6, 5, 0, -2.2, (stage) => addTail(stage)) },
    fire: flame('#ff3a10', [96, 160]),
    blaze: flame('#ff1430', [96, 160]),
    ember: glow('#ffa030', 28, 1),
    glow: glow('#ff6a1a', 96, 0.3),
    beams: beams('#ffb04a', 20, 400),
    halo: halo('#ff9a3a'),
    glint: glint(),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.phoenix;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const x = 360;
    // Pairs of time and height in pixels from the top. The bird dips from 570 to 640 just before
    // it leaves and ends far above the canvas. The literal 3.4 has to stay between `moments.cries`
    // and `moments.leaves - 0.25` to keep the list in time order.
    const rise = curve(
      [0, 1120],
      [moments.ignites, 1120],
      [moments.cries, 600],
      [3.4, 570],
      [moments.leaves - 0.25, 640],
      [moments.leaves + 0.1, 560],
      [seconds - 0.3, -1300],
      [seconds, -1500],
    );
    const growth = curve(
      [moments.ignites, 0.2],
      [moments.cries, 0.76],
      [3.2, 0.88],
      [moments.leaves, 0.9],
      [seconds, 1.35],
    );
    // The wings beat slowly while the bird hovers, and once strongly when it leaves.
    const beat = (t: number) => 0.5 - 0.5 * Math.cos((t - moments.cries) * 5.2);
    const spread = (t: number) => spring(t - moments.cries + 0.12, 0.9, 1.1);
    // Degrees by which each wing is turned about its shoulder: 74 while closed, and 8 plus up to
    // 20 for the slow beat once `spread` reaches 1. The beat is eased in after the cry, so that it
    // does not disturb the opening. The bell adds the strong stroke of 46 at departure, and the
    // last term leaves the wings 50 degrees further folded for the flight.
    const fold = (t: number) =>
      mix(74, 8 + 20 * beat(t) * ease(moments.cries + 0.3, moments.cries + 0.9, t), spread(t)) +
      46 * bell(moments.leaves + 0.12, 0.2, t) +
      50 * ease(moments.leaves + 0.3, moments.leaves + 0.6, t);
    const role = (t: number): Pose => ({
      x: x + 10 * Math.sin(t * 1.7),
      y: rise(t) - 14 * beat(t),
      size: growth(t),
      turn: 1.5 * Math.sin(t * 1.9),
      alpha: ease(moments.ignites + 0.05, moments.ignites + 0.3, t),
    });
    const here = (t: number) => t >= moments.ignites;
    const climax = (t: number) => t - moments.cries;
    const heart = { x, y: 640 };

    // Before ignition this is a small pulsing light at y 1120, and `burning` blends it into the
    // large glow that follows the bird. The limit of -300 holds the glow near the upper edge while
    // the bird flies on to -1500.
    show.add('glow', (t) => {
      const pulse = 1 + 0.2 * Math.sin(t * 13);
      const burning = ease(moments.ignites - 0.2, moments.ignites + 0.4, t);
      return {
        x,
        y: mix(1120, Math.max(-300, rise(t)), burning),
        size: mix(1.6 * pulse, 9, burning),
        alpha: ease(moments.glows, 0.9, t) * mix(0.9, 0.6, burning) * untilEnd(t, 5.6, 0.7),
      };
    });
    // With the larger limit first, `ease` falls instead of rising: these beams are full until 1.2
    // seconds after the cry and gone at 2.6.
    show.add('beams', (t) => ({
      ...heart,
      size: 3.3 * ease(-0.1, 0.5, climax(t)),
      turn: 12 * t,
      alpha: 0.95 * ease(2.6, 1.2, climax(t)),
    }));
    show.add('beams', (t) => ({
      ...heart,
      size: 2.6 * ease(-0.1, 0.5, climax(t)),
      turn: 50 - 17 * t,
      alpha: 0.7 * ease(2.2, 1, climax(t)),
    }));
    halos(show, moments.cries, heart, 5);
    // Embers gather before the fire starts.
    burst(show, {
      pictures: ['ember'],
      count: 18,
      at: moments.glows,
      over: 0.9,
      x,
      y: 1120,
      area: [260, 130],
      speed: [10, 50],
      angle: [-100, -80],
      gravity: -60,
      life: [0.6, 1],
      size: [0.4, 1],
      seed: 3,
    });
    // A column of fire that lifts the bird.
    smoke(show, {
      pictures: ['fire', 'blaze'],
      tilt: 16,
      burns: true,
      count: 52,
      at: moments.ignites - 0.15,
      over: 1,
      // At ignition `rise(t) + 210` is 1330, below the canvas, so the fire starts at 1180 and
      // follows the bird only once `rise` is under 970.
      from: (t) => ({ x, y: Math.min(1180, rise(t) + 210) }),
      area: [100, 60],
      drift: { x: [-150, 150], y: [-420, -120] },
      life: [0.45, 0.8],
      size: [2.6, 4.8],
      alpha: 0.9,
    });

    burst(show, {
      pictures: ['ember', 'ember', 'ember', 'glint'],
      count: 60,
      at: moments.cries,
      over: 0.12,
      ...heart,
      speed: [400, 1700],
      drag: 2.1,
      gravity: 240,
      life: [1.2, 2.4],
      size: [0.5, 1.5],
      seed: 9,
    });

    const wing = (side: 1 | -1) => (t: number) => {
      if (!here(t)) return undefined;
      const body = role(t);
      // Units count upwards and pixels downwards, hence the minus before the shoulder's y.
      const at = carried(body, side * shoulder.x * unit, -shoulder.y * unit);
      const size = growth(t);
      const closed = ease(30, 80, fold(t));
      // A negative width mirrors the picture for the left wing, and `side` mirrors its turn as
      // well. A closing wing is also narrowed, down to 0.72 of its width at 80 degrees.
      const pose = {
        ...body,
        ...at,
        size: [side * size * mix(1, 0.72, closed), size] as [number, number],
        turn: (body.turn ?? 0) + side * fold(t),
      };
      // The position of the shoulder, relative to the middle of the picture.
      return hinged(pose, { x: -1.4 * unit, y: 1.05 * unit });
    };
    show.add('tail', (t) => {
      if (!here(t)) return undefined;
      const body = role(t);
      const trailing = ease(moments.leaves, moments.leaves + 0.4, t);
      const size = growth(t);
      // The tail picture is centred 2.2 units below the point where the tail is attached, so the
      // hinge lies that far above the middle of the picture.
      return hinged(
        {
          ...body,
          ...carried(body, 0, 1 * unit),
          turn: 5 * Math.sin(t * 2.6 - 0.8),
          size: [size * mix(1, 0.6, trailing), size * mix(1, 1.2, trailing)],
        },
        { x: 0, y: -2.2 * unit },
      );
    });
    show.add('wing', wing(1));
    show.add('wing', wing(-1));
    // `role` places the bird's origin, and the body picture is centred 0.55 units above it. The
    // glints further down use the same shifted pose, so that they stay on the body.
    show.add('body', (t) => (here(t) ? { ...role(t), ...carried(role(t), 0, -0.55 * unit) } : undefined));

    burst(show, {
      pictures: ['ember'],
      count: 46,
      at: 2.8,
      over: 2.2,
      x,
      y: 700,
      area: [330, 260],
      speed: [20, 90],
      angle: [60, 120],
      gravity: 120,
      life: [0.9, 1.6],
      size: [0.3, 1],
      seed: 12,
    });
    smoke(show, {
      pictures: ['fire', 'blaze'],
      tilt: 16,
      burns: true,
      count: 40,
      at: moments.leaves + 0.1,
      over: 0.75,
      from: (t) => ({ x, y: rise(t) + 420 }),
      area: [70, 40],
      drift: { x: [-90, 90], y: [60, 260] },
      life: [0.45, 0.9],
      size: [2, 4.2],
      alpha: 0.9,
      seed: 31,
    });
    glints(show, (t) => ({ ...role(t), ...carried(role(t), 0, -0.55 * unit) }), [
      { x: 4, y: 66, size: 1.6, at: moments.cries + 0.05 },
      { x: -34, y: -112, size: 1, at: moments.cries + 0.35 },
      { x: 60, y: -210, size: 1.1, at: 3.1 },
      { x: 4, y: 66, size: 1.3, at: 3.9 },
    ]);
    return show;
  },
} satisfies Gift;
