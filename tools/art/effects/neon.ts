/*
 * Draws glasses and a crown as neon tubes. Each wearable computes lists of points, and `tube`
 * turns a list into a coloured rod plus a thinner, brighter one on its outer side. For the
 * glasses, `rim` gives the flat outline and `bent` wraps it around the face; for the crown, `on`
 * converts angle and height to a point around the head. Both finishes use a glow threshold of
 * 0.75.
 */
import { wornLight } from '../studio/lamps.ts';
import { type Look, lit } from '../studio/looks.ts';
import { mix, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { aroundHead, type Worn } from '../studio/worn.ts';

/**
 * The order matters: `tube` takes the first look for the gas and the second for the bright line.
 */
const pink = [lit('#ff1f8c', 2.2), lit('#ffc4e4', 3.4)] as const;
const blue = [lit('#12a8ff', 2.2), lit('#c8f4ff', 3.4)] as const;
const glass: Look = {
  color: '#1c0830',
  metalness: 0,
  roughness: 0.06,
  clearcoat: 1,
  clearcoatRoughness: 0.02,
  transparent: true,
  opacity: 0.66,
};

/** A glass tube with a bright line on the visible side. */
function tube(
  stage: Stage,
  [gas, thread]: readonly [Look, Look],
  line: readonly Point[],
  thick = 0.036,
  closed = false,
) {
  const along = line.length * 6;
  stage.add(gas, rod(line, thick, { along, closed }));
  stage.add(
    thread,
    rod(
      line.map(([x, y, z]): Point => {
        // Pushes the line away from the vertical axis at z = -1.8 by 0.75 of the tube's radius.
        // With its own radius of 0.42 it reaches 1.17, so it breaks through the surface and stays
        // visible. A point exactly on the axis would divide by zero.
        const away = Math.hypot(x, z + 1.8);
        return [x + (thick * 0.75 * x) / away, y, z + (thick * 0.75 * (z + 1.8)) / away];
      }),
      thick * 0.42,
      { along, closed, around: 8 },
    ),
  );
}

/** The front of the glasses is curved around the face. */
const bent = (x: number, y: number, out = 0): Point => [x, y, 0.34 + out - 0.26 * x * x];

/** A cat-eye shape: wide, with raised outer corners. */
function rim(side: number, t: number, grow = 1): [number, number] {
  const angle = t * turn;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // Raises the size and restores the sign, because a negative number to a fractional power is NaN.
  // Powers below 1 push the oval towards a rounded box.
  const round = (value: number, power: number) => Math.sign(value) * Math.abs(value) ** power;
  const x = round(cos, 0.8) * 0.42 * grow;
  // Lifts only the outer half, where `cos` is positive, and by half as much along the bottom. At
  // `t = 0` the point is (0.97, 0.19) instead of (0.97, -0.03).
  const lift = 0.22 * Math.max(0, cos) ** 2 * (sin > -0.4 ? 1 : 0.5);
  return [side * (0.55 + x), -0.03 + round(sin, 0.86) * 0.29 * grow + lift * grow];
}

const glasses: Worn = {
  wear: (stage) => {
    for (const side of [-1, 1]) {
      // `i / 40` stops before 1, since `closed` joins the ends. `grow` scales the outline around
      // the middle of the lens, which puts the blue line inside the pink one.
      const line = (grow: number, out: number) =>
        Array.from({ length: 40 }, (_, i) => bent(...rim(side, i / 40, grow), out));
      tube(stage, pink, line(1.04, 0.02), 0.034, true);
      tube(stage, blue, line(0.84, 0.01), 0.016, true);
      stage.add(
        glass,
        surface(48, 10, (u, v) => {
          // `v` runs from the middle of the lens to its rim. The glass bulges by 0.03 in the
          // middle and by nothing at the rim, where it meets the frame.
          const [x, y] = rim(side, u, 1);
          return bent(mix(side * 0.55, x, v), mix(-0.03, y, v), 0.03 * (1 - v * v));
        }),
      );
      // The arm starts at the raised outer corner and runs back along the head to z = -1.6.
      tube(
        stage,
        pink,
        [bent(side * 0.99, 0.16, 0.02), [side * 1.17, 0.14, -0.4], [side * 1.24, 0.12, -1], [side * 1.25, 0.06, -1.6]],
        0.028,
      );
    }
    tube(stage, pink, [bent(-0.14, 0.06, 0.03), bent(0, 0.11, 0.06), bent(0.14, 0.06, 0.03)], 0.03);
  },
  light: wornLight,
  finish: { glow: 1.5, threshold: 0.75, saturation: 1.2 },
  shadow: 0.25,
};

/** A crown drawn with a single line. */
const crown: Worn = {
  wear: (stage) => {
    const there = stage.at(place(0, 1.34, 0, { turn: [10, 0, 0] }));
    const on = (angle: number, y: number, out = 0): Point => {
      // Higher points lie further out, so the crown flares: a tip at 1.12 is moved out by about
      // 0.13.
      const [x, , z] = aroundHead(angle, out + 0.12 * y);
      return [x, y, z];
    };
    // Angle and height of each corner, from one end of the open crown over five tips to the other.
    const corners: [number, number][] = [
      [-84, 0],
      [-90, 0.72],
      [-58, 0.36],
      [-40, 0.92],
      [-20, 0.4],
      [0, 1.12],
      [20, 0.4],
      [40, 0.92],
      [58, 0.36],
      [90, 0.72],
      [84, 0],
    ];
    // After `slice(1)`, `corners[i]` is the corner before the current one. Each edge gives five
    // points from 6 % to 94 % of its length, so the line skips the exact corners and bends like
    // glass. The points between are needed to follow the curve of the head on long edges.
    const stroke = corners.slice(1).flatMap(([angle, y], i) => {
      const [from, low] = corners[i]!;
      return [0.06, 0.3, 0.5, 0.7, 0.94].map((t) => on(mix(from, angle, t), mix(low, y, t)));
    });
    tube(there, pink, stroke, 0.042);
    // 32 steps of 5.25 lead from -84 to 84, the angles at which the zigzag starts and ends.
    tube(
      there,
      blue,
      Array.from({ length: 33 }, (_, i) => on(-84 + i * 5.25, 0)),
      0.042,
    );
    tube(
      there,
      blue,
      Array.from({ length: 33 }, (_, i) => on(-78 + i * 4.9, 0.15)),
      0.02,
    );
    // The limit of 0.5 selects the five tips and leaves out the valleys. Each gets a small ring
    // 0.17 above it.
    for (const [angle, y] of corners.filter(([, y]) => y > 0.5)) {
      const dot = Array.from({ length: 12 }, (_, i): Point => {
        const [x, height, z] = on(angle, y + 0.17);
        return [x + Math.sin((i / 12) * turn) * 0.06, height + Math.cos((i / 12) * turn) * 0.06, z];
      });
      tube(there, blue, dot, 0.024, true);
    }
  },
  light: wornLight,
  finish: { glow: 1.5, threshold: 0.75, saturation: 1.2 },
  shadow: 0,
};

export default { crown, glasses };
