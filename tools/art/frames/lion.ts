import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, lit, velvet } from '../studio/looks.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { ruby } from '../studio/stones.ts';
import { addLocks } from '../subjects/mane.ts';
import { around, blade, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const fur: Look = {
  color: '#e8962c',
  metalness: 0.6,
  roughness: 0.34,
  clearcoat: 0.4,
  emissive: '#8a3c04',
  emissiveIntensity: 0.2,
};
const inside = velvet('#b85a3c');
const cream: Look = { color: '#ffe9c0', metalness: 0, roughness: 0.4, emissive: '#ffc890', emissiveIntensity: 0.12 };
const black: Look = { color: '#2a0c08', metalness: 0, roughness: 0.2, clearcoat: 1 };
const ruff: Look = { ...fur, color: '#a82c08', emissive: '#6a1004' };
const lock = blade(0.28, { ridge: 0.4, thick: 0.3 });
const eye = lit('#ffe04a', 1.1);

/** A lion that looks at the viewer, about one unit from the middle to each side. Few large forms: it is ten pixels high. */
function addHead(stage: Stage): void {
  const round = (look: Look, at: Point, size: Point, turn: Point = [0, 0, 0]) =>
    stage.add(look, ball(1, 36), place(...at, { turn, size }));
  // Without a dark mane of its own it would be a bear.
  for (let i = -4; i <= 4; i++) {
    const angle = i * 31;
    stage.add(ruff, lock, place(0, 0.05, -0.2, { turn: [0, 0, -angle], size: [1.5, i % 2 ? 1.42 : 1.22, 1] }));
  }
  round(fur, [0, 0.02, 0], [0.86, 0.82, 0.6]);
  round(fur, [0, 0.12, 0.5], [0.27, 0.52, 0.25]);
  round(cream, [0, -0.62, 0.42], [0.34, 0.26, 0.3]);
  round(black, [0, -0.2, 0.86], [0.25, 0.16, 0.14]);
  for (const side of [-1, 1]) {
    round(fur, [side * 0.8, 0.7, 0.1], [0.29, 0.31, 0.18]);
    round(inside, [side * 0.8, 0.7, 0.24], [0.17, 0.19, 0.1]);
    round(cream, [side * 0.25, -0.42, 0.58], [0.34, 0.27, 0.28]);
    round(black, [side * 0.44, 0.22, 0.5], [0.22, 0.17, 0.1], [0, 0, side * 16]);
    round(eye, [side * 0.42, 0.21, 0.58], [0.11, 0.11, 0.06]);
  }
}

/** A lion looks over the portrait, which lies in its mane and between its paws. */
export default function lion(): Subject {
  const stage = frameStage();
  addLocks(stage, { count: 18, away: 0.62, long: 0.38, width: 0.36, z: -0.14, dye: ['#4a0c08', '#b8300a'], seed: 1 });
  addLocks(stage, { count: 18, away: 0.62, long: 0.27, width: 0.42, z: -0.02, dye: ['#d8640a', '#ffc850'], seed: 2 });
  hoop(stage, gold, 0.645, 0.028, 0.1);
  addHead(stage.at(place(0, 0.758, 0.2, { size: 0.174 })));
  for (const side of sides) {
    const paw = within(side, around(154, 0.74, 0.17));
    stage.add(fur, ball(1, 36), within(paw, place(0, 0.04, -0.02, { size: [0.14, 0.13, 0.09] })));
    for (const x of [-0.085, 0, 0.085]) {
      stage.add(cream, ball(1, 24), within(paw, place(x, -0.05 - (x ? 0 : 0.02), 0.03, { size: [0.05, 0.06, 0.065] })));
    }
  }
  setStone(stage, roundCut, ruby, place(0, -0.8, 0.2, { size: 0.1 }), { rim: 0.18, beads: true });
  return framed(stage);
}
