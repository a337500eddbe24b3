/*
 * Builds a head in two stages. Skin, scales, mouth, teeth, eyes and jaw curls depend only on coat
 * and detail, so they are modelled once and kept; antlers, mane and whiskers depend on the rest of
 * the pose and are made anew on each call. Most paired parts are described for x > 0 and then
 * mirrored, while the eyes are set one by one and the whiskers are not mirrored at all. Randomness
 * comes from fixed seeds, so the same pose gives the same head.
 */
import { type BufferGeometry, Color, Matrix4, SphereGeometry, Vector3 } from 'three';
import { blend, type Dye, dye, lock, settle, shield } from '../studio/locks.ts';
import type { Look } from '../studio/looks.ts';
import { ease, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, vector, way, within } from '../studio/places.ts';
import type { Knot } from '../studio/sculpture.ts';
import { limb, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { brow, cheek, dragonSkull, eyeAt, eyeball, gaze, gullet, lowerLip, upperLip } from './dragon_skull.ts';

/** White, because the colours come from the vertices. */
export const metal: Look = { color: '#ffffff', metalness: 1, roughness: 0.2 };
/**
 * Not white, so it dims the vertex colours of the locks a little, red the least.
 */
export const lacquer: Look = {
  color: '#c8bcbc',
  metalness: 0.7,
  roughness: 0.3,
  clearcoat: 0.35,
  clearcoatRoughness: 0.06,
};
export const ivory: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.28,
  clearcoat: 1,
  clearcoatRoughness: 0.08,
  emissive: '#ffd8a8',
  emissiveIntensity: 0.16,
};
const eye: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.15,
  clearcoat: 0.6,
  clearcoatRoughness: 0.02,
  emissive: '#ffffff',
  emissiveIntensity: 0.55,
};
const flesh: Look = { color: '#ffffff', metalness: 0, roughness: 0.36, specularIntensity: 0.6, clearcoat: 0.25 };

/** The colours of a dragon. */
export interface Coat {
  /** The metal of the body, and the lighter one of brows, whiskers and curls. */
  skin: string;
  pale: string;
  scale: string;
  /** The edges of eyes, lips and nostrils. */
  lining: string;
  mane: Dye;
  /** The shaded back layer of the mane. */
  shade: Dye;
  /**
   * `bright` colours the middle of the iris and `deep` the outside; the dark rim is derived from
   * `deep`.
   */
  iris: readonly [bright: string, deep: string];
  /** The colours of the antlers, from the grooves to the tips. */
  antlers: readonly [groove: string, horn: string];
}

export const imperial: Coat = {
  skin: '#ffba45',
  pale: '#ffe0a0',
  scale: '#ffa83a',
  lining: '#8c0416',
  mane: dye('#8a0820', '#f01c34', '#ff5a30', '#ffba45'),
  shade: dye('#5a0618', '#9c0a24', '#d01a2c', '#c8502a'),
  iris: ['#ffe23a', '#ff8a00'],
  antlers: ['#c8641c', '#fff2d8'],
};

export interface DragonPose {
  coat?: Coat;
  /** The cell size for modelling the skin. Smaller is finer. */
  detail?: number;
  /** The length of mane, beard and whiskers. */
  long?: number;
  /** How far the antlers reach sideways, up and back. Smaller ones fit into tight corners. */
  antlers?: Point;
  /** The phase of the mane in the wind, in radians. */
  blown?: number;
  /** The thickness of antlers and whiskers. Higher for small pictures. */
  bold?: number;
}

/** Caches the parts that are the same in every pose. */
const models = new Map<string, readonly (readonly [Look, BufferGeometry])[]>();

/** The head of an imperial dragon, about three units long with its mane. It looks along +z. */
export function addDragonHead(stage: Stage, at: Matrix4, pose: DragonPose = {}): void {
  const { coat = imperial, detail = 0.016 } = pose;
  // The key must hold everything that `modelFace` reads. An argument added there but not here
  // would return a face built for another value. Later heads with the same key get the same
  // geometry objects, so changing one in place would change them all.
  const key = JSON.stringify([coat, detail]);
  const face = models.get(key) ?? modelFace(coat, detail);
  models.set(key, face);
  const there = stage.at(at);
  for (const [look, shape] of face) there.add(look, shape);
  // The mirroring is left to the matrix here, so one geometry serves both sides. `modelFace` has
  // no stage to do this and has to build a second geometry instead.
  const both = (look: Look, shape: BufferGeometry) => {
    there.add(look, shape);
    there.add(look, shape, new Matrix4().makeScale(-1, 1, 1));
  };
  addAntlers(both, pose);
  addMane(both, pose);
  addWhiskers((shape) => there.add(metal, shape), pose);
}

function modelFace(coat: Coat, detail: number): [Look, BufferGeometry][] {
  const parts: [Look, BufferGeometry][] = [];
  const mirror = new Matrix4().makeScale(-1, 1, 1);
  const both = (look: Look, shape: BufferGeometry) => {
    const other = shape.clone().applyMatrix4(mirror);
    const { index } = other;
    // Mirroring turns the triangles inside out, so two corners of each are swapped: 0, 1, 2
    // becomes 1, 0, 2. Only the index is rewritten, so shapes passed in need one.
    for (let i = 0; i < (index?.count ?? 0); i += 3) {
      const first = index!.getX(i);
      index!.setX(i, index!.getX(i + 1));
      index!.setX(i + 1, first);
    }
    parts.push([look, shape], [look, other]);
  };
  const [skin, pale, scale, lining] = [coat.skin, coat.pale, coat.scale, coat.lining].map(
    (color) => new Color(color),
  ) as [Color, Color, Color, Color];
  const skull = dragonSkull();
  // The box must enclose the whole skull. It measures 1.7 by 2 by 2.4, so the default detail gives
  // about 106 by 125 by 150 cells.
  const body = skull.shape([-0.85, -0.9, -1.05], [0.85, 1.1, 1.35], detail);
  parts.push([
    metal,
    tinted(body, (spot, facing) => {
      // The lip and eye positions exist only for x > 0, so the distances are measured from the
      // mirrored point.
      const near = new Vector3(Math.abs(spot.x), spot.y, spot.z);
      const inside = spot.z > -0.2 && spot.y < 0.16 && spot.y > -0.55;
      // Points to an axis through the mouth at y = -0.2. Skin that faces this axis is the inner
      // wall of the mouth and gets the lining colour, while outer skin at the same height faces
      // away.
      const towards = new Vector3(-spot.x, -0.2 - spot.y, 0).normalize();
      const mouth = inside ? ease(0.3, 0.6, towards.dot(facing)) : 0;
      const lid = ease(0.27, 0.19, near.distanceTo(vector(eyeAt)));
      const nostril = ease(0.13, 0.07, near.distanceTo(new Vector3(0.215, 0.35, 1.1)));
      const lip = Math.min(upperLip(near.x, near.y, near.z), lowerLip(near.x, near.y, near.z));
      // A band beside the lips rather than on them: it is strongest between 0.024 and 0.045 from
      // the nearer lip and gone below 0.012 and above 0.062.
      const line = 0.9 * ease(0.012, 0.024, lip) * ease(0.062, 0.045, lip);
      return blend(blend(skin, pale, ease(0.3, 0.8, spot.y)), lining, Math.max(lid, nostril, mouth, line) * 0.92);
    }),
  ]);
  // Rows of scales on temple and cheek. Rays find their positions on the skin, and smooth features stay free.
  const [one, dice] = [shield(5), seeded(7)];
  for (let row = -5; row < 16; row++) {
    for (let column = 0; column < 34; column++) {
      const z = 0.5 - row * 0.075;
      // The angle runs from the crown, at 0, down to the throat. The remainder of a negative odd
      // row is -1, so without `abs` row -5 would start at -0.0475, on the side that the mirroring
      // fills.
      const angle = (column + Math.abs(row % 2) / 2) * 0.095;
      const out = new Vector3(Math.sin(angle), Math.cos(angle), 0);
      const from = new Vector3(0, 0.15, z).addScaledVector(out, 1.3);
      const spot = skull.hit(from, out.clone().negate(), 1.2);
      // Hits beyond the middle are dropped because `both` supplies them; the small tolerance keeps
      // scales on the centre line. The last test leaves the front of the face bare except under
      // the jaw.
      if (!spot || spot.x < -0.01 || (spot.z > 0.2 && spot.y > -0.42)) continue;
      const normal = skull.normal(spot);
      const free = Math.min(...[brow, cheek, upperLip, lowerLip].map((part) => part(spot.x, spot.y, spot.z)));
      // Scales stay 0.035 away from brows, cheekbones and lips, and 0.27 from the eye's centre.
      // Where the skin turns more than about 72 degrees from the ray, a scale would stand on a
      // steep flank, so it is skipped too.
      if (free < 0.035 || spot.distanceTo(vector(eyeAt)) < 0.27 || normal.dot(out) < 0.3) continue;
      const forward = new Vector3(out.x * 0.2, out.y * 0.2, -1);
      // `dice` is drawn only for scales that pass the tests, so changing a test also changes the
      // colours of the scales after it.
      both(metal, settle(one, spot, normal, forward, 0.05 + 0.012 * ease(0.3, -0.4, z), blend(scale, skin, dice())));
    }
  }
  parts.push([flesh, tinted(gullet(), () => new Color('#5c0412'))]);
  const tongue: Point[] = [
    [0, -0.25, -0.1],
    [0, -0.27, 0.3],
    [0, -0.31, 0.6],
    [0, -0.3, 0.84],
    [0, -0.2, 1.02],
    [0, -0.17, 1.16],
    [0, -0.24, 1.27],
  ];
  const tongueShape = limb(way(tongue), {
    around: 24,
    // The fifth power keeps the tongue broad until near the end: 98% of its width at t = 0.5, 64%
    // at t = 0.9. The 0.002 keeps the tip from shrinking to nothing.
    size: (t) => [0.19 * Math.sqrt(1 - t ** 5) + 0.002, 0.06 * Math.sqrt(1 - t ** 5) + 0.002],
    relief: (_, angle) => -0.5 * Math.exp(-(((angle - turn / 4) / 0.25) ** 2)),
    tint: (t) => blend(new Color('#c01028'), new Color('#ff5a58'), t),
  });
  parts.push([flesh, tongueShape]);
  addTeeth(both);
  for (const side of [1, -1]) {
    // `lookAt` with the origin as target turns local +z to the gaze, which is where the iris sits.
    // It sets only the rotation, so the position follows afterwards.
    const look = new Matrix4()
      .lookAt(new Vector3(gaze.x * side, gaze.y, gaze.z), new Vector3(), new Vector3(0, 1, 0))
      .setPosition(eyeAt[0] * side, eyeAt[1], eyeAt[2]);
    parts.push([eye, eyeball(new Color(coat.iris[0]), new Color(coat.iris[1])).applyMatrix4(look)]);
    const shine = tinted(new SphereGeometry(0.026, 16, 12), () => new Color(3, 3, 2.8));
    // The highlight's centre is about 0.197 from the eye's centre. With its radius of 0.026 it
    // just dips into the ball of 0.175, so it neither floats nor sinks. A change of `eyeSize`
    // needs a change here.
    shine.translate((eyeAt[0] + gaze.x * 0.165) * side, eyeAt[1] + 0.055, eyeAt[2] + gaze.z * 0.165 + 0.035);
    parts.push([eye, shine]);
  }
  both(metal, jawCurl(pale));
  return parts;
}

type Both = (look: Look, shape: BufferGeometry) => void;

function addTeeth(both: Both): void {
  const [root, tip] = [new Color('#ffd89a'), new Color('#fffaf0')];
  // `down` is 1 for teeth that hang and -1 for teeth that stand. The middle point is pushed
  // forward and the tip back, which bends the tooth. The upper fang starts at y = 0.06 and, 0.3
  // long, ends at -0.24.
  const tooth = ([x, y, z]: Point, long: number, thick: number, down: number, [aside, out] = [0, 0]) => {
    const points: Point[] = [
      [x, y, z],
      [x + aside * 0.5, y - down * long * 0.55, z + out * 0.5 + 0.1 * long],
      [x + aside, y - down * long, z + out - 0.08 * long],
    ];
    const size = (t: number): [number, number] => {
      const half = thick * Math.sqrt(1 - t) + 0.002;
      return [half, half];
    };
    const tint = (t: number) => blend(root, tip, t * 2);
    both(ivory, limb(way(points), { up: [0, 0, 1], along: 12, around: 12, size, tint }));
  };
  tooth([0.27, 0.06, 0.93], 0.3, 0.062, 1, [0.03, 0.02]);
  tooth([0.225, -0.43, 0.73], 0.27, 0.055, -1, [0.05, 0.03]);
  const upper: Point[] = [
    [0.07, 0, 1.1],
    [0.17, 0, 1.05],
    [0.36, 0.08, 0.72],
    [0.39, 0.06, 0.56],
    [0.42, 0, 0.4],
    [0.45, -0.05, 0.25],
  ];
  for (const [i, spot] of upper.entries()) tooth(spot, i < 2 ? 0.1 : 0.13, 0.04, 1);
  const lower: Point[] = [
    [0.06, -0.42, 0.93],
    [0.16, -0.42, 0.86],
    [0.32, -0.38, 0.52],
    [0.36, -0.35, 0.37],
    [0.4, -0.3, 0.22],
  ];
  for (const spot of lower) tooth(spot, 0.11, 0.036, -1);
}

/** The golden curl at the joint of the jaw. */
function jawCurl(color: Color): BufferGeometry {
  const out = new Vector3(1, 0, 0.3).normalize();
  const x = new Vector3(0, 1, 0).cross(out).normalize();
  const y = out.clone().cross(x);
  const points = Array.from({ length: 18 }, (_, i) => {
    const t = i / 17;
    const angle = 2.6 + t * 1.6 * turn;
    // The spiral winds inwards from 0.2 to 0.028 in 1.6 turns, while the last term below lifts its
    // centre by 0.07 so that the coils stand out from the cheek.
    const radius = 0.2 * (1 - t * 0.86);
    return new Vector3(0.58, -0.05, -0.2)
      .addScaledVector(x, Math.cos(angle) * radius)
      .addScaledVector(y, Math.sin(angle) * radius)
      .addScaledVector(out, t * 0.07);
  });
  const size = (t: number): [number, number] => {
    const half = 0.052 * (0.25 + 0.75 * Math.sin((Math.min(1, t * 1.6 + 0.05) * Math.PI) / 2));
    return [half, half * 1.1];
  };
  return limb(way(points), { up: () => out, along: 70, around: 12, size, tint: () => color });
}

function addAntlers(both: Both, { coat = imperial, antlers = [1, 1, 1], bold = 1 }: DragonPose): void {
  const [groove, horn] = coat.antlers.map((color) => new Color(color)) as [Color, Color];
  // Moves the base of the antlers to the origin, scales there and moves back, so that smaller
  // antlers stay on the skull. At the default size the shifts cancel out. Shortened antlers also
  // come slightly forward.
  const laidBack = within(
    within(place(0, 0.66, -0.1), place(0, 0, 0, { size: antlers })),
    place(0, -0.66, antlers[1] < 1 ? 0.15 : 0.1),
  );
  const branch = (points: Point[], from: number, to: number) => {
    const shape = limb(way(points), {
      along: 60,
      around: 20,
      size: (t) => {
        // Shortened antlers get a higher factor, so that they don't become too thin. The eighth
        // power keeps the taper even and rounds off only the very tip.
        const half = (antlers[1] < 1 ? 1.35 : 1.1) * bold * mix(from, to, t ** 0.8) * Math.sqrt(1 - t ** 8) + 0.001;
        return [half, half];
      },
      up: [1, 0.2, 0.3],
      // Seven lengthwise ridges twist slowly around the branch, and rings near the base fade out
      // by t = 0.35. `tint` repeats the same phases to put the dark colour in the grooves, so
      // change both together.
      relief: (t, angle) =>
        0.07 * Math.cos(angle * 7 + t * 5) + 0.16 * Math.max(0, Math.cos(t * 70)) * ease(0.35, 0, t),
      tint: (t, angle) =>
        blend(
          groove,
          horn,
          t * 1.5 + 0.45 + 0.3 * Math.cos(angle * 7 + t * 5) - 0.5 * Math.max(0, -Math.cos(t * 70)) * ease(0.3, 0, t),
        ),
    });
    both(ivory, shape.applyMatrix4(laidBack));
  };
  const beam: Point[] = [
    [0.14, 0.46, -0.14],
    [0.22, 0.74, -0.17],
    [0.34, 1, -0.26],
    [0.5, 1.32, -0.5],
    [0.64, 1.6, -0.86],
    [0.6, 1.95, -1.12],
  ];
  branch(beam, 0.125, 0.04);
  branch(
    [
      [0.36, 1.05, -0.3],
      [0.42, 1.28, -0.1],
      [0.46, 1.56, -0.06],
    ],
    0.08,
    0.024,
  );
  branch(
    [
      [0.56, 1.42, -0.62],
      [0.74, 1.62, -0.56],
      [0.82, 1.9, -0.62],
    ],
    0.07,
    0.022,
  );
}

const mixed = (one: Dye, other: Dye, part: number): Dye => ({
  from: blend(one.from, other.from, part),
  to: blend(one.to, other.to, part),
  tip: blend(one.tip, other.tip, part),
  edge: blend(one.edge, other.edge, part),
});

/**
 * The mane: a short ruff at the edge of the skull, then longer and darker layers, a beard, and flames above the brows.
 */
function addMane(both: Both, { coat = imperial, long = 1, blown = 0, detail = 0.016 }: DragonPose): void {
  // Coarser skin gets coarser locks, but never below 12: a detail of 0.016 gives 31, and 0.05
  // would give 10 and is raised.
  const fine = Math.max(12, Math.round(0.5 / detail));
  const dice = seeded(7);
  for (let layer = 0; layer < 4; layer++) {
    const deep = layer / 3;
    for (let i = 0; i < 10; i++) {
      const angle = mix(0.25, 2.7, (i + (layer % 2) * 0.5) / 10);
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      // One draw varies direction, length, curl and wave of a lock together. The generator starts
      // afresh on each call, so the locks don't jump between poses that differ only in `blown`.
      const stray = dice() - 0.5;
      const root: Point = [sin * (0.49 - 0.04 * layer), 0.2 + cos * (0.44 - 0.03 * layer), -0.34 - layer * 0.13];
      const direction: Point = [sin * (0.5 + 0.4 * deep), cos * 0.8 + 0.2, -0.8 + 0.14 * layer + stray * 0.25];
      // `long` acts only on the layers behind the ruff. Leaving out `stray`, the last layer
      // measures 1.03 at `long` = 1, and 0.58 like the first at 0.5.
      const length = 0.58 + layer * 0.15 * (2 * long - 1) + stray * 0.25;
      const sway = { curl: 0.75 + stray * 0.5, wave: 4.6 + stray, blown: blown - i * 0.35 - layer * 0.5, detail: fine };
      const colors = mixed(coat.mane, coat.shade, deep);
      both(lacquer, lock(root, direction, [0.15, 1, 0.1], length, 0.12 + layer * 0.018, colors, sway));
    }
  }
  for (let i = 0; i < 5; i++) {
    const root: Point = [0.01 + i * 0.045, -0.62, 0.9 - i * 0.07];
    const sway = { curl: 0.6, wave: 5.6, blown: blown - i * 0.3, detail: fine };
    const length = (0.52 - i * 0.045) * long;
    both(lacquer, lock(root, [0.05 + i * 0.03, -1, -0.1 - i * 0.1], [0, 0, -1], length, 0.085, coat.mane, sway));
  }
  for (let i = 0; i < 7; i++) {
    const root: Point = [0.2 + i * 0.045, -0.58 + i * 0.05, 0.6 - i * 0.12];
    const sway = { curl: 0.6, blown: blown - 1 - i * 0.3, detail: fine };
    both(lacquer, lock(root, [0.25, -0.6, -0.95], [0.1, 1, -0.3], (0.5 + i * 0.04) * long, 0.09, coat.mane, sway));
  }
  const gilt = dye(coat.skin, coat.skin, coat.pale, coat.pale);
  // The fourth number of each entry is used as the length of the lock here, not as a thickness.
  // Neither `long` nor `blown` affects these flames.
  const brows: Knot[] = [
    [0.2, 0.62, 0.5, 0.36],
    [0.3, 0.68, 0.4, 0.44],
    [0.4, 0.73, 0.29, 0.52],
    [0.5, 0.78, 0.14, 0.58],
    [0.57, 0.82, -0.02, 0.6],
  ];
  for (const [i, [x, y, z, length]] of brows.entries()) {
    const direction: Point = [0.25 + i * 0.08, 0.42, -1];
    both(
      metal,
      lock([x, y - 0.03, z], direction, [0.1, 1, 0.1], length, 0.085, gilt, { curl: 0.75, wave: 4.4, detail: fine }),
    );
  }
}

function addWhiskers(
  add: (shape: BufferGeometry) => void,
  { coat = imperial, long = 1, blown = 0, bold = 1 }: DragonPose,
): void {
  const color = new Color(coat.pale);
  const whisker = (points: Point[], phase: number) => {
    const blownAway = points.map(([x, y, z], i): Point => {
      const far = (i / 8) ** 1.5 * 0.16;
      // The second sine subtracts the wave at rest, so `blown` = 0 leaves the listed points
      // unchanged. `far` is 0 at the root, which keeps the whisker fixed to the muzzle.
      return [x, y + far * (Math.sin(blown - i * 0.7 - phase) - Math.sin(-i * 0.7 - phase)), z];
    });
    const shape = rod(blownAway, (t) => 0.052 * bold * (1 - t) ** 0.8 + 0.004, { along: 70, around: 10 });
    add(tinted(shape, () => color));
  };
  const near: Point[] = [
    [0.16, 0.2, 0.86],
    [0.4, 0.17, 0.97],
    [0.58, 0.1, 0.88],
    [0.78, 0.1, 0.56],
    [0.95, 0.26, 0.2],
    [1.15, 0.3, -0.15],
    [1.3, 0.08, -0.38],
    [1.4, -0.08, -0.62],
    [1.46, 0.02, -0.84],
  ];
  const far: Point[] = [
    [-0.33, 0.24, 0.98],
    [-0.46, 0.26, 1.08],
    [-0.52, 0.46, 1.14],
    [-0.5, 0.74, 1.04],
    [-0.56, 0.98, 0.86],
    [-0.74, 1.14, 0.84],
  ];
  // Short whiskers are cut off after fewer points rather than scaled, so the part near the muzzle
  // keeps its course.
  whisker(near.slice(0, long < 0.6 ? 6 : 9), 0);
  whisker(far.slice(0, long < 0.6 ? 4 : 6), 2);
}
