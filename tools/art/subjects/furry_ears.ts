import { type BufferGeometry, Color, Vector3 } from 'three';
import { fur } from '../studio/fur.ts';
import type { Look } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, surface, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { sides } from './portrait.ts';

interface Ears {
  tall: number;
  wide: number;
  /** The position of the right ear, and its angle outwards. */
  at: Point;
  lean: number;
  coat: string;
  tip: string;
  /** The height from which the colour of the tip is visible, from 0 to 1. */
  from: number;
  skin: string;
  /** The long hair inside the ear. */
  tuft: string;
}

const hair: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.62,
  specularIntensity: 0.35,
  emissive: '#ffffff',
  emissiveIntensity: 0.05,
};
const soft: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.7,
  specularIntensity: 0.3,
  emissive: '#ffffff',
  emissiveIntensity: 0.08,
};

/** Two pointed ears with fur, hollow at the front and round at the back. */
export function addFurryEars(stage: Stage, ears: Ears): void {
  const { tall, wide, at, lean } = ears;
  const [coat, tip, skin, tuft] = [ears.coat, ears.tip, ears.skin, ears.tuft].map((color) => new Color(color)) as [
    Color,
    Color,
    Color,
    Color,
  ];
  const shell = (grow: number): BufferGeometry =>
    surface(48, 40, (u, v) => {
      const around = (u * 2 - 1) * 1.75;
      const half = wide * grow * (1 - v ** 1.7) ** 0.82 * mix(0.8, 1, ease(0, 0.35, v));
      return [
        Math.sin(around) * half + 0.1 * v * v,
        v * tall * (1 - 0.06 * (1 - grow)),
        -Math.cos(around) * half * 0.72 + 0.18 * (1 - v) - 0.1 * v,
      ];
    });
  const outside = shell(1);
  const inside = shell(0.86);
  // Corrects the normals: those of the outside point outwards, those of the inside into the hollow.
  const outwards = (shape: BufferGeometry, way: number) => {
    const { position, normal } = shape.attributes;
    for (let i = 0; i < position!.count; i++) {
      const away = new Vector3(position!.getX(i), 0.1, position!.getZ(i) - 0.1);
      const facing = new Vector3().fromBufferAttribute(normal!, i);
      if (facing.dot(away) * way < 0) facing.negate();
      normal!.setXYZ(i, facing.x, facing.y, facing.z);
    }
    return shape;
  };
  const coated = (spot: Vector3, t = 1) =>
    coat
      .clone()
      .lerp(tip, ease(ears.from, ears.from + 0.22, spot.y / tall))
      .multiplyScalar(mix(0.66, 1, t));
  const skinned = (spot: Vector3) => skin.clone().multiplyScalar(mix(0.62, 1.08, ease(-0.1, 0.8, spot.y / tall)));
  const out = outwards(outside, 1);
  const hollow = outwards(inside, -1);
  const parts: [Look, BufferGeometry][] = [
    [soft, tinted(out.clone(), (spot) => coated(spot, 0.2))],
    [soft, tinted(hollow.clone(), skinned)],
    [
      hair,
      fur(out, {
        count: 15_000,
        length: (spot) => 0.13 + 0.1 * ease(0.4, 0, spot.y / tall),
        thick: 0.0085,
        comb: (spot) => new Vector3(spot.x * 0.5, 0.85, 0.1),
        dye: coated,
      }),
    ],
    // Short hair on the skin, and long hair from both edges across the hollow.
    [
      hair,
      fur(hollow, {
        count: 3500,
        length: 0.07,
        thick: 0.006,
        comb: () => new Vector3(0, 1, 0.2),
        dye: (spot, t) => skinned(spot).lerp(tuft, 0.1 + 0.2 * t),
        seed: 8,
      }),
    ],
  ];
  for (const end of [-1, 1]) {
    const edge = surface(4, 30, (u, v) => {
      const half = wide * (1 - (v * 0.8) ** 1.7) ** 0.82 * mix(0.8, 1, ease(0, 0.35, v));
      return [end * half * mix(0.74, 0.95, u) + 0.06 * v * v, v * 0.8 * tall, 0.2 * (1 - v) + 0.02];
    });
    parts.push([
      hair,
      fur(edge, {
        count: 420,
        length: (spot) => 0.16 + 0.36 * ease(0.65, 0.05, spot.y / tall),
        thick: 0.008,
        comb: () => new Vector3(-end * 0.8, 1, 0.3),
        dye: (_, t) => tuft.clone().multiplyScalar(mix(0.84, 1, t)),
        seed: 3,
      }),
    ]);
  }
  // The base of the ear blends into the hair of the head.
  const foot = surface(30, 8, (u, v) => {
    const around = u * Math.PI * 2;
    const away = wide * mix(0.86, 0.74, v);
    return [Math.sin(around) * away, -0.08 + 0.16 * v, Math.cos(around) * away * 0.56 + 0.04];
  });
  /** In front of the hollow, the long inner hair falls over the edge. */
  const rooted = (spot: Vector3) => coat.clone().lerp(tuft, ease(0.02, 0.2, spot.z - 0.2 * Math.abs(spot.x)));
  parts.push([
    hair,
    fur(foot, {
      count: 5200,
      // Varies the length, so that the hair forms tufts instead of an even band.
      length: ({ x, z }) => 0.13 + 0.16 * Math.abs(Math.sin(Math.atan2(x, z) * 5.3)) ** 2,
      thick: 0.0085,
      comb: (spot) => new Vector3(spot.x * 2 + 0.7 * Math.sin(Math.atan2(spot.x, spot.z) * 9), -0.55, spot.z * 1.4),
      dye: (spot, t) => rooted(spot).multiplyScalar(mix(0.74, 1, t)),
      seed: 12,
    }),
  ]);
  const base = ball(0.74 * wide, 30).applyMatrix4(place(0, 0.02, 0.02, { size: [1, 0.16, 0.6] }));
  parts.push([soft, tinted(base, rooted)]);
  for (const side of sides) {
    const there = within(side, place(...at, { turn: [-4, 16, -lean] }));
    for (const [look, shape] of parts) stage.add(look, shape, there);
  }
}
