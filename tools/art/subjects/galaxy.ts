/*
 * Models a ringed planet and small crystal moons, and returns them as subjects with a stage and a
 * finish. The planet is a globe with computed cloud colours inside a flat ring of gold, enamel and
 * stones. Two pictures share its builder: one rotates it over time, the other keeps it still and
 * adds two moons. Everything on the planet repeats `parts` times around its axis, and the short
 * rotation depends on that. The solids are added before `build` is called.
 */
import { Color, type Matrix4 } from 'three';
import { crystalCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { clamp, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, surface } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { citrine, diamond, pinkSapphire, type Stone, topaz } from '../studio/stones.ts';

const glass: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.36,
  clearcoat: 0.7,
  clearcoatRoughness: 0.06,
  emissive: '#ffffff',
  emissiveIntensity: 0.2,
};
const night = enamel('#5a1ce0');
const sky = ['#3a0ac0', '#7a1cf0', '#ff3ca8', '#ffc07a', '#ff4aa0', '#8a2cff', '#2a0aa8', '#1c8aff', '#5ae0ff'].map(
  (color) => new Color(color),
);
const foam = new Color('#ffd8f4');
/** The planet and its ring repeat after this part of a turn, so a few pictures are enough for an endless rotation. */
const parts = 12;
export const shots = 12;

/**
 * Bands of clouds that blend into each other, with streaks from the wind. They are calm at the poles, where the texture
 * converges.
 */
function weather(u: number, v: number): Color {
  // A whole number of waves fits around the globe, so the clouds match at the seam and after each
  // twelfth of a turn.
  const around = u * turn * parts;
  const wind = Math.sin(v * Math.PI) ** 2;
  const swirl = wind * (0.011 * Math.sin(around + 4 * Math.sin(v * 9)) + 0.005 * Math.sin(around * 2 - v * 70));
  // The limit of 0.999 keeps the next index inside the list: with nine colours `at` is at most
  // 7.992, which blends entries 7 and 8. Halfway up, without swirl, `at` is 4 and gives the pure
  // fifth colour.
  const at = clamp(v + swirl, 0, 0.999) * (sky.length - 1);
  // Negative products count as no streak, and the square narrows the positive ones.
  const thread = wind * Math.max(0, Math.sin((v + swirl * 1.6) * 88) * Math.sin((v + swirl) * 37 + 1)) ** 2;
  return sky[Math.floor(at)]!.clone()
    .lerp(sky[Math.floor(at) + 1]!, ease(0.12, 0.88, at % 1))
    .lerp(foam, 0.42 * thread);
}

export function planet(): Subject {
  const stage = new Stage({ width: 640, height: 440, view: 3.3, distance: 20, tilt: -17, lift: 17, cells: 220 });
  addPlanet(stage);
  stage.build();
  return {
    stage,
    finish: { exposure: 1.1, glow: 1.2 },
    pose: (t) => {
      // When `t` grows by 1, the body turns by 30 degrees and looks the same as before.
      stage.body.rotation.y = (t / parts) * turn;
      return undefined;
    },
  };
}

/** The square catalog picture. The ring is steep, and the moons fill the corners. */
export function portrait(): Subject {
  const stage = new Stage({ width: 400, height: 400, view: 3.6, distance: 20, tilt: -40, lift: 22, cells: 220 });
  addPlanet(stage);
  addMoon(stage, citrine, place(0.3, 1.78, 0, { turn: [0, 0, -30], size: 0.6 }));
  addMoon(stage, topaz, place(-0.25, -1.78, 0, { turn: [0, 0, -50], size: 0.48 }));
  stage.build().fit(0.02);
  return {
    stage,
    finish: { exposure: 1.16, glow: 1.2 },
    pose: () => [
      { x: 140, y: 130, size: 46, power: 0.9 },
      { x: 356, y: 92, size: 30, power: 0.9 },
    ],
  };
}

function addPlanet(stage: Stage): void {
  const globe = surface(
    480,
    360,
    (u, v) => {
      const [around, up] = [u * turn, (v - 0.5) * Math.PI];
      return [Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around)];
    },
    { tint: weather },
  );
  stage.add(glass, globe, place(0, 0, 0, { size: 1.17 }));
  const flat = place(0, 0, 0, { turn: [90, 0, 0] });
  for (const [radius, thickness] of [
    [1.4, 0.035],
    [1.52, 0.02],
    [1.98, 0.024],
    [2.12, 0.045],
  ] as const) {
    stage.add(gold, ring(radius, thickness, 264), flat);
  }
  const disc = (u: number, v: number): Point => {
    const away = mix(1.4, 2.12, v);
    return [Math.sin(u * turn) * away, 0, Math.cos(u * turn) * away];
  };
  stage.add(night, surface(240, 4, disc));
  // Five studs per repeat, 6 degrees apart, sit between the gold rings at 1.4 and 1.52. A total
  // that is not a multiple of `parts` would make the rotation jump.
  for (let i = 0; i < parts * 5; i++) {
    const angle = (i / 5 / parts) * turn;
    stage.add(gold, ball(0.03, 10), place(Math.sin(angle) * 1.46, 0.03, Math.cos(angle) * 1.46));
  }
  for (let i = 0; i < parts; i++) {
    const spin = place(0, 0, 0, { turn: [0, (i / parts) * 360, 0] });
    // Lays a stone flat on the ring first, then carries it around the axis with the rest of its
    // group.
    const lying = (x: number, z: number, size: number) => within(spin, place(x, 0.03, z, { turn: [-90, 0, 0], size }));
    setStone(stage, roundCut, topaz, lying(0, 1.75, 0.18), { plain: true });
    setStone(stage, smallCut, diamond, lying(0.42, 1.71, 0.09), { plain: true });
    setStone(stage, smallCut, citrine, lying(0.24, 1.88, 0.07), { plain: true });
    setStone(stage, smallCut, pinkSapphire, lying(0.26, 1.6, 0.07), { plain: true });
  }
}

/** A small crystal moon. */
export const moon = (stone: Stone) => (): Subject => {
  const stage = new Stage({ width: 84, height: 84, view: 2.2 });
  addMoon(stage, stone, place(0, 0, 0));
  return { stage: stage.build(), finish: { glow: 1.4 } };
};

/**
 * Crystal and ring are both placed within `at`, so they move and scale together.
 */
function addMoon(stage: Stage, stone: Stone, at: Matrix4): void {
  stage.stone(crystalCut, stone, within(at, place(0, 0, 0, { turn: [14, 20, 8], size: [0.6, 0.95, 0.6] })));
  stage.add(gold, ring(0.66, 0.06, 60), within(at, place(0, 0, 0, { turn: [76, 0, 12] })));
}
