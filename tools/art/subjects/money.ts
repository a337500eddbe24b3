import type { Matrix4 } from 'three';
import { grandCut } from '../studio/cuts.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, ring, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';

/** Rougher than its rim, so that the face never looks completely dark. */
const face: Look = { ...warmGold, color: '#ffc64a', roughness: 0.36, emissive: '#d07c08', emissiveIntensity: 0.55 };

/** A coin with a radius of about 1 that faces the viewer. */
export function addCoin(stage: Stage, at: Matrix4): void {
  const lying = within(at, place(0, 0, 0, { turn: [90, 0, 0] }));
  const profile: [number, number][] = [
    [0.001, -0.08],
    [0.86, -0.08],
    [0.98, -0.1],
    [1, 0],
    [0.98, 0.1],
    [0.86, 0.1],
    [0.82, 0.03],
    [0.5, 0.075],
    [0.001, 0.09],
  ];
  stage.add(face, turned(profile, 96), lying);
  for (const side of [-0.1, 0.1]) stage.add(gold, ring(0.92, 0.05, 90), within(at, place(0, 0, side)));
  for (let i = 0; i < 32; i++) {
    stage.add(
      gold,
      ball(0.028, 8),
      within(place(0, 0, 0).premultiply(at), place(Math.sin(i * 0.19635) * 0.76, Math.cos(i * 0.19635) * 0.76, 0.07)),
    );
  }
  stage.add(gold, star(4, 0.34, 0.2), within(at, place(0, 0, 0.08, { size: 0.6 })));
}

/** A diamond seen from the side and slightly above, with its tip at the bottom. */
export function addDiamond(stage: Stage, stone: Stone, at: Matrix4): void {
  stage.stone(grandCut, stone, within(at, place(0, 0, 0, { turn: [-58, 0, 0] })));
}
