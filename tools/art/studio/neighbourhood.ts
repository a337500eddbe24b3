/*
 * Turns a coloured, indexed mesh into two 3D textures that shaders can sample by position. The
 * longest side of the bounding box fixes the cell size, then points are spread over the triangles
 * and their positions and colours are summed per cell. A distance transform next gives each cell
 * the index of its nearest filled cell, and the sums of that cell yield the stored distance and
 * colour. All the flat arrays share one order, with x fastest, then y, then z, so an index from
 * one step is valid in the next.
 */
import {
  type BufferGeometry,
  Data3DTexture,
  DataUtils,
  HalfFloatType,
  LinearFilter,
  RedFormat,
  RGBAFormat,
  type Texture,
  UnsignedByteType,
  Vector3,
} from 'three';

/** The subject as a grid of cells for shaders: the distance to the nearest surface, and its colour. */
export interface Neighbourhood {
  /**
   * Half floats in the geometry's units, measured from the centre of each cell and without a sign,
   * so inside and outside look the same.
   */
  gaps: Texture;
  /** The colour, with alpha for whether it is metal. */
  hues: Texture;
  /**
   * The minimum corner of the grid, which lies outside the bounding box by the margin.
   */
  corner: Vector3;
  /**
   * The size of the whole grid including margins. Shaders divide by it to get texture coordinates
   * from 0 to 1.
   */
  extent: Vector3;
  cell: number;
}

/**
 * Empty cells on each side. Rays in the mirror shader start two cells above the surface and stop
 * outside the grid, so they need this room.
 */
const margin = 4;

/**
 * Computes the grid with which parts shade and reflect each other. Without a GPU, rays through a coarse distance field
 * are much cheaper than rays against triangles, and cause no noise. The geometry's colours have four values per vertex.
 */
export function neighbourhood(geometry: BufferGeometry, cells: number): Neighbourhood {
  geometry.computeBoundingBox();
  const box = geometry.boundingBox!;
  const sides = box.getSize(new Vector3());
  // With 72 cells and a longest side of 2, a cell is 2 / 64 = 0.03125. A side of 0.5 then gets 16
  // + 8 = 24 cells. `cells` must be greater than 8.
  const cell = Math.max(...sides.toArray()) / (cells - 2 * margin);
  const corner = box.min.clone().subScalar(margin * cell);
  const [wide, tall, deep] = sides.toArray().map((side) => Math.ceil(side / cell) + 2 * margin) as [
    number,
    number,
    number,
  ];
  const count = wide * tall * deep;
  const samples = scatter(geometry, corner, cell, [wide, tall, count]);
  const nearest = nearestCells(samples.hits, [wide, tall, deep]);

  const distances = new Uint16Array(count);
  const hues = new Uint8Array(count * 4);
  let at = 0;
  for (let z = 0; z < deep; z++) {
    for (let y = 0; y < tall; y++) {
      for (let x = 0; x < wide; x++, at++) {
        const near = nearest[at]!;
        const hits = samples.hits[near]!;
        // Uses the average position of the surface in the nearest cell instead of the cell's centre, which makes the
        // distances smooth.
        const [px, py, pz] = [0, 1, 2].map((axis) => samples.spots[near * 3 + axis]! / hits) as [
          number,
          number,
          number,
        ];
        // Both points are in cell units, so the factor `cell` converts the result back to the
        // geometry's units.
        distances[at] = DataUtils.toHalfFloat(cell * Math.hypot(x + 0.5 - px, y + 0.5 - py, z + 0.5 - pz));
        for (let c = 0; c < 4; c++) hues[at * 4 + c] = samples.hues[near * 4 + c]! / hits;
      }
    }
  }
  const block = (data: Uint16Array<ArrayBuffer> | Uint8Array<ArrayBuffer>) => {
    const texture = new Data3DTexture(data, wide, tall, deep);
    texture.format = data instanceof Uint16Array ? RedFormat : RGBAFormat;
    texture.type = data instanceof Uint16Array ? HalfFloatType : UnsignedByteType;
    texture.minFilter = LinearFilter;
    texture.magFilter = LinearFilter;
    texture.unpackAlignment = 1;
    texture.needsUpdate = true;
    return texture;
  };
  const extent = new Vector3(wide, tall, deep).multiplyScalar(cell);
  return { gaps: block(distances), hues: block(hues), corner, extent, cell };
}

/** Distributes points over every triangle, and sums them up per cell. */
function scatter(
  geometry: BufferGeometry,
  corner: Vector3,
  cell: number,
  [wide, tall, count]: [number, number, number],
) {
  const spots = new Float32Array(count * 3);
  const hues = new Float32Array(count * 4);
  const hits = new Uint32Array(count);
  const positions = geometry.attributes.position!.array;
  const colors = geometry.attributes.color!.array;
  const faces = geometry.index!.array;
  const minimum = corner.toArray();
  const side = (a: number, b: number) =>
    Math.hypot(
      positions[a]! - positions[b]!,
      positions[a + 1]! - positions[b + 1]!,
      positions[a + 2]! - positions[b + 2]!,
    );
  const spot = [0, 0, 0];
  for (let face = 0; face < faces.length; face += 3) {
    const [a, b, c] = [faces[face]! * 3, faces[face + 1]! * 3, faces[face + 2]! * 3];
    const color = faces[face]! * 4;
    // Neighbouring points on an edge are at most 0.625 cells apart, which leaves no holes. A
    // longest side of 3 cells gives 5 steps and 21 points. A triangle without size gets 1 step,
    // because 0 would divide by zero below.
    const steps = Math.ceil((Math.max(side(a, b), side(b, c), side(c, a)) / cell) * 1.6) || 1;
    for (let i = 0; i <= steps; i++) {
      for (let j = 0; i + j <= steps; j++) {
        const [u, v] = [i / steps, j / steps];
        for (let axis = 0; axis < 3; axis++) {
          const place = positions[a + axis]! * (1 - u - v) + positions[b + axis]! * u + positions[c + axis]! * v;
          spot[axis] = (place - minimum[axis]!) / cell;
        }
        const at = (Math.floor(spot[2]!) * tall + Math.floor(spot[1]!)) * wide + Math.floor(spot[0]!);
        hits[at]!++;
        for (let axis = 0; axis < 3; axis++) spots[at * 3 + axis]! += spot[axis]!;
        // The whole triangle takes the colour of its first vertex. Values above 1 are cut off to
        // fit into a byte.
        for (let k = 0; k < 4; k++) hues[at * 4 + k]! += 255 * Math.min(1, colors[color + k]!);
      }
    }
  }
  return { spots, hues, hits };
}

/** Returns the nearest filled cell for each cell, with an exact distance transform along one axis after another. */
function nearestCells(hits: Uint32Array, [wide, tall, deep]: [number, number, number]): Int32Array {
  const far = 1e9;
  const squares = Float32Array.from(hits, (hit) => (hit ? 0 : far));
  const nearest = Int32Array.from(hits, (_, i) => i);
  const layer = wide * tall;
  const passes = [
    { length: wide, step: 1, rows: tall, row: wide, columns: deep, column: layer },
    { length: tall, step: wide, rows: wide, row: 1, columns: deep, column: layer },
    { length: deep, step: layer, rows: wide, row: 1, columns: tall, column: wide },
  ];
  for (const { length, step, rows, row, columns, column } of passes) {
    // Copies of the current line, because the results overwrite `squares` and `nearest` in place.
    const before = new Float32Array(length);
    const owner = new Int32Array(length);
    const peaks = new Int32Array(length);
    const borders = new Float32Array(length + 1);
    for (let i = 0; i < rows; i++) {
      for (let j = 0; j < columns; j++) {
        const start = i * row + j * column;
        let last = -1;
        for (let q = 0; q < length; q++) {
          before[q] = squares[start + q * step]!;
          owner[q] = nearest[start + q * step]!;
          if (before[q]! >= far) continue;
          let border = -far;
          while (last >= 0) {
            const peak = peaks[last]!;
            // Where the parabolas of two filled cells meet. For cells 2 and 6 at distance 0, that
            // is (36 - 4) / 8 = 4. If it is not beyond the start of the previous peak's range,
            // that peak is nowhere the nearest and is dropped.
            border = (before[q]! + q * q - before[peak]! - peak * peak) / (2 * (q - peak));
            if (border > borders[last]!) break;
            last--;
          }
          last++;
          peaks[last] = q;
          borders[last] = last ? border : -far;
          borders[last + 1] = far;
        }
        // A line without filled cells stays far away until a later pass along another axis reaches
        // it.
        if (last < 0) continue;
        for (let q = 0, k = 0; q < length; q++) {
          while (borders[k + 1]! < q) k++;
          const peak = peaks[k]!;
          squares[start + q * step] = (q - peak) ** 2 + before[peak]!;
          nearest[start + q * step] = owner[peak]!;
        }
      }
    }
  }
  return nearest;
}
