/*
 * Lays curled rods, leaves and a ball along one border of a corner, then repeats them along the
 * other by swapping x and y. A leaf at (1.18, 0.2) thus returns at (0.2, 1.18), and a change to
 * one arm changes both.
 */
import { Matrix4 } from 'three';
import type { Look } from '../studio/looks.ts';
import { place, scroll, within } from '../studio/places.ts';
import { ball, rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { blade } from '../subjects/portrait.ts';

/** Along the side, and mirrored along the bottom. */
export const bothWays = [place(), new Matrix4().set(0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1)] as const;

/** Scrolls with leaves that run from a corner along both borders. `rich` adds a second row. */
export function addScrolls(stage: Stage, metal: Look, rich = false): void {
  const leaf = blade(0.24, { bend: 0.24, ridge: 0.5, thick: 0.3 });
  // Swells in the middle and keeps some thickness at the ends: 0.05 becomes about 0.031 at the
  // start, 0.0625 near the middle and 0.029 at the end.
  const thick = (from: number) => (t: number) => from * (0.35 + 0.9 * Math.sin(Math.PI * (0.1 + 0.82 * t)));
  for (const way of bothWays) {
    const add = (shape: Parameters<Stage['add']>[1], at = place()) => stage.add(metal, shape, within(way, at));
    add(rod(scroll(0.14, 0.16, 4, 2.3, 420, { late: 2.6, steps: 34 }), thick(0.05), { along: 150 }));
    add(rod(scroll(0.5, 0.14, 30, 0.95, -430, { late: 1.4, steps: 30, z: 0.04 }), thick(0.036), { along: 110 }));
    for (const [x, y, lean, size] of [
      [0.62, 0.16, 62, 0.34],
      [0.9, 0.16, 74, 0.36],
      [1.18, 0.2, 58, 0.3],
    ] as const)
      add(leaf, place(x, y, 0.06, { turn: [10, 0, -lean], size }));
    add(ball(0.05, 20), place(1.5, 0.42, 0.06));
    // Skips the second row for this border only; the loop still goes on to the other one.
    if (!rich) continue;
    add(rod(scroll(0.3, 0.34, 22, 1.5, 460, { late: 2, steps: 34, z: 0.06 }), thick(0.042), { along: 140 }));
    for (const [x, y, lean, size] of [
      [0.44, 0.36, 40, 0.38],
      [0.72, 0.42, 52, 0.32],
      [1.5, 0.12, 84, 0.4],
    ] as const)
      add(leaf, place(x, y, 0.1, { turn: [10, 0, -lean], size }));
  }
}
