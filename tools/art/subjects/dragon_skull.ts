/*
 * Models the bare skull as one sculpture by adding and carving rounded volumes, and supplies the
 * mouth lining and the eyeballs that go inside it. The head reads the eye position, gaze, brow,
 * cheek and lips from here too, to place its eyes, colour the skin and keep scales off these
 * features. Moving one of them therefore moves what depends on it.
 */
import { type BufferGeometry, Color, SphereGeometry, Vector3 } from 'three';
import { blend } from '../studio/locks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { type Point, vector } from '../studio/places.ts';
import { egg, type Knot, roll, Sculpture } from '../studio/sculpture.ts';
import { tinted } from '../studio/shapes.ts';

// +z is the muzzle and +y the top. Only the half with x > 0 is modelled.

export const eyeAt: Point = [0.39, 0.44, 0.3];
/**
 * Shared by the lids and the eyeball, so that the lids keep hugging the ball when it is resized.
 */
const eyeSize = 0.175;
/**
 * Has to be of unit length, because the lids and the highlight are offset along it by plain
 * distances. It belongs to the eye at x > 0; the other eye flips x.
 */
export const gaze = new Vector3(0.74, 0.05, 0.6).normalize();

/**
 * The features made with `roll` are used twice: as volumes of the skull and as functions that tell
 * how far a position is from them.
 */
export const brow = roll([
  [0.1, 0.5, 0.62, 0.05],
  [0.22, 0.61, 0.5, 0.1],
  [0.42, 0.7, 0.3, 0.11],
  [0.58, 0.79, -0.04, 0.08],
  [0.66, 0.94, -0.3, 0.02],
]);
export const cheek = roll([
  [0.22, 0.2, 0.74, 0.06],
  [0.42, 0.2, 0.44, 0.085],
  [0.57, 0.28, 0.06, 0.09],
  [0.62, 0.42, -0.26, 0.04],
]);
/** Raised over the fang. */
export const upperLip = roll([
  [0, 0.03, 1.14, 0.07],
  [0.2, 0.02, 1.07, 0.07],
  [0.33, 0.1, 0.86, 0.06],
  [0.37, 0.12, 0.62, 0.055],
  [0.43, 0.03, 0.35, 0.06],
  [0.49, -0.08, 0.08, 0.06],
  [0.5, -0.2, -0.08, 0.05],
]);
/**
 * Starts almost where the upper lip ends, so that the two meet in the corner of the mouth.
 */
export const lowerLip = roll([
  [0.5, -0.2, -0.06, 0.05],
  [0.43, -0.3, 0.12, 0.045],
  [0.34, -0.4, 0.45, 0.045],
  [0.2, -0.43, 0.8, 0.05],
  [0, -0.42, 0.95, 0.055],
]);

/** An arc on the eyeball, seen from the front. Its outer corner is raised. */
const lid = (from: number, to: number, width: number, tall: number): Knot[] =>
  Array.from({ length: 7 }, (_, i) => {
    // Angle 0 is the outer corner and a quarter turn is the top. Seven knots are spread evenly
    // with both ends included.
    const angle = mix(from, to, i / 6);
    const across = new Vector3(0, 1, 0).cross(gaze).normalize();
    const [u, v] = [Math.cos(angle) * 0.95, Math.sin(angle) * tall + 0.2 * Math.cos(angle)];
    // The last step lifts the flat arc onto the ball. Near the corners little depth is left, for
    // example 0.048 at angle 3.2 with `tall` = 0.5; the floor of 0.05 holds the knot in front and
    // the root real.
    const { x, y, z } = vector(eyeAt)
      .addScaledVector(across, u * eyeSize)
      .addScaledVector(gaze.clone().cross(across), v * eyeSize)
      .addScaledVector(gaze, Math.sqrt(Math.max(0.05, 1 - u * u - v * v)) * eyeSize);
    // Thickest in the middle and 55% of that at both corners.
    return [x, y, z, width * (0.55 + Math.sin((i / 6) * Math.PI) * 0.45)];
  });

export function dragonSkull(): Sculpture {
  // The order matters: the nostrils are carved after the nose exists, and the eye sockets before
  // brows and lids are added, which would otherwise be cut away with them.
  const skull = new Sculpture()
    .add(
      0.25,
      egg([0, 0.36, -0.38], [0.5, 0.42, 0.6]),
      roll([
        [0.1, 0.24, 0.1, 0.3],
        [0.13, 0.2, 0.55, 0.22],
        [0.15, 0.2, 0.92, 0.19],
      ]),
    )
    .add(0.16, egg([0.4, 0.08, -0.12], [0.2, 0.26, 0.34]))
    .add(0.08, cheek)
    // The bridge of the nose, the nose and the nostrils.
    .add(
      0.1,
      roll([
        [0, 0.62, 0.12, 0.12],
        [0, 0.5, 0.42, 0.09],
        [0, 0.4, 0.75, 0.09],
        [0, 0.42, 0.98, 0.12],
      ]),
    )
    .add(0.08, egg([0, 0.36, 1.08], [0.17, 0.14, 0.14]), egg([0.2, 0.34, 1], [0.14, 0.14, 0.17], -0.3))
    .add(
      0.05,
      roll([
        [0.1, 0.42, 1.1, 0.035],
        [0.2, 0.5, 1.03, 0.045],
        [0.31, 0.44, 0.92, 0.045],
        [0.33, 0.32, 0.86, 0.03],
      ]),
    )
    .carve(0.05, egg([0.215, 0.35, 1.15], [0.07, 0.07, 0.12], 0.2))
    .carve(0.08, egg([0.49, 0.44, 0.38], [0.19, 0.16, 0.2]))
    .add(0.06, brow)
    .add(0.025, roll(lid(-0.1, 3.2, 0.045, 0.5)), roll(lid(3.2, 6.2, 0.03, 0.8)))
    .add(0.05, upperLip)
    // The jaw, with a protruding chin.
    .add(
      0.12,
      roll([
        [0.4, -0.12, -0.25, 0.16],
        [0.38, -0.34, 0.08, 0.12],
        [0.29, -0.5, 0.45, 0.1],
        [0.16, -0.56, 0.78, 0.1],
        [0, -0.56, 0.88, 0.11],
      ]),
    )
    .add(0.1, egg([0, -0.56, 0.4], [0.27, 0.07, 0.5], 0.28), egg([0, -0.64, 0.82], [0.14, 0.12, 0.13]))
    .add(0.04, lowerLip);
  // Folds across the muzzle.
  for (let i = 0; i < 4; i++) {
    // The four folds sit at z = 0.5 to 0.845, and their crests sink with the slope of the nose.
    const z = 0.5 + i * 0.115;
    skull.add(
      0.03,
      roll([
        [0, 0.52 - i * 0.025, z, 0.035],
        [0.14, 0.47 - i * 0.02, z + 0.03, 0.038],
        [0.27, 0.33, z - 0.03, 0.018],
      ]),
    );
  }
  return skull;
}

/** The inside of the mouth. */
export const gullet = (): BufferGeometry =>
  new Sculpture()
    .add(
      0.1,
      roll([
        [0.1, 0.06, -0.2, 0.26],
        [0.14, 0.08, 0.9, 0.17],
      ]),
      roll([
        [0.1, -0.26, -0.2, 0.25],
        [0.12, -0.5, 0.72, 0.12],
      ]),
    )
    .shape([-0.6, -0.8, -0.6], [0.6, 0.5, 1.2], 0.03);

/** A bright iris with rays, a slit pupil and a dark rim. It looks along +z. */
export function eyeball(bright: Color, deep: Color): BufferGeometry {
  const [night, rim] = [new Color('#0a0002'), deep.clone().multiplyScalar(0.25)];
  // The quarter turn brings the poles of the sphere onto the z axis, so its closest vertices fall
  // on the iris, where the pattern is finest.
  return tinted(new SphereGeometry(eyeSize, 120, 90).rotateX(turn / 4), ({ x, y, z }) => {
    // The angle from the line of sight. Rounding can put z just above the radius, where `acos`
    // would give NaN.
    const away = Math.acos(Math.min(1, z / eyeSize));
    if (away > 1) return night;
    const ray = Math.sin(Math.atan2(y, x) * 22) * 0.5 + 0.5;
    // Half the width of the slit at this height: 0.17 of the radius in the middle, closing at 0.62
    // of the radius above and below. The small addition prevents a division by zero beyond that.
    const half = 0.17 * Math.sqrt(Math.max(0, 1 - (y / eyeSize / 0.62) ** 2)) + 1e-3;
    const iris = blend(blend(bright, deep, away / 0.75 + ray * 0.3 - 0.1), rim, ease(0.72, 0.98, away));
    // The second factor ends the pupil inside the iris, so the slit cannot run into the rim.
    return blend(iris, night, ease(1.2, 0.85, Math.abs(x) / eyeSize / half) * ease(0.85, 0.75, away));
  });
}
