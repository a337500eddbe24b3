import { Color } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { clamp, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring, surface } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { citrine, diamond, topaz } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';

const glass: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.3,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
  emissive: '#ffffff',
  emissiveIntensity: 0.12,
};
const night = enamel('#3a10b8');
const bands = ['#1c0680', '#4a10e0', '#8a1cff', '#e81ca0', '#ff8a4a', '#e81ca0', '#7a1cf0', '#2a2ae0', '#0c7af0'].map(
  (color) => new Color(color),
);

/** The members' planet: it wears a crown. */
export default function universe(): Subject {
  const stage = new Stage({ width: 288, height: 288, view: 4, distance: 18, tilt: -16, lift: 22, cells: 200 });
  const weather = (u: number, v: number) => {
    const at = clamp(v + 0.03 * Math.sin(u * turn * 5 + Math.sin(v * 18) * 1.5), 0, 0.999) * (bands.length - 1);
    return bands[Math.floor(at)]!.clone().lerp(bands[Math.floor(at) + 1]!, ease(0.3, 0.7, at % 1));
  };
  const globe = (u: number, v: number): Point => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    return [Math.cos(up) * Math.sin(around), Math.sin(up), Math.cos(up) * Math.cos(around)];
  };
  stage.add(glass, surface(220, 110, globe, { tint: weather }), place(0, 0, 0, { size: 1.56 }));
  const flat = place(0, 0, 0, { turn: [90, 0, 0] });
  for (const [radius, thickness] of [
    [1.78, 0.07],
    [2.3, 0.1],
  ] as const) {
    stage.add(gold, ring(radius, thickness, 200), flat);
  }
  const disc = (u: number, v: number): Point => {
    const away = mix(1.78, 2.3, v);
    return [Math.sin(u * turn) * away, 0, Math.cos(u * turn) * away];
  };
  stage.add(night, surface(200, 4, disc));
  for (let i = 0; i < 18; i++) {
    const spin = place(0, 0, 0, { turn: [0, i * 20, 0] });
    const at = within(spin, place(0, 0.04, 2.03, { turn: [-90, 0, 0], size: i % 3 ? 0.12 : 0.2 }));
    setStone(stage, i % 3 ? smallCut : roundCut, [topaz, diamond, citrine][i % 3]!, at, { plain: true });
  }
  addCoronet(stage, place(0, 1.38, 0, { size: 0.64 }), { points: 6, tall: 1 });
  stage.build().fit(0.03);
  return {
    stage,
    finish: { exposure: 1.12, glow: 1.2 },
    pose: () => [
      { x: 92, y: 106, size: 34, power: 0.9 },
      { x: 262, y: 60, size: 18, power: 0.9 },
      { x: 30, y: 236, size: 14, power: 0.8 },
    ],
  };
}
