import { Color, Shape, Vector2 } from 'three';
import { smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, plate, rod, surface } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { diamond } from '../studio/stones.ts';
import { addBust, glaze, threeQuarter } from './view.ts';

/** Enamel so deep that it shines by itself. */
const field: Look = { ...glaze, metalness: 0, emissiveIntensity: 0.4 };

const half = 1.36;
const low = (x: number) => -1.5 + 1.42 * Math.min(1, Math.abs(x) / half) ** 2.1;
const high = (x: number) => 1.12 + 0.16 * (Math.abs(x) / half) ** 2 - 0.02 * Math.cos((x / half) * Math.PI);

/** The line around the shield, from its tip to the right. */
function outline(): Point[] {
  const across = Array.from({ length: 15 }, (_, i) => (i / 7 - 1) * half);
  const above = across.toReversed().map((x): Point => [x, high(x), 0]);
  const below = across.slice(1, -1).map((x): Point => [x, low(x), 0]);
  const side = (x: number, heights: number[]) => heights.map((y): Point => [x, y, 0]);
  return [
    ...below.slice(6),
    ...side(half, [-0.02, 0.42, 0.86]),
    ...above,
    ...side(-half, [0.86, 0.42, -0.02]),
    ...below.slice(0, 6),
  ];
}

const [deep, bright, ray] = [new Color('#0618a8'), new Color('#1268ff'), new Color('#2c96ff')];

/** Rays run out behind the people, as on coats of arms. */
const ground = surface(
  150,
  110,
  (u, v): Point => {
    const x = (u * 2 - 1) * half;
    return [x, mix(low(x), high(x), v), 0];
  },
  {
    tint: (u, v) => {
      const x = (u * 2 - 1) * half;
      const y = mix(low(x), high(x), v) + 0.2;
      const lit = ease(-0.35, 0.35, Math.sin(Math.atan2(x, y) * 14 + Math.PI / 2));
      return deep.clone().lerp(lit > 0.5 ? ray : bright, mix(0.35, 1, lit) * ease(2.1, 0.5, Math.hypot(x, y)));
    },
  },
);

/** A team on its shield, under the agency's star. */
export default function agency(): Subject {
  return threeQuarter((whole) => {
    const stage = whole.at(place(0, 0, 0, { turn: [0, 4, 0] }));
    const line = outline();
    stage.add(field, ground);
    stage.add(gold, plate(new Shape(line.map(([x, y]) => new Vector2(x, y))), 0.1, 0.03), place(0, 0, -0.16));
    const border = way(line, true);
    stage.add(warmGold, limb(border, { along: 180, around: 16, size: () => [0.14, 0.22] }));
    for (const grow of [0.9, 1.1]) {
      const edge = line.map(([x, y]): Point => [x * grow, (y + 0.1) * grow - 0.1, 0.14]);
      stage.add(gold, rod(edge, 0.055, { along: 180, closed: true }));
    }
    for (let i = 0; i < 22; i++) {
      const { x, y } = border.getPointAt((i + 0.5) / 22);
      if (y < 1 || Math.abs(x) > 0.75)
        setStone(stage, smallCut, diamond, place(x, y, 0.25, { size: 0.085 }), { plain: true });
    }
    const inside = (x: number) => low(x) + 0.18;
    const friends: [string, string] = ['#ff8a1c', '#ffe69a'];
    for (const x of [-0.66, 0.66]) addBust(stage, { x, half: 0.52, top: -0.24, head: 0.26, color: friends }, inside);
    const leader: [string, string] = ['#ff4ca8', '#fffafd'];
    addBust(stage.at(place(0, 0, 0.16)), { half: 0.62, top: -0.56, head: 0.37, color: leader }, inside);
    const sign = stage.at(place(0, 1.26, 0.26, { size: 0.74 }));
    sign.add(warmGold, star(5, 0.5, 0.36));
    for (let i = 0; i < 5; i++) {
      const angle = (i / 5) * Math.PI * 2;
      sign.add(gold, ball(0.1, 16), place(Math.sin(angle) * 0.98, Math.cos(angle) * 0.98, 0));
    }
  });
}
