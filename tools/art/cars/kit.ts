import { Color, Shape } from 'three';
import type { Body, buildBody } from '../studio/bodywork.ts';
import { type Ink, type Lacquer, line, type OnSkin, type Spot, smooth } from '../studio/lacquer.ts';
import type { Look } from '../studio/looks.ts';
import type { Hall } from '../studio/near_lights.ts';
import { type Point, place } from '../studio/places.ts';
import { rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { addArch, addWheel } from '../studio/wheels.ts';

export const gap: Ink = { color: '#080c12', rough: 0.9, metal: 0, coat: 0 };
export const black: Ink = { color: '#040608', rough: 0.4, metal: 0, coat: 0.15 };
export const glass: Ink = { color: '#0a1119', rough: 0.14, metal: 0, coat: 0.14 };
/** The glass of a lit headlight. */
export const lens: Look = {
  color: '#c8d4e4',
  metalness: 0.7,
  roughness: 0.06,
  clearcoat: 1,
  emissive: '#fff0d8',
  emissiveIntensity: 0.35,
};
export const finish = { film: true, exposure: 0.96, glow: 0.35, threshold: 2.4 };

/** Both sides of a car; the second is mirrored. */
export const sides = [place(), place(0, 0, 0, { size: [1, 1, -1] })];

/** Daylight with long soft lamps, for the realistic cars. */
export const daylight: Hall = {
  floor: [0.03, 0.035, 0.055],
  horizon: [0.62, 0.7, 0.85],
  wall: [0.14, 0.16, 0.24],
  zenith: [0.25, 0.28, 0.36],
  strips: [
    // Long and thin, for the highlight along the car's shoulder.
    { at: [0.3, 3.4, 3], along: [4.2, 0, 0], across: [0, 0.08, -0.15], light: [26, 27, 29] },
    { at: [0, 4.5, -0.6], along: [4.5, 0, 0], across: [0, 0, 0.7], light: [3.2, 3.3, 3.6] },
    { at: [5.5, 1.9, 2.4], along: [0.05, 0, -0.16], across: [0, 0.9, 0], light: [14, 12.5, 10] },
    // Behind the camera. Without it, surfaces that face the viewer would be black.
    { at: [0.5, 1.3, 11], along: [12, 0, 0], across: [0, 1.5, 0], light: [1.3, 1.35, 1.5] },
    { at: [-6, 1.8, 1.5], along: [0.2, 0, 0.7], across: [0, 1.6, 0], light: [5, 7, 12] },
  ],
};

/** Scales a colour to the power of a lamp. */
const shine = (color: string, power: number): Point => {
  const { r, g, b } = new Color(color);
  return [r * power, g * power, b * power];
};

/** A night scene, with hard light from above and coloured light from behind. */
export const night = (neon: string): Hall => ({
  floor: [0.02, 0.012, 0.018],
  horizon: [0.22, 0.16, 0.22],
  wall: [0.05, 0.04, 0.07],
  zenith: [0.08, 0.07, 0.12],
  strips: [
    { at: [0.3, 3.2, 3.2], along: [4.4, 0, 0], across: [0, 0.07, -0.12], light: [46, 42, 40] },
    { at: [0, 4.5, -0.9], along: [4.5, 0, 0], across: [0, 0, 0.16], light: [16, 14, 16] },
    // Low and far behind, for a bright outline along roof and bonnet. Without it, a dark car would disappear on a dark
    // page.
    { at: [0, 2.6, -7], along: [9, 0, 0], across: [0, 0.5, 0], light: shine(neon, 5) },
    { at: [5.5, 1.9, 2.4], along: [0.05, 0, -0.16], across: [0, 1, 0], light: [34, 26, 16] },
    { at: [-6, 1.8, 1.5], along: [0.1, 0, 0.4], across: [0, 1.6, 0], light: shine(neon, 20) },
    { at: [0.5, 1.5, 11], along: [12, 0, 0], across: [0, 1.5, 0], light: [1.9, 1.7, 1.7] },
  ],
});

interface Room {
  light: Hall;
  /** The visible width in metres, and its centre. */
  wide: number;
  x?: number;
  /** The space below the wheels, for the light on the floor. */
  below?: number;
}

/** All cars are seen from the same side, and each fills the picture. */
export function showroom({ light, wide, x = 0, below = 0.42 }: Room): Stage {
  const view = wide / 2;
  return new Stage({
    width: 840,
    height: 420,
    light,
    distance: 5.714 * view,
    view,
    turn: 19.5,
    lift: 4.9,
    at: [x, view / 2 - below, 0],
  });
}

interface Painted {
  ink: Ink;
  look: Look;
}

/** The same lacquer as paint for the body and as a material for separate parts. */
export const lacquered = (color: string, metal = 0.9, rough = 0.27): Painted => ({
  ink: { color, rough, metal },
  look: { color, metalness: metal, roughness: rough, clearcoat: 1, clearcoatRoughness: 0.03 },
});

export const polished = (color: string, rough = 0.1): Painted => ({
  ink: { color, rough, metal: 1 },
  look: { color, metalness: 1, roughness: rough },
});

export const seam = (skin: Lacquer, on: OnSkin, spots: readonly Spot[], width = 4, ink = gap): void =>
  skin.stroke(line(smooth(spots), on), width, ink);

/** A spoke from the hub to the rim: straight, or curved like a claw. */
export function spokeTo(rim: number, { wide = 0.03, bent = false } = {}): Shape {
  const spoke = new Shape();
  if (!bent) {
    return spoke
      .moveTo(0.03, -wide * 0.6)
      .lineTo(rim - 0.01, -wide)
      .lineTo(rim - 0.01, wide * 0.3)
      .lineTo(0.03, wide * 0.4) as Shape;
  }
  spoke.moveTo(0.03, -0.022);
  spoke.quadraticCurveTo(rim * 0.52, -0.055, rim - 0.003, 0.03);
  spoke.quadraticCurveTo(rim * 0.7, 0, rim * 0.55, 0.012);
  spoke.quadraticCurveTo(rim * 0.35, 0.03, 0.03, 0.02);
  return spoke;
}

interface Wheels {
  at: readonly number[];
  radius: number;
  arch: number;
  rim: number;
  width?: number;
  metal: Look;
  spokes: number;
  spoke: Shape;
  caliper: string;
  lip: Look;
  size?: number;
  sunk?: number;
}

/** Four wheels under their arches. */
export function addWheels(stage: Stage, body: Body, wheels: Wheels): void {
  const { at, radius, arch, width = 0.22, lip, size = 0.012, sunk = 0.02 } = wheels;
  for (const x of at) {
    for (const side of [1, -1]) {
      const seat = place(x, radius, (body.depth(x, radius + arch) - sunk) * side, { turn: [0, side < 0 ? 180 : 0, 0] });
      addWheel(stage, seat, { ...wheels, width });
    }
    addArch(stage, body, { x, y: radius, radius: arch, lip, size });
  }
}

export type Plan = Parameters<typeof buildBody>[0];

/** A mirrored pair of rods. */
export function addRods(stage: Stage, look: Look, points: readonly Point[], radius: number | ((t: number) => number)) {
  for (const side of [1, -1]) {
    stage.add(
      look,
      rod(
        points.map(([x, y, z]): Point => [x, y, z * side]),
        radius,
        { along: points.length * 10, around: 12 },
      ),
    );
  }
}
