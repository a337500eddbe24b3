/**
 * A point of the face from the model: `x` and `y` from 0 to 1 across the picture, `z` in the scale of `x`, growing away
 * from the camera.
 */
export interface FacePoint {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/** Position and rotation of a head in the picture. */
export interface HeadPose {
  /** The point between the eyes, in pixels. */
  readonly x: number;
  readonly y: number;
  /** The distance between the eyes in pixels, corrected for the rotation of the head. */
  readonly size: number;
  /** In radians, like the others. Positive: tilted clockwise. */
  readonly roll: number;
  /** Positive: turned to the right edge of the picture. */
  readonly yaw: number;
  /** Positive: looking down. */
  readonly pitch: number;
}

/**
 * The model's points for the inner and outer corner of each eye. The left eye is the one at the left edge of the
 * picture.
 */
const leftEye = [33, 133];
const rightEye = [263, 362];
/** Pairs of points on opposite sides of the face. Several pairs even out errors in `z`. */
const across = [
  [33, 263],
  [133, 362],
  [127, 356],
  [234, 454],
] as const;
const forehead = 10;
const chin = 152;
/** On a face that looks straight ahead, the chin lies a little behind the forehead. */
const restingPitch = 0.19;

export function headPose(face: readonly FacePoint[], width: number, height: number): HeadPose {
  const point = (index: number) => {
    const { x, y, z } = face[index]!;
    return { x: x * width, y: y * height, z: z * width };
  };
  const middle = (indices: readonly number[]) => mean(indices.map(point));
  const left = middle(leftEye);
  const right = middle(rightEye);
  const eyes = mean([left, right]);
  const side = { x: 0, y: 0, z: 0 };
  for (const [from, to] of across) {
    const [a, b] = [point(from), point(to)];
    side.x += b.x - a.x;
    side.y += b.y - a.y;
    side.z += b.z - a.z;
  }
  const top = point(forehead);
  const bottom = point(chin);
  const yaw = Math.atan2(side.z, Math.hypot(side.x, side.y));
  return {
    x: eyes.x,
    y: eyes.y,
    size: Math.hypot(right.x - left.x, right.y - left.y) / Math.max(Math.cos(yaw), 0.4),
    roll: Math.atan2(side.y, side.x),
    yaw,
    pitch: Math.atan2(bottom.z - top.z, Math.hypot(bottom.x - top.x, bottom.y - top.y)) - restingPitch,
  };
}

function mean(points: readonly FacePoint[]): FacePoint {
  const sum = { x: 0, y: 0, z: 0 };
  for (const { x, y, z } of points) {
    sum.x += x / points.length;
    sum.y += y / points.length;
    sum.z += z / points.length;
  }
  return sum;
}
