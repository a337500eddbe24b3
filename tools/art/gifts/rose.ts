/*
 * Models a rose petal by petal and renders it at rising degrees of openness, so that the show can
 * play it as a short film of a flower opening. `petalLine` gives a petal's profile, `rosePetal`
 * bends a surface along it, and `grow` assembles petals, dew, calyx, stem and bow. `grow` clears
 * and rebuilds the whole stage for each picture, so whatever is random in it has to repeat
 * exactly. The show plays the film and then switches to the still picture of the open flower,
 * using one pose for both.
 */
import { Color, Matrix4, Quaternion, Vector3 } from 'three';
import { burst, glints, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { jewelLight, type Lighting } from '../studio/lamps.ts';
import { leaf, ribbon } from '../studio/leaves.ts';
import { glint } from '../studio/lights.ts';
import { foliage, type Look, petal, silk } from '../studio/looks.ts';
import { bell, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, scroll } from '../studio/places.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { timing } from '../timing.ts';

const red = petal('#c4041e', '#ff5c70');
const dew: Look = { color: '#e02038', metalness: 0, roughness: 0.04, clearcoat: 1, clearcoatRoughness: 0.02 };
/** Without the warm light from below that gold needs, because it makes dark petals look rusty. */
const light: Lighting = {
  ...jewelLight,
  below: '#4a0810',
  lamps: jewelLight.lamps.filter(({ height }) => height > -20),
};
const petals = 30;
const whorl = 5;
const steps = 30;

/**
 * The profile of a petal from the middle to its lip, as [distance from the axis, height]. `open` is how far it leans
 * outwards, and `roll` how far its lip curls back.
 */
function petalLine(outer: number, open: number, roll: number): [number, number][] {
  const length = 0.5 + 0.64 * outer ** 0.8;
  let [away, height] = [0.05 + 0.16 * outer, 0];
  const line: [number, number][] = [[away, height]];
  // Walks up the petal in 30 short steps of equal length, each tilted by `lean` radians from the
  // vertical, so leaning bends the petal without stretching it. The middle of each step is used
  // for v.
  for (let i = 0; i < steps; i++) {
    const v = (i + 0.5) / steps;
    // Leans the base outwards and, for inner petals, the upper part back towards the axis, which
    // closes the bud. The high power in the roll leaves all but the lip alone: it is about 0.004
    // at half height and 0.43 at v = 0.9.
    const cup = 0.95 * (1 - v) ** 1.6 * (0.3 + 0.9 * outer) - 0.5 * (1 - outer) * v;
    const lean = cup + open * outer * 1.25 * v ** 1.5 + roll * v ** 8;
    // The lower limit stops the inner petals from passing through the axis.
    away = Math.max(0.02, away + (Math.sin(lean) * length) / steps);
    height += (Math.cos(lean) * length) / steps;
    line.push([away, height]);
  }
  return line;
}

/**
 * A petal. There are five per layer, and each layer is turned by half a step. The sides of the lip curl back more,
 * which makes a point.
 */
export function rosePetal(index: number, open: number, wave: number, count = petals) {
  // Runs from 0 for the innermost petal to 1 for the outermost, so `count` has to be at least 2.
  const outer = index / (count - 1);
  // Each petal is 144 degrees on from the last. Five of them make two full turns, so a layer ends
  // up evenly spaced at 72 degrees, and each layer adds another 36.
  const facing = 0.3 + index * turn * 0.4 + (Math.floor(index / whorl) * turn) / (2 * whorl);
  // Half the angle that a petal spans, in radians: inner petals wrap most of the way round the
  // axis, outer ones about a third.
  const wide = mix(2.3, 1.02, outer ** 0.6);
  const middle = petalLine(outer, open, 0.2 + 1.1 * outer);
  const side = petalLine(outer, open, 0.3 + 3.1 * outer);
  return surface(
    48,
    steps,
    (a, v) => {
      const u = a * 2 - 1;
      const along = v * (1 - 0.13 * u ** 4 - 0.07 * Math.abs(u) ** 1.3) * steps;
      // At the top of the middle, `along` is 30 and there is no point after it. Capping the step
      // at 29 gives a fraction of 1 instead, which lands on the last point.
      const step = Math.min(steps - 1, Math.floor(along));
      const atSide = Math.min(1, u * u * 1.2);
      const on = (axis: 0 | 1) => {
        const point = (line: [number, number][]) => mix(line[step]![axis], line[step + 1]![axis], along - step);
        return mix(point(middle), point(side), atSide);
      };
      const angle = facing + u * wide * Math.min(1, 0.25 + 1.5 * v) * (1 - 0.25 * v ** 5);
      // One edge of the petal lies further out than the other, so that neighbours overlap instead
      // of cutting through each other. The sine ripples the lip, more on outer petals.
      const away = on(0) * (1 + 0.05 * u) + 0.03 * v ** 4 * Math.sin(u * 5 + wave) * outer + 0.03 * u;
      return [Math.sin(angle) * away, on(1) + 0.03 * v ** 5 * Math.cos(u * 4 + wave), Math.cos(angle) * away];
    },
    {
      tint: (a, v) => {
        const veins = 1 - 0.1 * Math.abs(Math.sin(a * 44 + Math.sin(v * 5))) * (1 - v * 0.6);
        const depth = (0.3 + 0.7 * v ** 1.6) * veins;
        // Confined to the very edge. At the lip, green is 6 and blue 2.2 times the red factor,
        // which makes the rim paler.
        const lip = v ** 10;
        return new Color(depth, depth * (1 + 5 * lip), depth * (1 + 1.2 * lip));
      },
    },
  );
}

/** Builds the flower with the given openness. Drops are placed on petals that face the viewer in the first picture. */
function grow(stage: Stage, open: number, wet: Set<number>): void {
  stage.clear();
  // Starting from the same seed on each call gives each petal the same wave and each drop the same
  // place in every picture. All draws for a drop come before the `continue` that may skip it,
  // because a draw that depended on the view would shift all later ones.
  const dice = seeded(5);
  const head = place(0, 0.12, 0, { turn: [50, 0, -8], size: 0.92 });
  // An empty set marks the first call, which chooses the drops. Later calls reuse the choice, so
  // drops do not appear or vanish as the petals move.
  const isFirst = wet.size === 0;
  const [at, facing] = [new Vector3(), new Vector3()];
  for (let i = 0; i < petals; i++) {
    const shape = rosePetal(i, open, dice() * turn).applyMatrix4(head);
    stage.add(red, shape);
    if (i < 10) continue;
    for (let j = 0; j < 5; j++) {
      // Picks a vertex by number: row 18 to 27 and column 7 to 41, away from the edges. The 49 is
      // the 48 columns of `rosePetal` plus one and has to change with them.
      const corner = Math.floor(18 + dice() * 10) * 49 + Math.floor(7 + dice() * 35);
      const radius = 0.016 + 0.03 * dice() ** 2;
      at.fromBufferAttribute(shape.attributes.position!, corner);
      facing.fromBufferAttribute(shape.attributes.normal!, corner);
      // A petal is seen from both sides, so the drop goes on the side that faces the viewer.
      if (facing.z < 0) facing.negate();
      if (isFirst && facing.z > 0.55) wet.add(i * 5 + j);
      if (!wet.has(i * 5 + j)) continue;
      const turned = new Quaternion().setFromUnitVectors(new Vector3(0, 0, 1), facing);
      stage.add(dew, ball(radius, 16), new Matrix4().compose(at, turned, new Vector3(1, 1, 0.6)));
    }
  }
  // A cup behind the petals, which closes gaps between them.
  const cup = (u: number, v: number): Point => {
    const away = 0.08 + (0.1 + 0.64 * open) * Math.sin(v * 1.5);
    return [Math.sin(u * turn) * away, 0.02 + 0.4 * v * v, Math.cos(u * turn) * away];
  };
  // Widens with `open` like the petals do, and is tinted dark so that gaps look like shade.
  stage.add(red, surface(48, 16, cup, { tint: () => new Color(0.3, 0.3, 0.3) }), head);
  // The green calyx, with five tips between the petals.
  const calyx = (u: number, v: number): Point => {
    // The squared cosine peaks five times around the circle, where the height reaches 1.04 instead
    // of 0.62.
    const up = v * (0.62 + 0.42 * Math.abs(Math.cos(u * turn * 2.5)) ** 2);
    const away = 0.23 * Math.min(1, v * 5) + 0.43 * Math.sin(up * 1.3);
    return [Math.sin(u * turn) * away, -0.05 + 0.5 * up ** 1.5, Math.cos(u * turn) * away];
  };
  stage.add(foliage, surface(80, 14, calyx), head);
  addStem(stage);
  stage.build();
}

/**
 * Works in the coordinates of the stage, without the tilt of the flower's head. The stem starts at
 * height 0.1 and depth -0.3, so its upper end is hidden behind the head.
 */
function addStem(stage: Stage): void {
  const stem: Point[] = [
    [0, 0.1, -0.3],
    [0.06, -0.5, -0.2],
    [0, -0.95, -0.1],
    [-0.14, -1.3, 0],
  ];
  stage.add(
    foliage,
    rod(stem, (t) => 0.05 + 0.015 * t, { along: 40, around: 14 }),
  );
  for (const [x, y, heading, length, width] of [
    [0.05, -0.5, 8, 0.98, 0.25],
    [0.02, -0.62, 176, 0.95, 0.25],
    [-0.02, -0.95, 30, 0.62, 0.17],
    [0, -0.4, 215, 0.8, 0.2],
  ] as const) {
    const spine = scroll(x, y, heading, length, x > 0.03 ? -40 : 40, { z: -0.25, rise: 0.25 });
    const shape = { thick: 0.06, arch: 0.2, ridge: -0.18, barbs: 6, deep: 0.02, slant: 0.35, along: 70, around: 72 };
    stage.add(
      foliage,
      leaf(spine, (t) => 0.01 + width * Math.sin(Math.PI * t ** 0.85) ** 0.9, shape),
    );
  }
  const knot: Point = [0.03, -0.78, 0.06];
  // Mirrors the points for the left half of the bow and moves them to the knot. The ball at the
  // end repeats the knot's x and y and has to move with it.
  const tied = (points: Point[], side: number) =>
    points.map(([x, y, z]): Point => [x * side + knot[0], y + knot[1], z + knot[2]]);
  for (const side of [-1, 1]) {
    const loop: Point[] = [
      [0, 0, 0.02],
      [0.16, 0.08, 0.13],
      [0.36, 0.15, 0.1],
      [0.43, 0.14, 0],
      [0.34, 0.1, -0.07],
      [0.16, 0.04, -0.04],
      [0, 0, 0],
    ];
    const end: Point[] = [
      [0, 0, 0.05],
      [0.1, -0.16, 0.1],
      [0.16, -0.34, 0.05],
      [0.27, -0.52, 0.09],
    ];
    stage.add(
      silk,
      ribbon(tied(loop, side), (t) => 0.05 + 0.075 * Math.sin(t * Math.PI), { side: [-0.25 * side, 1, 0.1] }),
    );
    stage.add(
      silk,
      ribbon(tied(end, side), (t) => 0.04 + 0.05 * t, { side: [1, 0.35 * side, 0.2] }),
    );
  }
  stage.add(silk, ball(1), place(0.03, -0.78, 0.1, { size: [0.075, 0.085, 0.07] }));
}

const blooming = 18;

const rose = (open: (t: number) => number, side: number) => (): Subject => {
  const stage = new Stage({ width: side, height: side, view: 2.76, at: [0, -0.06, 0], light, cells: 170 });
  const wet = new Set<number>();
  // Both pictures of the rose choose their drops at this same openness, so the dew matches when
  // the show changes from one to the other.
  grow(stage, 0.7, wet);
  return {
    stage,
    finish: { saturation: 1.1, exposure: 0.95 },
    pose: (t) => {
      grow(stage, open(t), wet);
      return undefined;
    },
  };
};

export default {
  pictures: {
    rose: { subject: rose(() => 0.78, 340) },
    bloom: { subject: rose((t) => 0.78 * ease(0, 1, t * 0.95), 340), frames: blooming },
    petal: { subject: loosePetal },
    glint: glint('#fff0e0'),
  },
  still: 'rose',
  format: 'webp',
  show: (pictures) => {
    const { seconds, moments } = timing.rose;
    const show = new Show(pictures, { width: 340, height: 340, seconds, rate: 16 });
    const role = (t: number): Pose => ({
      x: 170,
      y: 170 + 60 * (1 - ease(0, moments.opens + 0.1, t)),
      size:
        0.97 *
        mix(0.6, 1, ease(0, moments.opens + 0.2, t)) *
        (1 + 0.03 * Math.sin(ease(moments.blooms, moments.blooms + 0.4, t) * Math.PI)),
      turn: 3 * Math.sin(t * 2),
      alpha: ease(0, 0.2, t) * untilEnd(t, seconds, 0.35),
    });
    const opened = (t: number) => ease(moments.opens, moments.blooms + 0.1, t) * blooming;
    burst(show, {
      pictures: ['petal'],
      count: 9,
      at: moments.blooms,
      over: 0.5,
      x: 170,
      y: 150,
      area: [125, 30],
      speed: [40, 140],
      gravity: 190,
      drag: 1.4,
      life: [1, 1.3],
      size: [0.5, 0.9],
      spin: 0.7,
      flutters: true,
    });
    // The two conditions are exact opposites, so either the film or the still rose is shown, never
    // both or neither.
    show.film('bloom', blooming, opened, (t) => (opened(t) < blooming ? role(t) : undefined));
    show.add('rose', (t) => (opened(t) < blooming ? undefined : role(t)));
    glints(show, role, [
      { x: -52, y: -92, size: 0.9, at: moments.blooms },
      { x: 46, y: -58, size: 0.7, at: moments.blooms + 0.3 },
      { x: -18, y: -34, size: 0.6, at: moments.blooms + 0.6 },
    ]);
    return show;
  },
} satisfies Gift;

/** A loose petal: hollow, broad at the top and notched. */
function loosePetal(): Subject {
  const stage = new Stage({ width: 60, height: 60, view: 1.4, lift: 12 });
  const shape = surface(
    28,
    28,
    (u, v) => {
      // Half the width at height v, times the position across: narrow at the base, widest a little
      // above the middle. The bell then cuts a notch up to 0.12 deep into the top, and the squared
      // x brings the sides forward.
      const x = (u * 2 - 1) * (0.05 + 0.5 * Math.sin(Math.PI * (0.04 + 0.82 * v)) ** 0.8);
      return [x, v - 0.5 - 0.12 * bell(0, 0.13, x) * v ** 6, 0.9 * x * x - 0.3 * v * v];
    },
    { tint: (_, v) => new Color(0.4 + 0.6 * v, 0.4 + 2.6 * v ** 6, 0.4 + 0.8 * v ** 4) },
  );
  stage.add(red, shape, place(0, 0, 0, { turn: [0, 0, 16] }));
  return { stage: stage.build().fit(0.04) };
}
