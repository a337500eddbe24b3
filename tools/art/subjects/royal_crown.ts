import type { Matrix4 } from 'three';
import { roundCut, stepCut } from '../studio/cuts.ts';
import { gold, pearl, velvet, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface, turned } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, ruby, type Stone, sapphire } from '../studio/stones.ts';

const cap = velvet('#8c0a24');
const points = 8;

/** How high the wall stands: a tip at each eighth, with soft valleys between them. */
const edgeAt = (angle: number) => 0.4 + 0.4 * Math.abs((((angle / turn) * points * 2) % 2) - 1) ** 1.1;

const onWall = (angle: number, y: number): Point => {
  const away = 1 + 0.2 * y ** 1.4;
  return [Math.sin(angle) * away, y, Math.cos(angle) * away];
};

/** The crown that a child would draw: a broad band, five tips in sight and a ball on each. Its foot lies at y = 0. */
export function addRoyalCrown(stage: Stage, at: Matrix4, stones: readonly Stone[] = [ruby, sapphire]): void {
  stage.add(
    gold,
    surface(320, 18, (u, v) => onWall(u * turn, 0.3 + v * (edgeAt(u * turn) - 0.3))),
    at,
  );
  const rim = Array.from({ length: 160 }, (_, i) => onWall((i / 160) * turn, edgeAt((i / 160) * turn)));
  stage.add(warmGold, rod(rim, 0.034, { along: 640, around: 12, closed: true }), at);
  stage.add(
    warmGold,
    turned([
      [0.98, 0],
      [1.08, 0.03],
      [1.12, 0.15],
      [1.08, 0.28],
      [0.98, 0.3],
    ]),
    at,
  );
  for (const [y, thick] of [
    [0.01, 0.06],
    [0.31, 0.045],
  ] as const)
    stage.add(gold, ring(1.09, thick, 160), within(at, place(0, y, 0, { turn: [90, 0, 0] })));
  for (let i = 0; i < points; i++) {
    const angle = (i / points) * turn;
    stage.add(pearl, ball(i ? 0.11 : 0.125, 30), within(at, place(...onWall(angle, edgeAt(angle) + 0.07))));
    const standing = within(at, place(0, 0, 0, { turn: [0, (i / points) * 360, 0] }));
    setStone(stage, stepCut, stones[i % 2]!, within(standing, place(0, 0.155, 1.14, { size: [0.15, 0.095, 0.12] })), {
      rim: 0.16,
      claws: 4,
    });
    setStone(stage, roundCut, diamond, within(standing, place(0, 0.53, 1.11, { size: 0.09 })), {
      rim: 0.22,
      claws: 4,
    });
    const between = within(standing, place(0, 0, 0, { turn: [0, 180 / points, 0] }));
    stage.add(pearl, ball(0.055, 20), within(between, place(0, 0.155, 1.15)));
  }
  stage.add(cap, ball(0.95, 40), within(at, place(0, 0.3, 0, { size: [1, 0.3, 1] })));
}
