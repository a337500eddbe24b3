/*
 * Assembles the car as one subject: a stage with lights, parts, a finish and a pose. Calling racer
 * with a look builds nothing yet; the function it returns makes a new stage on each call. Body and
 * cabin come first, because wheels, arches, neon tube and roof thorns read their positions from
 * those two. One half of body and cabin is placed twice, mirrored in z, while most other parts
 * repeat their numbers with a side of 1 or -1. The stage is built after the last part has been
 * added, and the pose then only drives the twinkles.
 */
import { Color, Shape } from 'three';
import { buildBody, buildCabin, type Cabin } from '../studio/bodywork.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { type Look, lit } from '../studio/looks.ts';
import type { Hall } from '../studio/near_lights.ts';
import { curve, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { addArch, addWheel, pool } from '../studio/wheels.ts';
import { archRadius, drawBody, drawCabin, type RacerLook, radius, wheels } from './racer_lacquer.ts';
import { addFeatherWing, addSkinWing, thorn, wingSkin } from './racer_wings.ts';

/** Shades of a colour that a light of it has. */
const light = (color: string, power: number): Point => {
  const { r, g, b } = new Color(color);
  // Channels run from 0 to 1 before scaling, so a full channel at power 20 becomes 20, far
  // brighter than white.
  return [r * power, g * power, b * power];
};
const hall = ({ neon }: RacerLook): Hall => ({
  floor: [0.02, 0.012, 0.018],
  horizon: [0.22, 0.16, 0.22],
  wall: [0.05, 0.04, 0.07],
  zenith: [0.08, 0.07, 0.12],
  strips: [
    { at: [0.3, 3.2, 3.2], along: [4.4, 0, 0], across: [0, 0.07, -0.12], light: [46, 42, 40] },
    { at: [0, 4.5, -0.9], along: [4.5, 0, 0], across: [0, 0, 0.16], light: [16, 14, 16] },
    // Low and far behind: a line along roof and bonnet, or a dark car drowns on a dark page.
    { at: [0, 2.6, -7], along: [9, 0, 0], across: [0, 0.5, 0], light: light(neon, 5) },
    { at: [5.5, 1.9, 2.4], along: [0.05, 0, -0.16], across: [0, 1, 0], light: [34, 26, 16] },
    { at: [-6, 1.8, 1.5], along: [0.1, 0, 0.4], across: [0, 1.6, 0], light: light(neon, 20) },
    { at: [0.5, 1.5, 11], along: [12, 0, 0], across: [0, 1.5, 0], light: [1.9, 1.7, 1.7] },
  ],
});

/**
 * The body spans 4.9 along x, from -2.45 to 2.45, with the low front at positive x. Sill,
 * shoulder, crown and waist are curves over that span, so a new length needs new end points in all
 * four. Nose, side and tail run from 0 to 1 instead. Wheel positions and radii are the imported
 * values that the wheel loop also uses, which keeps wheels and openings aligned.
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

/** A low car like a beast of legend. */
export const racer = (look: RacerLook) => (): Subject => {
  const stage = new Stage({
    width: 840,
    height: 420,
    light: hall(look),
    distance: 16.43,
    view: 2.875,
    turn: 19.5,
    lift: 4.9,
    at: [-0.1, 0.86, 0],
  });
  // Only the embers draw from this. The fixed seed gives the same scatter on every build, and each
  // ember takes four draws in the order x, y, z, size, so an extra draw would move all later ones.
  const dice = seeded(7);
  const metal: Look = { color: look.metal, metalness: 1, roughness: 0.15 };
  const glow = lit(look.neon, 4);
  // The second placement has a z scale of -1, so one geometry and one look serve both sides.
  const both = [place(), place(0, 0, 0, { size: [1, 1, -1] })];
  const body = buildBody(plan);
  const bodyLook = drawBody(body, look);
  // All three curves cover the range from -2 to 1.25. At both ends the roof is just 0.01 above the
  // belt, 0.96 over 0.95 and 0.77 over 0.76, so the cabin tapers into the body there.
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
  const cabinLook = drawCabin(cabin, look);
  for (const side of both) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(cabinLook, cabin.geometry, side);
  }

  // Wheels of claws, a stone between each two.
  const claw = new Shape();
  // The claw starts 0.03 from the hub and its tip reaches 0.285, just short of the rim at 0.288.
  claw.moveTo(0.03, -0.022);
  claw.quadraticCurveTo(0.15, -0.055, 0.285, 0.03);
  claw.quadraticCurveTo(0.2, 0, 0.16, 0.012);
  claw.quadraticCurveTo(0.1, 0.03, 0.03, 0.02);
  const rims: Look = { ...metal, roughness: 0.33 };
  for (const x of wheels) {
    for (const side of [1, -1]) {
      // The depth is taken at the top of the arch, one arch radius above the axle, and reduced by
      // 0.03 to set the wheel slightly inside the body. The far wheel is turned by 180 degrees so
      // that its outer face also points outwards.
      const seat = place(x, radius, (body.depth(x, radius + archRadius) - 0.03) * side, {
        turn: [0, side < 0 ? 180 : 0, 0],
      });
      addWheel(stage, seat, {
        radius,
        rim: 0.288,
        width: 0.28,
        metal: rims,
        spokes: 9,
        spoke: claw,
        caliper: look.haunch,
      });
      // Stones go only on the wheels at positive z. They are 40 degrees apart, and the first is at
      // 0.62 of a step, which is 24.8 degrees.
      if (side > 0) {
        for (let i = 0; i < 9; i++) {
          const angle = ((i + 0.62) / 9) * turn;
          const spot = place(Math.cos(angle) * 0.232, Math.sin(angle) * 0.232, -0.02, { size: 0.022 });
          setStone(stage, smallCut, look.stone, within(seat, spot), { plain: true, metal });
        }
        setStone(stage, roundCut, look.stone, within(seat, place(0, 0, -0.01, { size: 0.045 })), {
          plain: true,
          metal,
        });
      }
      // Outside the condition above, so all wheels get this glowing ring just beyond the rim.
      stage.add(glow, ring(0.302, 0.0045, 80), within(seat, place(0, 0, 0.004)));
    }
    addArch(stage, body, { x, y: radius, radius: archRadius, lip: metal, size: 0.014 });
  }
  if (look.wings) {
    // The skin is painted once and shared by both wings. A set value other than 'skin' gives
    // feathers, and an empty one no wings.
    const web = look.wings === 'skin' ? wingSkin(look) : undefined;
    for (const side of [1, -1]) {
      if (web) addSkinWing(stage, side, look, metal, web);
      else addFeatherWing(stage, side, look, metal);
    }
  }
  // Twelve points from x = 0.98 back to -0.923, each 0.008 outside the body at that height, so the
  // tube follows the sill's curve.
  const tube = Array.from({ length: 12 }, (_, i): Point => {
    const x = 0.98 - i * 0.173;
    return [x, 0.152, body.depth(x, 0.152) + 0.008];
  });
  stage.add(lit(look.neon, 5), rod(tube, 0.009, { along: 48, around: 8 }));
  for (let i = 0; i < (look.embers ?? 0); i++) {
    // The power crowds embers towards the rear: a draw of 0.5 gives x = -1.64 rather than the
    // midpoint, -0.95. From z = 1.1 outwards they clear the body, whose half width is 1.03.
    const spot = place(-2.75 + dice() ** 1.7 * 3.6, 0.35 + dice() * 1.75, 1.1 + dice() * 0.3);
    stage.add(glow, ball(0.004 + dice() ** 3 * 0.014, 8), spot);
  }
  const ridge: Point[] = [
    [0.95, 0.8, 0],
    [1.4, 0.815, 0],
    [1.8, 0.73, 0],
    [2.15, 0.585, 0],
    [2.42, 0.46, 0],
  ];
  stage.add(metal, thorn(ridge, 0.012, 0.034));
  if (look.thorns) addThorns(stage, cabin, metal);
  stage.scene.add(pool(4.9, 2, look.neon, 0.55));
  stage.build();
  // Each row is x, y, z and size. Phases repeat as 0, 0.03 and 0.06, and the last two rows sit on
  // the wings, so they exist only with them.
  const spots = [
    [1.48, 0.66, 1, 32],
    [-1.3, 0.64, 1.05, 30],
    [2.02, 0.5, 0.95, 50],
    [0.3, 0.75, 0.9, 24],
    ...(look.wings
      ? [
          [-1.05, 1, 1.05, 44],
          [-1.9, 1.75, 1.1, 30],
        ]
      : []),
  ].map(([x, y, z, size], i) => ({ at: [x, y, z] as Point, size: size!, phase: (i % 3) * 0.03 }));
  return {
    stage,
    finish: { film: true, exposure: 0.98, glow: 0.35, threshold: 2.4 },
    pose: (t) => twinkle(stage, spots, t),
  };
};

function addThorns(stage: Stage, cabin: Cabin, metal: Look): void {
  for (let i = 0; i < 8; i++) {
    const x = 0.05 - i * 0.2;
    const y = cabin.at(x, 1)[1];
    // Thorns are 0.13 high at both ends of the row and about 0.21 in the middle.
    const high = 0.13 + 0.08 * Math.sin((i / 7) * Math.PI);
    // The base is sunk 0.02 below the roof so that no gap shows, and the tip leans 0.2 to the
    // rear.
    const spine: Point[] = [
      [x, y - 0.02, 0],
      [x - 0.07, y + high * 0.6, 0],
      [x - 0.2, y + high, 0],
    ];
    stage.add(metal, thorn(spine, 0.04, 0.002));
  }
  for (const side of [1, -1]) {
    for (let i = 0; i < 3; i++) {
      // Three teeth on each side point down from the front. Each next one is further out and
      // further back.
      const tooth: Point[] = [
        [2.3 - i * 0.1, 0.33, side * (0.35 + i * 0.16)],
        [2.37 - i * 0.11, 0.26, side * (0.36 + i * 0.165)],
        [2.37 - i * 0.11, 0.19, side * (0.36 + i * 0.165)],
      ];
      stage.add(metal, thorn(tooth, 0.018, 0.002));
    }
  }
}
