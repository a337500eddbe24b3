/*
 * Builds the parts of a dragon on a stage: a scaled body along a curve, clawed legs, a tuft for
 * the tail and a horned head. The caller supplies the curves and the place of the head, and one
 * `Hide` gives all parts their colours. Legs go through the same code as the body and so get the
 * same scales and flames. The head is modelled in clay and can take scales in two ways, either
 * from its finished surface or from a simple formula for the cheek. The figure is meant to be seen
 * from positive z, and much of what faces away is left out.
 */
import { type BufferGeometry, type CatmullRomCurve3, Color, Matrix4, Vector3 } from 'three';
import { clay, type Lump } from '../studio/clay.ts';
import { leaf } from '../studio/leaves.ts';
import { candy, gold, type Look, lit } from '../studio/looks.ts';
import { type Course, clamp, ease, mix, seeded } from '../studio/numbers.ts';
import { type Point, place, scroll, way, within } from '../studio/places.ts';
import { ball, limb, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const scaled: Look = {
  color: '#ffffff',
  metalness: 0.7,
  roughness: 0.24,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
  emissive: '#ffffff',
  emissiveIntensity: 0.06,
};
const ivory: Look = { color: '#fff2d8', metalness: 0.1, roughness: 0.2, clearcoat: 1 };
const mouth = candy('#8c0a24', '#ff9ab0');
const pupil = candy('#140804');
const iris = lit('#ffb01c', 2.6);

/**
 * The colours that body, legs, tuft and head share. Roots of hair and flames take the first `mane`
 * colour, tips the second.
 */
export interface Hide {
  back: Color;
  flank: Color;
  belly: Color;
  mane: [Color, Color];
  /** The flames along the back: their distance, and their height relative to the half width. */
  flames?: { apart: number; tall: number };
}

/** A snake-like body with rows of scales, plates on the belly and flames along the back. */
export function addBody(
  stage: Stage,
  line: CatmullRomCurve3,
  half: Course,
  outwards: (at: Vector3, forward: Vector3) => Vector3,
  hide: Hide,
): void {
  const { back, flank, belly, mane, flames = { apart: 0.07, tall: 1.15 } } = hide;
  const length = line.getLength();
  const size = (t: number): [number, number] => [half(t), half(t)];
  // A smooth core below the scales. It has half the brightness of the flank, so the gaps between
  // scales look like shadow.
  stage.add(scaled, limb(line, { along: 260, around: 18, size, tint: () => flank.clone().multiplyScalar(0.5) }));
  const scale = leaf(
    [
      [0, -0.5, 0],
      [0, 0.1, 0.16],
      [0, 0.8, 0.06],
    ],
    (t) => 0.55 * Math.sin(Math.PI * (0.2 + 0.78 * t)) ** 0.6,
    { thick: 0.22, ridge: 0.3, along: 8, around: 12 },
  );
  const dice = seeded(3);
  // Four tinted copies serve all scales of the body: back, flank, a flank mixed with 35 percent
  // belly, and belly. The order matters, because `shade` below is an index into this list. The
  // tips turn half golden.
  const shades = [back, flank, flank.clone().lerp(belly, 0.35), belly].map((color) =>
    tinted(scale.clone(), (at) => color.clone().lerp(new Color('#ffc850'), ease(0.55, 0.85, at.y) * 0.5)),
  );
  const around = 13;
  let [along, row] = [0, 0];
  // Each turn sets one ring of scales and moves on by 0.62 of the radius there, so thin parts get
  // smaller and denser rings. `half` must therefore stay above zero along the whole line, or the
  // loop would not advance.
  while (along < length) {
    const t = along / length;
    const radius = half(t);
    const middle = line.getPointAt(t);
    const forward = line.getTangentAt(t).negate();
    const out = outwards(middle, line.getTangentAt(t));
    // `out` needs to point only roughly outwards: two cross products turn it into an `up` at a
    // right angle to the line. It must not be parallel to the line, because `side` would then be
    // zero.
    const side = new Vector3().crossVectors(forward, out).normalize();
    const up = new Vector3().crossVectors(side, forward);
    for (let i = 0; i < around; i++) {
      // Odd rings are shifted by half a scale, about 14 degrees with 13 scales, so that the rows
      // interlock.
      const angle = ((i + (row % 2) / 2) / around) * Math.PI * 2;
      const normal = up.clone().multiplyScalar(Math.cos(angle)).addScaledVector(side, Math.sin(angle));
      // Leaves out scales that face away from the viewer. This happens before the draw for the
      // shade, so a different limit also changes the pattern of the flank.
      if (normal.z < -0.35) continue;
      const at = middle.clone().addScaledVector(normal, radius * 0.96);
      const across = new Vector3().crossVectors(forward, normal);
      const grow = radius * 0.62;
      // The y axis of a scale, with its tip, points along `forward`, which is the reversed tangent
      // and so leads to the start of the line. A scale is 1.3 times `grow` long and the rings are
      // one `grow` apart, so neighbours overlap.
      const stand = new Matrix4()
        .makeBasis(across, forward, normal)
        .scale(new Vector3(grow, grow, grow))
        .setPosition(at);
      const facing = Math.cos(angle);
      // `facing` is 1 at the ridge and -1 below. Up to about 57 degrees from the ridge a scale
      // takes the colour of the back, up to about 110 degrees that of the flank, with one in four
      // lighter on average, and beyond that the belly.
      const shade = facing > 0.55 ? 0 : facing > -0.35 ? (dice() < 0.25 ? 2 : 1) : 3;
      stage.add(scaled, shades[shade]!, stand);
    }
    along += radius * 0.62;
    row++;
  }
  const flame = tinted(
    leaf(
      scroll(0, 0, 90, 1, -60, { late: 1.3 }),
      (t) => 0.2 * (0.2 + 0.8 * Math.sin(Math.PI * (0.15 + 0.85 * t)) ** 0.9),
      { thick: 0.3, ridge: 0.4, along: 14, around: 12 },
    ),
    (at) => mane[0].clone().lerp(mane[1], ease(0.1, 0.9, at.y)),
  );
  // Rounding to a whole count spreads the flames evenly: a length of 3 with a distance of 0.07
  // gives 43 steps and 42 flames, as both ends stay free. A line shorter than about one and a half
  // distances gets none.
  const count = Math.round(length / flames.apart);
  for (let i = 1; i < count; i++) {
    const t = i / count;
    const middle = line.getPointAt(t);
    const forward = line.getTangentAt(t);
    const out = outwards(middle, forward);
    // Takes the part along the line out of `out`, so that the flame stands upright on the body
    // even where the given direction is slanted.
    const up = out.clone().addScaledVector(forward, -out.dot(forward)).normalize();
    const grow = half(t) * flames.tall;
    // The root sits at 0.85 of the half width, inside the scales, so that no gap shows below the
    // flame.
    const stand = new Matrix4()
      .makeBasis(forward, up, new Vector3().crossVectors(forward, up))
      .scale(new Vector3(grow, grow, grow))
      .setPosition(middle.addScaledVector(up, half(t) * 0.85));
    stage.add(scaled, flame, stand);
  }
}

/** A leg from the shoulder to the foot, with claws, and flames at the knee. */
export function addLeg(stage: Stage, points: readonly Point[], thick: number, hide: Hide): void {
  const { flank, mane } = hide;
  const line = way(points);
  // The leg narrows from `thick` at the shoulder to half of it at 0.7 of its length, then widens
  // to 0.62 at the foot. For 0.1 that is 0.1, 0.05 and 0.062.
  const half = (t: number) => thick * (1 - 0.5 * ease(0, 0.7, t) + 0.12 * ease(0.75, 1, t));
  // Outwards is the direction of the leg turned clockwise by 90 degrees in the picture, so a leg
  // that runs straight down has its flames on the left. The order of the points decides the side.
  // No part of the leg may run exactly along z, as this direction would then be zero.
  addBody(stage, line, half, (_, { x, y }) => new Vector3(y, -x, 0).normalize(), hide);
  const foot = line.getPointAt(1);
  const forward = line.getTangentAt(1);
  const heading = (Math.atan2(forward.y, forward.x) * 180) / Math.PI;
  // The scale of this frame is `thick`, so the toes and claws below are measured in thicknesses of
  // the leg.
  const at = place(foot.x, foot.y, foot.z + thick * 0.2, { turn: [0, 0, heading], size: thick });
  // Four toes spread forwards, and the fifth, at 150 degrees, points back and is smaller. Every
  // second toe is moved forward in z, so that neighbours do not run into each other.
  for (const [i, lean] of [-58, -20, 18, 56, 150].entries()) {
    const toe = within(at, place(0, 0, (i % 2) * 0.16, { turn: [0, 0, lean], size: i === 4 ? 0.7 : 1 }));
    stage.add(
      scaled,
      tinted(
        rod(
          [
            [0, 0, 0],
            [0.5, 0.06, 0.3],
            [1, 0, 0.1],
          ],
          (t) => 0.3 - 0.08 * t,
          { along: 14, around: 12 },
        ),
        () => flank,
      ),
      toe,
    );
    stage.add(
      ivory,
      rod(
        [
          [0.9, 0, 0.12],
          [1.3, 0.04, 0.2],
          [1.72, -0.16, 0],
        ],
        (t) => 0.21 * (1 - t) ** 0.8 + 0.01,
        { along: 14, around: 12 },
      ),
      toe,
    );
  }
  const knee = line.getPointAt(0.45);
  const back = line.getTangentAt(0.45).negate();
  const away = (Math.atan2(back.y, back.x) * 180) / Math.PI;
  for (const [i, lean] of [-30, 0, 30].entries()) {
    // Length and width already contain `thick`, so the lock is later only moved to the knee and
    // not scaled. The middle one is 3.4 times `thick` long, the outer two 2.9 times.
    const lock = leaf(
      scroll(0, 0, away + lean, thick * (3.4 - 0.5 * Math.abs(lean / 30)), 40, { late: 1.4 }),
      (t) => thick * 0.42 * (0.25 + 0.75 * Math.sin(Math.PI * (0.15 + 0.85 * t))),
      { thick: 0.35, ridge: 0.4, along: 16, around: 12 },
    );
    const dyed = tinted(lock, (spot) =>
      mane[0].clone().lerp(mane[1], ease(0.8, 3, Math.hypot(spot.x, spot.y) / thick)),
    );
    stage.add(scaled, dyed, place(knee.x, knee.y, knee.z - 0.02 + i * 0.01));
  }
}

/** A tuft of flames at the end of the tail. `long` is its length. */
export function addTuft(stage: Stage, line: CatmullRomCurve3, long: number, { mane }: Hide): void {
  const end = line.getPointAt(1);
  const forward = line.getTangentAt(1);
  const heading = (Math.atan2(forward.y, forward.x) * 180) / Math.PI;
  const locks = [
    [-30, 0.56],
    [28, 0.62],
    [-13, 0.78],
    [0, 1],
  ] as const;
  // Each lock lies 0.006 in front of the one before, so the longest, which comes last and runs
  // straight on from the tail, covers the roots of the others.
  for (const [i, [lean, part]] of locks.entries()) {
    const lock = leaf(
      scroll(0, 0, heading + lean, long * part, 24 - 1.1 * lean, { late: 1.3 }),
      (t) => long * 0.12 * Math.sin(Math.PI * (0.16 + 0.84 * t)) ** 1.1 + 0.001,
      { thick: 0.45, ridge: 0.4, along: 20, around: 16 },
    );
    const dyed = tinted(lock, ({ x, y }) => mane[0].clone().lerp(mane[1], ease(0.15, 0.8, Math.hypot(x, y) / long)));
    stage.add(scaled, dyed, place(end.x, end.y, end.z + i * 0.006));
  }
}

/** Scales for the head, in the colours of back and flank. */
function headScales({ back, flank }: Hide): BufferGeometry[] {
  const scale = leaf(
    [
      [0, -0.6, 0],
      [0, 0.1, 0.2],
      [0, 0.8, 0.05],
    ],
    (t) => 0.6 * Math.sin(Math.PI * (0.2 + 0.78 * t)) ** 0.6,
    { thick: 0.2, ridge: 0.3, along: 8, around: 12 },
  );
  return [back, flank].map((color) =>
    tinted(scale.clone(), ({ y }) => color.clone().lerp(new Color('#ffc850'), ease(0.5, 0.85, y) * 0.5)),
  );
}

/**
 * Covers a finished head with scales. Each takes its position and angle from the nearest vertex of `skin`. Eyes, lips
 * and nose stay free.
 */
function plateHead(stage: Stage, skin: BufferGeometry, hide: Hide): void {
  const shades = headScales(hide);
  const { position, normal } = skin.attributes;
  // Finds the vertex nearest to the viewer within 0.014 of a point in the picture, that is, the
  // one with the largest z. It returns undefined where the skin has no vertex so close, and the
  // scale is then left out.
  const near = (x: number, y: number): number | undefined => {
    let best: number | undefined;
    for (let i = 0; i < position!.count; i++) {
      if (Math.hypot(position!.getX(i) - x, position!.getY(i) - y) > 0.014) continue;
      if (best === undefined || position!.getZ(i) > position!.getZ(best)) best = i;
    }
    return best;
  };
  // The distance from a point to the segment between two ends. The clamp keeps the nearest point
  // on the segment; the ends must differ, because their squared distance is the divisor.
  const fromLine = (x: number, y: number, [ax, ay]: [number, number], [bx, by]: [number, number]) => {
    const t = clamp(((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / ((bx - ax) ** 2 + (by - ay) ** 2));
    return Math.hypot(x - mix(ax, bx, t), y - mix(ay, by, t));
  };
  let column = 0;
  // Columns run from the back of the head to the snout. The scales shrink from 0.062 to 0.04 on
  // the way, and the steps in both directions shrink with them. Odd columns start half a step
  // higher.
  for (let x = 0.27; x > -0.72; column++) {
    const size = mix(0.062, 0.04, ease(0.05, -0.5, x));
    for (let y = -0.3 + (column % 2) * size * 0.55; y < 0.34; y += size * 1.1) {
      // Keeps three places free: an ellipse around the eye, a strip along the brow and a strip
      // along the upper lip. The two segments repeat the ends of the brow and lip lumps in
      // addHead, so they must move with them.
      const free =
        Math.hypot((x + 0.31) / 0.15, (y - 0.085) / 0.085) > 1 &&
        fromLine(x, y, [-0.46, 0.13], [-0.02, 0.27]) > 0.06 &&
        fromLine(x, y, [-0.85, -0.05], [-0.3, -0.09]) > 0.05;
      // The search goes through all vertices of the skin, so it is made only for places that can
      // take a scale.
      const corner = free ? near(x, y) : undefined;
      if (corner === undefined) continue;
      const out = new Vector3().fromBufferAttribute(normal!, corner);
      // Leaves out places at the rim that hardly face the viewer. It also keeps `along` from
      // becoming zero, which would happen if the normal pointed exactly along x.
      if (out.z < 0.2) continue;
      // The x axis laid flat on the surface. Scales point along it, away from the snout, since the
      // head looks left.
      const along = new Vector3(1, 0, 0).addScaledVector(out, -out.x).normalize();
      const stand = new Matrix4()
        .makeBasis(new Vector3().crossVectors(along, out), along, out)
        .scale(new Vector3(size, size * 0.94, size * 0.65))
        .setPosition(new Vector3().fromBufferAttribute(position!, corner));
      stage.add(scaled, shades[y > 0.02 ? 0 : 1]!, stand);
    }
    x -= size * 0.8;
  }
}

/** Scales on the cheek of a head at the same place, because a large one looks bare without them. */
export function addCheek(stage: Stage, at: Matrix4, hide: Hide): void {
  const shades = headScales(hide);
  // The height of the front half of an ellipsoid above a point. Outside its outline the result is
  // minus infinity, so that the larger of two domes wins without a special case.
  const dome = (x: number, y: number, [midX, midY, midZ]: Point, [wide, tall, deep]: Point) => {
    const left = 1 - ((x - midX) / wide) ** 2 - ((y - midY) / tall) ** 2;
    return left > 0 ? midZ + deep * Math.sqrt(left) : Number.NEGATIVE_INFINITY;
  };
  // Two domes stand in for the clay: the skull has the size used in addHead, while the cheek is up
  // to 0.02 larger than its lump there. Changes to those lumps need the same change here.
  const height = (x: number, y: number) =>
    Math.max(dome(x, y, [0.02, 0, 0], [0.3, 0.25, 0.23]), dome(x, y, [0.04, -0.12, 0.14], [0.19, 0.17, 0.11]));
  for (let column = 0; column < 9; column++) {
    for (let row = 0; row < 9; row++) {
      const [x, y] = [0.25 - column * 0.05, -0.25 + (row + (column % 2) / 2) * 0.066];
      const z = height(x, y);
      // Leaves the brow and the eye free.
      if (z < 0.05 || (x < -0.02 && y > 0.0) || y > 0.17) continue;
      // Compares the height with that of two neighbours 0.01 away, which gives the direction of
      // the normal. A neighbour outside both domes makes it infinite, and the scale at that edge
      // is dropped.
      const slope = new Vector3(height(x - 0.01, y) - z, height(x, y - 0.01) - z, 0.01);
      if (!Number.isFinite(slope.x + slope.y)) continue;
      const normal = slope.normalize();
      const along = new Vector3(1, 0, 0).addScaledVector(normal, -normal.x).normalize();
      const stand = new Matrix4()
        .makeBasis(new Vector3().crossVectors(along, normal), along, normal)
        .scale(new Vector3(0.062, 0.058, 0.04))
        .setPosition(x, y, z);
      stage.add(scaled, shades[y > 0.02 ? 0 : 1]!, within(at, stand));
    }
  }
}

/**
 * The head, about one unit long and facing left, with the end of the neck at the origin. `plated` covers it with
 * scales.
 */
export function addHead(stage: Stage, at: Matrix4, hide: Hide, plated = false): void {
  const { back, flank, belly, mane } = hide;
  // Everything below is placed in the head's own coordinates, and this stage carries it to its
  // final place.
  const there = stage.at(at);
  const [green, dark, light, gilt] = [flank, back, belly, new Color('#ffb83c')].map(
    (color) => `#${color.getHexString()}`,
  ) as [string, string, string, string];
  // Gives a lump and its mirror image at z = 0. Only `at` and `to` are mirrored, so a lump with a
  // `turn` would keep the same turn on both sides.
  const twice = (lump: Lump): Lump[] => {
    const over = ([x, y, z]: Point): Point => [x, y, -z];
    return [lump, { ...lump, at: over(lump.at), ...(lump.to && { to: over(lump.to) }) }];
  };
  const upper = clay(
    [
      { at: [0.02, 0, 0], size: [0.3, 0.25, 0.23], color: dark },
      { at: [-0.2, 0.1, 0], size: [0.24, 0.16, 0.19], color: dark },
      { at: [-0.2, 0.02, 0], to: [-0.74, 0.03, 0], size: 0.165, end: 0.115, color: green, soft: 0.14 },
      // The nose has a raised tip and three folds.
      { at: [-0.79, 0.09, 0], size: [0.12, 0.1, 0.13], color: green, soft: 0.08 },
      ...[-0.44, -0.54, -0.64].map((x) => ({
        at: [x, 0.15, 0] as Point,
        size: [0.035, 0.035, 0.1] as Point,
        color: dark,
        soft: 0.05,
      })),
      ...twice({ at: [-0.83, 0.12, 0.085], size: 0.062, color: green, soft: 0.04 }),
      ...twice({ at: [-0.885, 0.125, 0.12], size: [0.036, 0.026, 0.04], color: '#3a0a10', soft: 0.02, carve: true }),
      ...twice({ at: [-0.85, -0.05, 0.07], to: [-0.3, -0.09, 0.15], size: 0.036, end: 0.04, color: gilt, soft: 0.03 }),
      ...twice({ at: [0.04, -0.12, 0.14], size: [0.17, 0.15, 0.1], color: green, soft: 0.08 }),
      // A heavy brow over the eye socket.
      ...twice({ at: [-0.3, 0.09, 0.2], size: [0.11, 0.065, 0.07], color: '#4a1408', soft: 0.03, carve: true }),
      ...twice({ at: [-0.46, 0.13, 0.13], to: [-0.02, 0.27, 0.17], size: 0.042, end: 0.06, color: gilt, soft: 0.04 }),
    ],
    [1, 0.42, 0.34],
    150,
  );
  const jaw = clay(
    [
      { at: [0.06, -0.16, 0], to: [-0.3, -0.33, 0], size: 0.13, end: 0.095, color: green },
      { at: [-0.3, -0.34, 0], to: [-0.64, -0.4, 0], size: 0.09, end: 0.07, color: light, soft: 0.08 },
      { at: [-0.67, -0.39, 0], size: [0.08, 0.065, 0.09], color: light, soft: 0.06 },
      ...twice({ at: [-0.14, -0.23, 0.1], to: [-0.66, -0.35, 0.06], size: 0.03, color: gilt, soft: 0.03 }),
    ],
    [0.8, 0.52, 0.2],
    120,
  );
  there.add(scaled, upper);
  // Reads the finished surface of the upper head, so the jaw gets no scales.
  if (plated) plateHead(there, upper, hide);
  there.add(scaled, jaw);
  there.add(mouth, ball(1, 24), place(-0.24, -0.19, 0, { turn: [0, 0, 14], size: [0.3, 0.13, 0.1] }));
  // The tongue, with a curled tip.
  const tongue: Point[] = [
    [-0.2, -0.25, 0.02],
    [-0.48, -0.3, 0.04],
    [-0.68, -0.26, 0.04],
    [-0.8, -0.32, 0.04],
  ];
  there.add(
    mouth,
    rod(tongue, (t) => 0.05 * (1 - t) + 0.014),
  );
  // One fang serves both rows. It is about 0.15 long and hangs down from its root; the second
  // number of each pair below stretches it.
  const fang = rod(
    [
      [0, 0.02, 0],
      [0.008, -0.06, 0.008],
      [0.035, -0.13, 0],
    ],
    (t) => 0.03 * (1 - t) ** 0.8 + 0.002,
    { along: 12, around: 10 },
  );
  for (const [x, long] of [
    [-0.8, 1.25],
    [-0.68, 0.6],
    [-0.58, 0.7],
    [-0.48, 0.55],
    [-0.39, 0.45],
  ] as const) {
    // The roots follow the lip: from x = -0.8 to x = -0.39 they sink from -0.078 to about -0.103
    // and move outwards from 0.095 to 0.136.
    there.add(ivory, fang, place(x, -0.075 - (x + 0.85) * 0.06, 0.095 + (x + 0.8) * 0.1, { size: [1, long, 1] }));
  }
  for (const [x, long] of [
    [-0.63, 1.05],
    [-0.52, 0.5],
    [-0.43, 0.55],
    [-0.34, 0.4],
  ] as const) {
    // The half turn makes the fang point upwards but would also reverse its bend. The negative x
    // size undoes that, so the lower fangs curve back like the upper ones.
    there.add(ivory, fang, place(x, -0.335 + (x + 0.63) * 0.2, 0.08, { turn: [0, 0, 180], size: [-1, long, 1] }));
  }
  there.add(iris, ball(0.07, 24), place(-0.3, 0.09, 0.15, { size: [1.2, 0.8, 0.7] }));
  // The front of the pupil is at 0.185 + 0.034 * 0.6, or about 0.205, just ahead of the iris at
  // 0.199. If it lay deeper, the iris would swallow it.
  there.add(pupil, ball(0.034, 14), place(-0.315, 0.09, 0.185, { size: [0.5, 1.4, 0.6] }));
  // Antlers.
  for (const z of [-0.08, 0.12]) {
    const antler: Point[] = [
      [-0.06, 0.24, z],
      [0.1, 0.48, z + 0.03],
      [0.34, 0.66, z + 0.04],
      [0.62, 0.7, z],
    ];
    there.add(
      ivory,
      rod(antler, (t) => 0.055 * (1 - t) ** 0.7 + 0.006, { around: 14 }),
    );
    there.add(
      ivory,
      rod(
        [
          [0.12, 0.5, z + 0.03],
          [0.14, 0.66, z + 0.03],
          [0.22, 0.8, z + 0.02],
        ],
        (t) => 0.034 * (1 - t) + 0.005,
        { along: 20 },
      ),
    );
  }
  // A mane that is blown back, whiskers and a beard.
  for (let i = 0; i < 17; i++) {
    // Goes from the top of the head to the throat: the heading falls from 62 to -88 degrees, and
    // the locks are longest at t = 0.4. Three depths in turn keep neighbouring locks from cutting
    // through each other.
    const t = i / 16;
    const heading = 62 - 150 * t;
    const lock = leaf(
      scroll(0.04 + 0.08 * Math.sin(t * 3), 0.24 - 0.52 * t, heading, 0.56 - 0.22 * Math.abs(t - 0.4), 50 - 70 * t, {
        late: 1.4,
        z: 0.1 - (i % 3) * 0.07,
        rise: 0.05,
      }),
      (k) => 0.075 * (0.2 + 0.8 * Math.sin(Math.PI * (0.12 + 0.88 * k)) ** 0.9),
      { thick: 0.35, ridge: 0.4, along: 24, around: 16 },
    );
    there.add(
      scaled,
      tinted(lock, (spot) => mane[0].clone().lerp(mane[1], ease(0.28, 0.75, Math.hypot(spot.x - 0.1, spot.y)))),
    );
  }
  for (let i = 0; i < 4; i++) {
    const lock = leaf(
      scroll(-0.56 + i * 0.14, -0.46 + i * 0.05, -100 + i * 12, 0.26 - i * 0.02, 60, { late: 1.3, z: 0.02 }),
      (k) => 0.045 * Math.sin(Math.PI * (0.15 + 0.85 * k)),
      { thick: 0.35, along: 16, around: 12 },
    );
    // The limits fall from -0.45 to -0.75, so the second colour comes in towards the lower tips of
    // the beard.
    there.add(
      scaled,
      tinted(lock, (spot) => mane[0].clone().lerp(mane[1], ease(-0.45, -0.75, spot.y))),
    );
  }
  // The one whisker starts beside the nose on the visible side and thins out from 0.027 to 0.005.
  // The remainder of 0.005 keeps its end from vanishing.
  there.add(
    gold,
    rod(scroll(-0.84, 0.02, 150, 0.75, -330, { late: 1.5, z: 0.12, steps: 24 }), (t) => 0.022 * (1 - t) + 0.005, {
      along: 60,
    }),
  );
}
