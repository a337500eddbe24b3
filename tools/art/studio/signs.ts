import { BufferGeometry, type Color, Float32BufferAttribute } from 'three';
import { turn } from './numbers.ts';
import type { Point } from './places.ts';
import { surface } from './shapes.ts';

/** A round heart, about two units wide, with its tip at the bottom. `depth` flattens it. */
export function heart(depth = 1, detail = 96): BufferGeometry {
  // Negative inside.
  const inside = (x: number, y: number, z: number) =>
    (x * x + 2.25 * z * z + y * y - 1) ** 3 - x * x * y ** 3 - 0.1125 * z * z * y ** 3;
  return surface(detail, detail, (u, v) => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    const direction: Point = [Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around)];
    let [near, far] = [0, 1.6];
    for (let i = 0; i < 26; i++) {
      const middle = (near + far) / 2;
      const [x, y, z] = direction.map((part) => part * middle) as Point;
      if (inside(x, y + 0.12, z) < 0) near = middle;
      else far = middle;
    }
    return [direction[0] * near, direction[1] * near, direction[2] * near * depth];
  });
}

/** A star with flat facets. `inner` is the radius of its inner corners, and `height` that of its middle. */
export function star(points: number, inner: number, height: number): BufferGeometry {
  const positions: number[] = [];
  const corner = (i: number): Point => {
    const away = i % 2 ? inner : 1;
    const angle = (i / points / 2) * turn;
    return [Math.sin(angle) * away, Math.cos(angle) * away, 0];
  };
  for (let i = 0; i < points * 2; i++) {
    positions.push(0, 0, height, ...corner(i + 1), ...corner(i));
    positions.push(0, 0, -height, ...corner(i), ...corner(i + 1));
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.computeVertexNormals();
  return geometry;
}

/** The outline of a heart. t runs from the notch down one side and up the other. */
export function heartLine(t: number, grow = 1, z = 0): Point {
  const angle = t * turn;
  const x = 16 * Math.sin(angle) ** 3;
  const y = 13 * Math.cos(angle) - 5 * Math.cos(2 * angle) - 2 * Math.cos(3 * angle) - Math.cos(4 * angle);
  return [(x / 14.2) * grow, (y / 13.4 + 0.06) * grow, z];
}

/** A heart-shaped gemstone: rings of facets around a flat top. `tint` returns the colour of each facet. */
export function cutHeart(tint: (facet: number) => Color): BufferGeometry {
  const sides = 18;
  const rings = [
    { grow: 0.5, z: 0.46, shift: 0 },
    { grow: 0.74, z: 0.37, shift: 0.5 },
    { grow: 0.91, z: 0.17, shift: 0 },
    { grow: 1, z: 0, shift: 0.5 },
  ];
  const corner = (ring: number, side: number): Point => {
    const { grow, z, shift } = rings[ring]!;
    return heartLine((((side + shift) / sides) % 1) * 0.998 + 0.001, grow, z);
  };
  const faces: Point[][] = [];
  for (let side = 0; side < sides; side++) {
    faces.push([[0, 0.05, 0.47], corner(0, side + 1), corner(0, side)]);
    for (let ring = 0; ring < 3; ring++) {
      const outer = rings[ring]!.shift ? side + 1 : side;
      faces.push([corner(ring, side), corner(ring, side + 1), corner(ring + 1, outer)]);
      faces.push([corner(ring, side), corner(ring + 1, outer), corner(ring + 1, outer - 1)]);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(faces.flat(2), 3));
  const colors = faces.flatMap((_, i) => Array.from({ length: 3 }, () => tint(i).toArray()));
  geometry.setAttribute('color', new Float32BufferAttribute(colors.flat(), 3));
  geometry.computeVertexNormals();
  return geometry;
}
