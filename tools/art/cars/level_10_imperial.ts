/*
 * Assembles a dark red and gold car with a dragon lying over it and returns it as a subject. The
 * shapes come from number curves, while drawBody and drawCabin supply the paint. Wheel positions,
 * wheel radius and arch radius are shared with the paint module, so the painted holes and the
 * wheels line up. Each part goes onto one stage, which addLeg and addTeeth also fill, and
 * stage.build runs once the last part is in place. The returned pose function makes highlights
 * twinkle at time t.
 */
import { Vector3 } from 'three';
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { type Look, lit } from '../studio/looks.ts';
import { curve, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { ruby } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import { addDragonBody } from '../subjects/dragon_body.ts';
import { imperial, ivory } from '../subjects/dragon_head.ts';
import { addWing, thorn, wingSkin } from './dragon_wings.ts';
import { addBeast } from './dragons.ts';
import { addWheels, finish, night, showroom, sides, spokeTo } from './kit.ts';
import { archRadius, colors, drawBody, drawCabin, radius, wheels } from './level_10_lacquer.ts';

const metal: Look = { color: colors.metal, metalness: 1, roughness: 0.15 };

/**
 * Curves along the car use x from -2.45 at the tail to 2.45 at the nose, half of the length 4.9
 * each way. The nose, side and tail curves run from 0 to 1 instead. A new length therefore means
 * new end points for the long curves as well.
 */
const plan = {
  length: 4.9,
  width: 2.06,
  corner: 3.6,
  wheels,
  arch: archRadius,
  axle: radius,
  flare: 0.1,
  crest: 0.05,
  sill: curve([-2.45, 0.42], [-2.1, 0.27], [-1.8, 0.17], [-1, 0.13], [1, 0.12], [2.45, 0.13]),
  shoulder: curve(
    [-2.45, 0.93],
    [-2, 0.97],
    [-1.4, 0.96],
    [-0.8, 0.88],
    [-0.1, 0.77],
    [0.6, 0.74],
    [1.1, 0.79],
    [1.5, 0.8],
    [1.95, 0.66],
    [2.3, 0.49],
    [2.45, 0.43],
  ),
  crown: curve([-2.45, -0.02], [-1.2, 0.02], [0.4, 0.06], [1.2, 0], [1.8, 0], [2.45, 0.02]),
  nose: curve([0, -0.03], [0.06, -0.03], [0.1, 0.12], [0.3, 0.14], [0.5, 0.02], [0.8, 0.04], [0.93, 0.1], [1, 0.2]),
  side: curve(
    [0, 0],
    [0.06, 0],
    [0.12, 0.05],
    [0.3, 0.115],
    [0.48, 0.12],
    [0.68, 0.04],
    [0.76, 0.005],
    [0.84, 0.015],
    [0.93, 0.06],
    [1, 0.14],
  ),
  tail: curve([0, 0.3], [0.3, 0.12], [0.6, 0.1], [0.8, 0], [0.95, 0.02], [1, 0.08]),
  waist: curve([-2.45, 0], [-1.2, 0], [-0.1, -0.06], [0.7, -0.07], [1.4, 0], [2.45, 0]),
};

/** A car with an imperial dragon on it. */
export function imperialCar(): Subject {
  const stage = showroom({ light: night(colors.neon), wide: 6.6, below: 0.4, x: -0.3 });
  const body = buildBody(plan);
  const bodyLook = drawBody(body);
  // The belt and roof curves nearly meet at both ends, 0.95 and 0.96 at the rear and 0.76 and 0.77
  // at the front, so the cabin tapers into the body without a step.
  const cabin = buildCabin({
    from: -2,
    to: 1.25,
    lean: 0.3,
    corner: 2.8,
    bow: 0.2,
    belt: curve([-2, 0.95], [-0.8, 0.87], [0, 0.78], [0.6, 0.76], [1.25, 0.76]),
    roof: curve([-2, 0.96], [-1.4, 1.06], [-0.8, 1.15], [-0.25, 1.19], [0.1, 1.165], [0.5, 1.04], [1.25, 0.77]),
    half: curve([-2, 0.3], [-1.2, 0.5], [-0.4, 0.7], [0.3, 0.73], [1.25, 0.55]),
  });
  const cabinLook = drawCabin(cabin);
  for (const side of sides) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(cabinLook, cabin.geometry, side);
  }
  addWheels(stage, body, {
    at: wheels,
    radius,
    arch: archRadius,
    rim: 0.288,
    width: 0.28,
    metal: { ...metal, roughness: 0.33 },
    spokes: 9,
    spoke: spokeTo(0.288, { bent: true }),
    caliper: colors.haunch,
    lip: metal,
    size: 0.014,
    sunk: 0.03,
  });
  // A glowing stone between the claws.
  const glow = lit(colors.neon, 4);
  for (const x of wheels) {
    // The depth is read at the top of the arch, 0.375 + 0.412 = 0.787, because the paint leaves a
    // hole at the wheel itself. The 0.03 repeats the sunk value given to addWheels.
    const seat = place(x, radius, body.depth(x, radius + archRadius) - 0.03);
    for (let i = 0; i < 9; i++) {
      // There is one stone for each of the nine spokes, and the 0.62 shifts the whole set by a
      // fraction of a step.
      const angle = ((i + 0.62) / 9) * turn;
      const spot = place(Math.cos(angle) * 0.232, Math.sin(angle) * 0.232, -0.02, { size: 0.022 });
      setStone(stage, smallCut, ruby, within(seat, spot), { plain: true, metal });
    }
    setStone(stage, roundCut, ruby, within(seat, place(0, 0, -0.01, { size: 0.045 })), { plain: true, metal });
    stage.add(glow, ring(0.302, 0.0045, 80), within(seat, place(0, 0, 0.004)));
  }
  // The line starts behind the head, passes over the roof and curls up at the tail. It keeps z at
  // 0, so the body follows the middle of the car. Moving the first point means moving the head
  // too.
  addBeast(stage, {
    coat: imperial,
    thick: 0.23,
    line: [
      [1.74, 1.9, 0],
      [1.44, 1.77, 0],
      [1.22, 1.5, 0],
      [0.9, 1.27, 0],
      [0.4, 1.24, 0],
      [-0.3, 1.31, 0],
      [-1, 1.23, 0],
      [-1.7, 1.12, 0],
      [-2.3, 1.06, 0],
      [-2.8, 1.2, 0],
      [-3.1, 1.56, 0],
      [-2.96, 1.9, 0],
      [-2.74, 1.82, 0],
    ],
    head: { at: [1.82, 1.94, 0.02], size: 0.44, pitch: -6, long: 0.9, antlers: [1, 0.75, 1] },
    flames: 30,
  });
  // Only z is multiplied by side, so each pair of legs is mirrored. The last point of each list is
  // where the paw and claws go.
  for (const side of [1, -1]) {
    addLeg(stage, [
      [0.7, 1.2, 0.16 * side],
      [0.62, 1.22, 0.5 * side],
      [0.9, 1.02, 0.78 * side],
      [1.2, 0.84, 0.86 * side],
    ]);
    addLeg(stage, [
      [-1.25, 1.14, 0.14 * side],
      [-1.4, 1.16, 0.5 * side],
      [-1.1, 1.04, 0.84 * side],
      [-0.86, 0.86, 0.92 * side],
    ]);
  }
  const web = wingSkin();
  for (const side of [1, -1]) addWing(stage, side, metal, web);
  // The points run from x 0.98 to 0.98 - 11 * 0.173 = -0.923, which stays between the arch edges
  // at 1.068 and -1.008. The extra 0.008 lifts the tube off the paint.
  const tube = Array.from({ length: 12 }, (_, i): Point => {
    const x = 0.98 - i * 0.173;
    return [x, 0.152, body.depth(x, 0.152) + 0.008];
  });
  stage.add(lit(colors.neon, 5), rod(tube, 0.009, { along: 48, around: 8 }));
  const dice = seeded(7);
  for (let i = 0; i < 30; i++) {
    // The power of 1.7 crowds the sparks towards the rear: a roll of 0.5 gives x of about -1.79,
    // not the midpoint -1.1. The rolls come from one seeded sequence, so adding or reordering a
    // call changes the sparks that follow.
    const spot = place(-2.9 + dice() ** 1.7 * 3.6, 0.35 + dice() * 1.9, 1.1 + dice() * 0.3);
    stage.add(glow, ball(0.005 + dice() ** 3 * 0.014, 8), spot);
  }
  const ridge: Point[] = [
    [0.95, 0.8, 0],
    [1.4, 0.815, 0],
    [1.8, 0.73, 0],
    [2.15, 0.585, 0],
    [2.42, 0.46, 0],
  ];
  stage.add(metal, thorn(ridge, 0.012, 0.034));
  addTeeth(stage);
  stage.scene.add(pool(4.9, 2, colors.neon, 0.55));
  stage.build();
  const spots = [
    [1.48, 0.66, 1, 36],
    [-1.3, 0.64, 1.05, 34],
    [2.02, 0.5, 0.95, 46],
    [-0.4, 2.2, 0.6, 46],
    [-2.3, 2.4, 0.8, 30],
  ].map(([x, y, z, size], i) => ({ at: [x, y, z] as Point, size: size!, phase: (i % 3) * 0.03 }));
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}

/** A leg with claws that holds the car. */
function addLeg(stage: Stage, points: readonly Point[]): void {
  const line = way(points);
  // The leg thins from 0.15 at the shoulder to 0.075 at the paw.
  const half = (t: number) => mix(0.15, 0.075, t);
  addDragonBody(stage, line, { half, up: () => new Vector3(0, 1, 0.2), flames: { count: 0, dye: imperial.mane } });
  const [x, y, z] = points.at(-1)!;
  stage.add(metal, ball(0.095), place(x, y, z));
  for (let i = 0; i < 4; i++) {
    // The four offsets are -0.105, -0.035, 0.035 and 0.105, even about the paw, so the same code
    // serves left and right legs. The growing factors 1.8 and 2 spread the claws towards their
    // tips.
    const aside = (i - 1.5) * 0.07;
    const claw: Point[] = [
      [x + 0.02, y + 0.02, z + aside],
      [x + 0.16, y + 0.05, z + aside * 1.8],
      [x + 0.25, y - 0.07, z + aside * 2],
    ];
    stage.add(ivory, thorn(claw, 0.04, 0.004));
  }
}

/** Teeth below the front of the car. */
function addTeeth(stage: Stage): void {
  for (const side of [1, -1]) {
    for (let i = 0; i < 3; i++) {
      // Each further tooth sits lower in x and wider in z, from 2.3 and 0.35 to 2.1 and 0.67,
      // which follows the rounded nose.
      const tooth: Point[] = [
        [2.3 - i * 0.1, 0.33, side * (0.35 + i * 0.16)],
        [2.37 - i * 0.11, 0.26, side * (0.36 + i * 0.165)],
        [2.37 - i * 0.11, 0.19, side * (0.36 + i * 0.165)],
      ];
      stage.add(metal, thorn(tooth, 0.018, 0.002));
    }
  }
}
