import { type BufferGeometry, Vector3 } from 'three';
import { type Ink, Lacquer, type OnSkin } from './lacquer.ts';
import { type Course, clamp } from './numbers.ts';
import type { Point } from './places.ts';
import { surface } from './shapes.ts';

/**
 * Defines a car's body with a few curves: its outline from above, how far the surface is set back from it by height,
 * and heights along x. x points to the front, y up and z to the viewer. Units are metres.
 */
export interface BodyPlan {
  length: number;
  width: number;
  /** The exponent of the outline. Higher values make it more box-shaped. */
  corner: number;
  sill: Course;
  shoulder: Course;
  /** The additional height along the middle line. */
  crown: Course;
  /** How far the surface is set back, by height from 0 to 1. */
  nose: Course;
  side: Course;
  tail: Course;
  wheels: readonly number[];
  arch: number;
  axle: number;
  flare: number;
  /** Additional width along x. */
  waist?: Course;
  /** The height of the bulges over the front wheels. */
  crest?: number;
}

/** Texture pixels per metre, and the height that the texture covers. */
const density = 600;
const covered = 1.95;
const [columns, sideRows, topRows] = [620, 90, 50];

interface Edge {
  x: number;
  z: number;
  way: number;
  normalX: number;
  normalZ: number;
}

export interface Body {
  geometry: BufferGeometry;
  sill: Course;
  /** The length of half the outline, from the middle of the front to that of the rear. */
  around: number;
  density: number;
  lacquer: (base: Ink) => Lacquer;
  /** The z coordinate of the side at a point. */
  depth: (x: number, y: number) => number;
  /** Texture coordinates for a point seen from the side. */
  onSide: OnSkin;
  /** Texture coordinates for a point on the bonnet or the boot, from the shoulder (0) to the middle line (1). */
  onTop: OnSkin;
  /** Texture coordinates by the distance along the outline from the middle of the front. */
  onEdge: OnSkin;
}

export function buildBody(plan: BodyPlan): Body {
  const edges = outline(plan);
  const around = edges.at(-1)!.way;
  const picked: Edge[] = [];
  for (let i = 0, k = 0; i < columns; i++) {
    while (k < edges.length - 1 && edges[k]!.way < (around * i) / (columns - 1)) k++;
    picked.push(edges[k]!);
  }
  const side = (edge: Edge, part: number): Point => {
    const y = plan.sill(edge.x) + (plan.shoulder(edge.x) - plan.sill(edge.x)) * part;
    let flare = 0;
    for (const wheel of plan.wheels) {
      const near = clamp((1.75 - Math.hypot(edge.x - wheel, y - plan.axle) / plan.arch) / 0.75);
      flare = Math.max(flare, plan.flare * near * near * (3 - 2 * near));
    }
    const back =
      Math.max(0, edge.normalX) ** 2 * plan.nose(part) +
      Math.max(0, -edge.normalX) ** 2 * plan.tail(part) +
      edge.normalZ ** 2 * (plan.side(part) - flare * (1 - part ** 6) - (plan.waist?.(edge.x) ?? 0));
    return [edge.x - edge.normalX * back, y, Math.max(0, edge.z - edge.normalZ * back)];
  };
  // The texture wraps around the front like a label, so that headlights aren't stretched at the corner.
  const geometry = surface(
    columns - 1,
    sideRows + topRows - 1,
    (u, v) => {
      const edge = picked[Math.round(u * (columns - 1))]!;
      const row = Math.round(v * (sideRows + topRows - 1));
      if (row < sideRows) {
        const spot = side(edge, row / (sideRows - 1));
        return [...spot, edge.way / around, spot[1] / covered];
      }
      const inwards = (row - sideRows + 1) / topRows;
      const out = 1 - inwards;
      const [x, y, z] = side(edge, 1);
      const crest =
        (plan.crest ?? 0) *
        Math.exp(-(((out - 0.78) / 0.16) ** 2)) *
        Math.min(1, inwards * 8) *
        Math.exp(-(((x - plan.wheels[0]!) / 0.7) ** 2));
      const rise = plan.crown(x) * (1 - out ** 2.4) + crest;
      return [x, y + rise, z * out, edge.way / around, (y + z * inwards) / covered];
    },
    { inverted: true },
  );
  joinHalves(geometry);
  const column = (x: number) => picked.find((edge) => edge.x <= x) ?? picked.at(-1)!;
  return {
    geometry,
    around,
    density,
    sill: plan.sill,
    lacquer: (base) => new Lacquer(Math.round(around * density), Math.round(covered * density), base),
    depth: (x, y) => {
      const edge = column(x);
      return side(edge, clamp((y - plan.sill(edge.x)) / (plan.shoulder(edge.x) - plan.sill(edge.x))))[2];
    },
    onSide: (x, y) => [column(x).way * density, (covered - y) * density],
    onTop: (x, inwards) => {
      const edge = column(x);
      return [edge.way * density, (covered - plan.shoulder(edge.x) - side(edge, 1)[2] * inwards) * density];
    },
    onEdge: (way, y) => [way * density, (covered - y) * density],
  };
}

/** Half of the outline from above, from the front to the rear. */
function outline({ length, width, corner }: BodyPlan): Edge[] {
  const [a, b] = [length / 2, width / 2];
  const edges: Edge[] = [];
  const steps = 6000;
  for (let i = 0; i <= steps; i++) {
    const angle = (Math.PI * i) / steps;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const away = (Math.abs(cos / a) ** corner + (sin / b) ** corner) ** (-1 / corner);
    const [x, z] = [cos * away, sin * away];
    const before = edges[i - 1];
    const way = before ? before.way + Math.hypot(x - before.x, z - before.z) : 0;
    const normal = [
      (Math.sign(x) * Math.abs(x / a) ** (corner - 1)) / a,
      Math.max(0, z / b) ** (corner - 1) / b,
    ] as const;
    const size = Math.hypot(...normal);
    edges.push({ x, z, way, normalX: normal[0] / size, normalZ: normal[1] / size });
  }
  return edges;
}

/** Smooths the normals where both halves meet, so that no edge is visible. */
function joinHalves(geometry: BufferGeometry): void {
  const { normal, position } = geometry.attributes;
  for (let i = 0; i < normal!.count; i++) {
    if (position!.getZ(i) >= 1e-4) continue;
    const flat = new Vector3(normal!.getX(i), normal!.getY(i), 0).normalize();
    normal!.setXYZ(i, flat.x, flat.y, 0);
  }
}

interface CabinPlan {
  from: number;
  to: number;
  belt: Course;
  roof: Course;
  half: Course;
  lean: number;
  corner: number;
  bow: number;
}

export interface Cabin {
  at: (x: number, part: number) => Point;
  geometry: BufferGeometry;
  lacquer: (base: Ink) => Lacquer;
  onSkin: OnSkin;
}

/**
 * Builds the cabin as a row of arches, whose roof line forms the silhouette. Its texture runs along x, and from 0 at
 * the belt line over the corner (0.5) to 1 at the middle line.
 */
export function buildCabin({ from, to, belt, roof, half, lean, corner, bow }: CabinPlan): Cabin {
  const [width, height] = [2400, 900];
  const at = (x: number, part: number): Point => {
    const angle = (part * Math.PI) / 2;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const away = (cos ** corner + sin ** corner) ** (-1 / corner);
    const [up, out] = [sin * away, cos * away];
    const high = Math.max(0, roof(x) - belt(x));
    const along = (x - from) / (to - from);
    return [
      x + bow * (along ** 6 - (1 - along) ** 6) * (1 - out * out) * Math.min(1, part / 0.02),
      belt(x) + high * up - 0.03,
      half(x) * out * (1 - lean * up * Math.min(1, high / 0.3)),
    ];
  };
  return {
    at,
    geometry: surface(319, 89, (u, v) => at(from + (to - from) * u, v)),
    lacquer: (base) => new Lacquer(width, height, base),
    onSkin: (x, part) => [((x - from) / (to - from)) * width, (1 - part) * height],
  };
}
