/*
 * Grows hair on a mesh and returns it as one new, indexed geometry with its own normals and
 * colours. Each hair picks a face in proportion to its area, then a point within it, and grows
 * from there in short segments that bend from the skin's normal towards the combed direction. The
 * skin must have normals. One seeded generator supplies all the chance, so an added or reordered
 * draw changes the hairs after it.
 */
import { BufferAttribute, BufferGeometry, type Color, Vector3 } from 'three';
import { mix, seeded } from './numbers.ts';

interface Hair {
  count: number;
  length: number | ((at: Vector3) => number);
  /**
   * Half the width at the root, because the ribbon extends this far to both sides.
   */
  thick?: number;
  /** The direction in which hair lies at a point. A longer vector makes it flatter. */
  comb: (at: Vector3) => Vector3;
  /** The colour of a hair at a point, from its root (0) to its tip (1). */
  dye: (at: Vector3, t: number) => Color;
  seed?: number;
}

/**
 * Segments per hair. A hair has one more pair of points than this.
 */
const joints = 4;

/**
 * Hair on a surface, as thin ribbons. They are lit like the skin below them, because fur would otherwise look like
 * straw.
 */
export function fur(skin: BufferGeometry, { count, length, thick = 0.012, comb, dye, seed = 5 }: Hair): BufferGeometry {
  const dice = seeded(seed);
  const { position, normal } = skin.attributes;
  const { index } = skin;
  const corner = (i: number) => (index ? index.getX(i) : i);
  const [a, b, c] = [new Vector3(), new Vector3(), new Vector3()];
  // Distributes hairs by the area of the faces.
  const sizes: number[] = [];
  let whole = 0;
  for (let i = 0; i < (index?.count ?? position!.count); i += 3) {
    for (const [k, spot] of [a, b, c].entries()) spot.fromBufferAttribute(position!, corner(i + k));
    // The cross product's length is twice the face's area. The factor doesn't matter, because
    // `wanted` is scaled by the same total.
    whole += b.clone().sub(a).cross(c.clone().sub(a)).length();
    sizes.push(whole);
  }
  const positions = new Float32Array(count * (joints + 1) * 2 * 3);
  const [normals, colors] = [positions.slice(), positions.slice()];
  const faces: number[] = [];
  for (let hair = 0; hair < count; hair++) {
    // Finds the first face whose running total reaches `wanted`. With totals 2, 3 and 7, a value
    // of 2.5 selects the second face, and larger faces are hit more often.
    const wanted = dice() * whole;
    let [low, high] = [0, sizes.length - 1];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (sizes[middle]! < wanted) low = middle + 1;
      else high = middle;
    }
    let [u, v] = [dice(), dice()];
    // Folds the far half of the unit square back into the triangle, which keeps the points evenly
    // spread: 0.8 and 0.6 become 0.2 and 0.4.
    if (u + v > 1) [u, v] = [1 - u, 1 - v];
    const blended = (from: typeof position) => {
      for (const [k, spot] of [a, b, c].entries()) spot.fromBufferAttribute(from!, corner(low * 3 + k));
      return a
        .clone()
        .multiplyScalar(1 - u - v)
        .addScaledVector(b, u)
        .addScaledVector(c, v);
    };
    const [root, out] = [blended(position), blended(normal).normalize()];
    const stray = new Vector3(dice() - 0.5, dice() - 0.5, dice() - 0.5).multiplyScalar(0.5);
    // Cloned because `comb` may return a vector that it keeps, and `add` would change it.
    const lie = comb(root).clone().add(stray);
    const long = (typeof length === 'number' ? length : length(root)) * mix(0.6, 1.15, dice());
    const at = root.clone();
    for (let joint = 0; joint <= joints; joint++) {
      const t = joint / joints;
      // The normal's weight falls from 1 to 0.25 along the hair while the combed direction's rises
      // from 0.5 to 1.5, so hair stands up at the root and lies down at the tip.
      const way = out
        .clone()
        .multiplyScalar(1 - 0.75 * t)
        .addScaledVector(lie, 0.5 + t)
        .normalize();
      const side = way.clone().cross(out);
      // A hair that points straight along the normal has no sideways direction, and its ribbon
      // would collapse to a line.
      if (side.lengthSq() < 1e-4) side.set(1, 0, 0);
      side.normalize().multiplyScalar(thick * (1 - 0.92 * t));
      const lit = out.clone().addScaledVector(stray, 0.5).normalize();
      // Varies the brightness in ten steps by the hair's number, without using a draw from `dice`.
      const color = dye(root, t)
        .clone()
        .multiplyScalar(mix(0.9, 1.06, ((hair * 7) % 10) / 9));
      for (const end of [0, 1]) {
        const i = (hair * (joints + 1) * 2 + joint * 2 + end) * 3;
        at.clone()
          .addScaledVector(side, end ? 1 : -1)
          .toArray(positions, i);
        lit.toArray(normals, i);
        color.toArray(colors, i);
      }
      // Moves on only after both points are written, so the first pair sits at the root.
      at.addScaledVector(way, long / joints);
      if (joint === joints) continue;
      const k = hair * (joints + 1) * 2 + joint * 2;
      // Two triangles join this pair of points to the next one. The last joint has no next pair
      // and is skipped above.
      faces.push(k, k + 1, k + 2, k + 2, k + 1, k + 3);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new BufferAttribute(normals, 3));
  geometry.setAttribute('color', new BufferAttribute(colors, 3));
  return geometry.setIndex(faces);
}
