/*
 * Builds a crown on a stage, with one matrix placing all its parts. One helper turns an angle and
 * a height into a point on a wall that flares outwards, and another gives the height of the wall's
 * edge at an angle. Sheets, rims, tips and stones take their positions from these helpers, so they
 * stay aligned when the number of points or the height changes.
 */
import type { Matrix4 } from 'three';
import { hexCut } from '../studio/cuts.ts';
import { gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';

interface OpenCrown {
  stones: readonly Stone[];
  cap: Look;
  points?: number;
  tall?: number;
  /** The materials of the wall and its rims. */
  metals?: readonly [wall: Look, rim: Look];
  tips?: Look;
}

/**
 * A crown made of one sheet with high points, recognisable at a dozen pixels. Its band has the radius 1 and stands on
 * the origin.
 */
export function addOpenCrown(stage: Stage, at: Matrix4, crown: OpenCrown): void {
  const { stones, cap, points = 8, tall = 1.25, metals = [warmGold, gold], tips = pearl } = crown;
  const [sheet, rim] = metals;
  const on = (angle: number, y: number, out = 0): Point => {
    // The radius grows from 1 at the bottom to 1.2 at `tall`. A negative y counts as 0, because a
    // fractional power of a negative number is NaN.
    const away = 1 + 0.2 * Math.max(0, y / tall) ** 1.6 + out;
    return [Math.sin(angle) * away, y, Math.cos(angle) * away];
  };
  // The edge is at `tall` on a point and at 0.44 of it halfway to the next, so 1.25 and 0.55 by
  // default. `%` keeps the sign, so negative angles need the added 1.
  const edge = (angle: number) => {
    const part = (((angle / turn) * points) % 1) + (angle < 0 ? 1 : 0);
    return tall * mix(1, 0.44, Math.min(1, 2 * Math.min(part, 1 - part)) ** 0.8);
  };
  for (const out of [0, -0.05])
    stage.add(
      sheet,
      surface(points * 40, 14, (u, v) => on(u * turn, v * edge(u * turn), out)),
      at,
    );
  const line = (up: (angle: number) => number, out: number) =>
    Array.from({ length: points * 24 }, (_, i) => on((i / points / 24) * turn, up((i / points / 24) * turn), out));
  stage.add(rim, rod(line(edge, 0), 0.045, { along: points * 90, around: 10, closed: true }), at);
  for (const [y, thick] of [
    [0, 0.09],
    [0.36, 0.05],
  ] as const)
    stage.add(
      rim,
      rod(
        line(() => y, 0.02),
        thick,
        { along: 160, around: 12, closed: true },
      ),
      at,
    );
  for (let i = 0; i < points; i++) {
    const angle = (i / points) * turn;
    const [x, y, z] = on(angle, tall);
    stage.add(tips, ball(0.13, 28), within(at, place(x, y + 0.09, z)));
    const facing = within(
      at,
      place(...on(angle, 0.18, 0.05), { turn: [0, (i / points) * 360, 0], size: [0.17, 0.13, 0.13] }),
    );
    // `stones` must not be empty, because `i % 0` is NaN and finds no stone. A list shorter than
    // `points` repeats.
    setStone(stage, hexCut, stones[i % stones.length]!, facing, { metal: rim, rim: 0.16, claws: 4 });
  }
  stage.add(cap, ball(0.92, 40), within(at, place(0, 0.26, 0, { size: [1, 0.62, 1] })));
}
