/*
 * Makes an animated gift in which a football flies into a goal, tugs at the net and drops. The
 * ball is modelled from the planes of its patches and rendered as a looping film, while the net
 * and posts are drawn as vector paths. In the show, role() gives the ball's pose at a time, and
 * the trail asks it for slightly earlier times. The net, glow, beams, ring and sparks share one
 * point and the time of the goal, so they react together.
 */
import { Color, Vector3 } from 'three';
import { burst, shockRing, untilEnd } from '../show/acts.ts';
import { type Drawn, type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { beams, glint, glow, paper, trail } from '../studio/lights.ts';
import type { Look } from '../studio/looks.ts';
import { bell, curve, ease, mix, turn } from '../studio/numbers.ts';
import { surface, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { timing } from '../timing.ts';

const leather: Look = { color: '#ffffff', metalness: 0, roughness: 0.32, clearcoat: 0.7, clearcoatRoughness: 0.12 };
const [white, violet, golden, seam] = [
  new Color('#fbf7ff'),
  new Color('#4a0ad0'),
  new Color('#ffb81c'),
  new Color('#2a1a4a'),
];

/**
 * One face of the solid, stored as a plane: a direction and a distance along it. The distance has
 * its own scale and is not measured in radii of the ball, which is 1.
 */
interface Patch {
  /**
   * Must have length 1, because the reach of a patch is computed from its dot product with a
   * point.
   */
  middle: Vector3;
  /** The distance between the patch's plane and the middle of the ball. */
  distance: number;
  five: boolean;
}

/** The patches of a football: 12 pentagons and 20 hexagons. */
function patches(): Patch[] {
  // The golden ratio, about 1.618. Inside this function the name hides the colour golden.
  const golden = (1 + Math.sqrt(5)) / 2;
  // The 12 corners of an icosahedron whose edges have length 2, which is the length that near()
  // tests for.
  const corners = [-1, 1].flatMap((a) =>
    [-golden, golden].flatMap((b) => [new Vector3(0, a, b), new Vector3(a, b, 0), new Vector3(b, 0, a)]),
  );
  // Cutting off a corner leaves a pentagon. 2.327 and 2.267 are the plane distances of the cut
  // solid when its edges have length 1. Their ratio places the seams, and their scale sets the
  // edge limits used in ball().
  const fives = corners.map((corner) => ({ middle: corner.clone().normalize(), distance: 2.327, five: true }));
  const near = (a: Vector3, b: Vector3) => Math.abs(a.distanceTo(b) - 2) < 0.01;
  // Three corners that are neighbours of each other form a triangle, which becomes a hexagon. The
  // slices start after the earlier corners, so each of the 20 triangles is found once: with i = 0
  // and j = 3, b is corner 4 and c starts at corner 5.
  const sixes = corners.flatMap((a, i) =>
    corners
      .slice(i + 1)
      .flatMap((b, j) =>
        corners
          .slice(i + j + 2)
          .flatMap((c) =>
            near(a, b) && near(b, c) && near(a, c)
              ? [{ middle: a.clone().add(b).add(c).normalize(), distance: 2.267, five: false }]
              : [],
          ),
      ),
  );
  return [...fives, ...sixes];
}

function ball(): Subject {
  const stage = new Stage({ width: 220, height: 220, view: 2.08, light: dayLight, lift: 10 });
  const all = patches();
  /** Returns the patch at a point and its distance from the seam, which is 0 on it. */
  const at = (spot: Vector3) => {
    // A ray from the middle along the unit vector spot meets a patch's plane at distance / dot,
    // and the plane it meets first is the visible patch. The limit of 0.01 gives patches on the
    // far side a reach above 200 instead of a negative one, which would sort first.
    const [first, second] = all
      .map((patch) => ({ patch, reach: patch.distance / Math.max(0.01, patch.middle.dot(spot)) }))
      .sort((a, b) => a.reach - b.reach);
    // Grows from the seam inwards, to about 0.53 in the middle of a pentagon.
    return { patch: first!.patch, edge: second!.reach - first!.reach };
  };
  const shape = surface(600, 400, (u, v) => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    const spot = new Vector3(Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around));
    // Presses a groove into the seams. The argument is computed before multiplyScalar changes
    // spot, so at() still gets a unit vector.
    const { x, y, z } = spot.multiplyScalar(1 - 0.028 * bell(0, 0.05, at(spot).edge));
    return [x, y, z];
  });
  stage.add(
    leather,
    tinted(shape, (spot) => {
      // Points in the grooves are nearer than 1, so the length is restored before at() measures.
      // The clones matter because normalize and lerp change the object they are called on.
      const { patch, edge } = at(spot.clone().normalize());
      // The product of a rising and a falling ramp makes a golden ring: full between 0.2 and 0.26,
      // gone below 0.16 and above 0.3, so the middle of the pentagon is violet again.
      const inner = patch.five
        ? violet.clone().lerp(golden, ease(0.16, 0.2, edge) * ease(0.3, 0.26, edge))
        : white.clone();
      return inner.lerp(seam, 0.85 * ease(0.045, 0.015, edge));
    }),
  );
  stage.build();
  stage.body.rotation.set(0.35, 0.3, 0.1);
  return {
    stage,
    finish: { exposure: 1.05 },
    // One unit of t is one whole turn, so t = 0 and t = 1 look the same and the film can loop.
    pose: (t) => {
      stage.body.rotation.set(0.35 - t * turn, 0.3, 0.1);
      return undefined;
    },
  };
}

const shots = 10;
const [columns, rows] = [12, 7];
const goal = { left: 44, top: 96, width: 392, height: 246 };

/** The goal's net. `pull` draws it towards the ball. */
function net(pull: number, spot: { x: number; y: number }): readonly Drawn[] {
  // Returns a knot's place relative to the middle of the 480 by 440 picture, where here() puts the
  // drawing. With no pull, column 6 of row 7 is at 240, 342, sags by 5 and becomes "0 127".
  const knot = (column: number, row: number) => {
    const [x, y] = [goal.left + (column / columns) * goal.width, goal.top + (row / rows) * goal.height];
    const near = pull * Math.exp(-((x - spot.x) ** 2 + (y - spot.y) ** 2) / 9000);
    const sag = 5 * Math.sin((column / columns) * Math.PI) * (row / rows);
    return `${Math.round(mix(x, spot.x, near) - 240)} ${Math.round(mix(y, spot.y, near) + sag - 220)}`;
  };
  const thread = (length: number, at: (i: number) => string) =>
    Array.from({ length: length + 1 }, (_, i) => `${i ? 'L' : 'M'}${at(i)}`).join(' ');
  const threads = [
    ...Array.from({ length: columns + 1 }, (_, column) => thread(rows, (row) => knot(column, row))),
    ...Array.from({ length: rows + 1 }, (_, row) => thread(columns, (column) => knot(column, row))),
  ];
  const path = threads.join(' ');
  // Violet outlines, because white threads alone would be invisible in front of a bright live.
  return [
    { path, stroke: '#4a2a8a', width: 3 },
    { path, stroke: '#f2ecff', width: 1.6 },
  ];
}

/**
 * With a pull of 0 the spot has no effect, so this one net serves for all the time it is at rest.
 */
const still = net(0, { x: 0, y: 0 });
const post = (x: number, y: number, width: number, height: number): Drawn => ({
  path: `M${x} ${y} L${x + width} ${y} L${x + width} ${y + height} L${x} ${y + height} Z`,
  fill: '#ffffff',
  stroke: '#4a2a8a',
  width: 2,
});
/**
 * The posts lie just outside the net: 250 is half the width plus the post's own 10, and 230 is the
 * same for the height.
 */
const frame = [
  post(goal.left - 250, goal.top - 230, goal.width + 20, 10),
  post(goal.left - 250, goal.top - 230, 10, goal.height + 12),
  post(goal.left + goal.width - 240, goal.top - 230, 10, goal.height + 12),
];

export default {
  pictures: {
    ball: { subject: ball, frames: shots },
    glow: glow('#ffe08a', 96),
    beams: beams('#ffe27a', 16, 320),
    trail: trail('#d8c4ff', [256, 40]),
    green: paper('#1fc85a'),
    yellow: paper('#ffd81c'),
    violet: paper('#8a3cff'),
    blue: paper('#2a7aff'),
    glint: glint(),
  },
  still: 'ball0',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.ball;
    const show = new Show(pictures, { width: 480, height: 440, seconds });
    const spot = { x: 336, y: 168 };
    // The factor 1.32 makes role() reach its limit of 1 while the ease is still at about 0.76, so
    // the ball arrives without slowing down fully.
    const flight = (t: number) => ease(moments.kicked, moments.goal + 0.35, t) * 1.32;
    const fallen = curve(
      [moments.goal, 0],
      [moments.goal + 0.16, 4],
      [moments.goal + 0.5, 128],
      [moments.goal + 0.66, 112],
      [moments.goal + 0.8, 130],
      [seconds, 130],
    );
    const role = (t: number): Pose | undefined => {
      if (t < moments.kicked) return undefined;
      const part = Math.min(1, flight(t));
      // A curved shot into the corner. The ball is complete from the first frame, because a partly visible one would
      // have a straight cut edge.
      return {
        x: mix(110, spot.x, part) - 66 * Math.sin(part * Math.PI),
        y: mix(340, spot.y, part ** 0.8) + fallen(t),
        size: mix(0.88, 0.42, part ** 0.7),
        alpha: ease(moments.kicked - 0.03, moments.kicked + 0.1, t) * untilEnd(t, seconds, 0.3),
      };
    };
    const here = (t: number): Pose => ({ x: 240, y: 220, alpha: ease(0, 0.18, t) * untilEnd(t, seconds, 0.3) });
    const scored = (t: number) => t - moments.goal;
    show.add('glow', (t) => ({ ...spot, size: 3.4 * ease(0, 0.2, scored(t)), alpha: 0.6 * ease(1.1, 0.3, scored(t)) }));
    show.add('beams', (t) => ({
      ...spot,
      size: 1.1 * ease(0, 0.3, scored(t)),
      turn: 30 * t,
      alpha: 0.85 * ease(1.2, 0.4, scored(t)),
    }));
    // The net swings like a damped spring: it is pulled by 0.85 at the goal and first swings past
    // its rest position after about 0.12 seconds. At 0.8 seconds the pull is below 0.02, so the
    // change to the still net hardly shows.
    show.draw((t) => {
      const pull = 0.85 * Math.exp(-5 * scored(t)) * Math.cos(scored(t) * 13);
      return scored(t) < 0 || scored(t) > 0.8 ? still : net(pull, spot);
    }, here);
    for (let i = 1; i < 6; i++) {
      show.add('trail', (t) => {
        const [now, before] = [role(t - i * 0.012), role(t - i * 0.012 - 0.03)];
        if (!now || !before || scored(t) > 0.02) return undefined;
        const heading = (Math.atan2(now.y - before.y, now.x - before.x) * 360) / turn;
        // Lies two and a half steps behind the newer pose, so the streak follows the ball. The
        // five streaks are spread from -28 to 28 in height.
        return {
          x: (now.x + before.x) / 2 - (now.x - before.x) * 2,
          y: (now.y + before.y) / 2 - (now.y - before.y) * 2 + (i - 3) * 14,
          size: [1, 0.8],
          turn: heading,
          alpha: 0.5,
        };
      });
    }
    // The ball spins more slowly after the goal. The second formula starts at the frame number the
    // first one ends with, so the picture does not jump.
    show.film(
      'ball',
      shots,
      (t) => (t < moments.goal ? (t * 26) % shots : (moments.goal * 26 + scored(t) * 9) % shots),
      role,
    );
    show.draw(frame, here);
    shockRing(show, { at: moments.goal, ...spot, radius: 130, color: '#fff0b0' });
    const confetti = {
      pictures: ['green', 'yellow', 'violet', 'yellow', 'blue'],
      drag: 2.2,
      gravity: 300,
      flutters: true,
      spin: 1,
    };
    burst(show, {
      ...confetti,
      count: 40,
      at: moments.goal,
      over: 0.15,
      x: 240,
      y: 470,
      area: [200, 10],
      speed: [600, 1300],
      angle: [-115, -65],
      life: [1, 1.4],
      size: [0.6, 1.2],
    });
    burst(show, {
      pictures: ['glint'],
      count: 10,
      at: moments.goal,
      ...spot,
      speed: [250, 600],
      drag: 3,
      life: [0.5, 0.8],
      size: [0.3, 0.7],
      seed: 5,
    });
    return show;
  },
} satisfies Gift;
