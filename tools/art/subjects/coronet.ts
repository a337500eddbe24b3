/*
 * Adds a small crown to a stage: a turned band, two rings, a circle of leaf-shaped points with
 * pearls and stones, and a domed velvet cap. All parts are placed within the caller's matrix, so
 * the crown moves, turns and scales as one piece. The looks of the caps are kept for the whole
 * module by colour.
 */
import type { Matrix4 } from 'three';
import { hexCut, roundCut } from '../studio/cuts.ts';
import { leaf } from '../studio/leaves.ts';
import { gold, type Look, pearl, velvet } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, turned } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { ruby, type Stone } from '../studio/stones.ts';

interface Coronet {
  metal?: Look;
  points?: number;
  /** The height of its points. */
  tall?: number;
  stones?: readonly Stone[];
  /** The colour of the cap. */
  cap?: string;
}

const red = '#8c0a24';
const caps = new Map<string, Look>();

/**
 * A small crown that is still recognisable at thirty pixels: few points, each with a pearl. Its band has the radius 1,
 * and its base is at y = 0.
 */
export function addCoronet(stage: Stage, at: Matrix4, options: Coronet = {}): void {
  // `stones` must hold at least one entry, because the points take them in turn by the remainder
  // of its length.
  const { metal = gold, points = 8, tall = 1.15, stones = [ruby], cap = red } = options;
  stage.add(
    metal,
    turned([
      [0.9, 0],
      [1.02, 0.03],
      [1.05, 0.22],
      [1.04, 0.4],
      [0.92, 0.42],
    ]),
    at,
  );
  for (const y of [0.02, 0.42]) {
    stage.add(metal, ring(1.05, 0.075, 120), within(at, place(0, y, 0, { turn: [90, 0, 0] })));
  }
  for (let i = 0; i < points; i++) {
    const angle = (i / points) * 360;
    // Turns the frame about the axis of the crown, so that each point can be built as if it stood
    // at positive z.
    const standing = within(at, place(0, 0, 0, { turn: [0, angle, 0] }));
    // The first point is the tallest: 1.15 becomes 1.38.
    const height = tall * (i ? 1 : 1.2);
    // The width is divided by the number of points, so that fewer points become broader. With 8
    // points the foot is 0.575 * 1.01, or about 0.58.
    const tongue = leaf(
      [
        [0, 0.3, 0.98],
        [0, 0.3 + height * 0.5, 1.1],
        [0, 0.3 + height, 1.2],
      ],
      (t) => (4.6 / points) * (0.95 * (1 - t) ** 0.8 + 0.06),
      { thick: 0.22, ridge: 0.5, along: 24 },
    );
    stage.add(metal, tongue, standing);
    stage.add(pearl, ball(0.15, 24), within(standing, place(0, 0.36 + height, 1.2)));
    const stone = stones[i % stones.length]!;
    setStone(
      stage,
      i % 2 ? roundCut : hexCut,
      stone,
      within(standing, place(0, 0.22, 1.1, { size: i % 2 ? 0.11 : 0.15 })),
      {
        metal,
        claws: 4,
        rim: 0.18,
      },
    );
  }
  // Crowns with the same cap colour share one look object, so a change to it would show on all of
  // them.
  const look = caps.get(cap) ?? velvet(cap);
  caps.set(cap, look);
  stage.add(look, ball(0.93, 40), within(at, place(0, 0.3, 0, { size: [1, 0.72, 1] })));
}
