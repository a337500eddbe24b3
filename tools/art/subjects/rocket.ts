/*
 * Builds a jewelled rocket around one curve that gives the hull's radius at each height. Bands,
 * lattices, rings, stones and horns all take their place from that curve, so a change to it moves
 * them along, while fins, nozzle and top crystal have fixed numbers and must be matched by hand.
 * The exported function takes a view and returns another that creates the stage, adds all the
 * parts, builds and fits it, and hands back a pose that moves only the twinkles.
 */
import { Shape } from 'three';
import { crystalCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold } from '../studio/looks.ts';
import { curve, mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { plate, ring, rod, surface, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { diamond, ruby, topaz } from '../studio/stones.ts';

const violet = enamel('#5a12e0');
const magenta = enamel('#d4148c');
const night = enamel('#1c0a5c');

/**
 * Pairs of height and radius. The hull is widest, 1.08, at 2.1 and almost closed at 5.5.
 */
const hull = curve(
  [0, 0.56],
  [0.5, 0.78],
  [1.3, 1],
  [2.1, 1.08],
  [3, 1],
  [3.9, 0.78],
  [4.6, 0.5],
  [5.15, 0.22],
  [5.5, 0.03],
);
/**
 * Angle 0 points along positive z, where the window sits. The extra distance is measured level
 * from the axis, not at right angles to the sloping hull.
 */
const onHull = (angle: number, y: number, out = 0): Point => {
  const away = hull(y) + out;
  return [Math.sin(angle) * away, y, Math.cos(angle) * away];
};

function band(stage: Stage, from: number, to: number, look: typeof violet, out = 0): void {
  stage.add(
    look,
    surface(96, 30, (u, v) => onHull(u * turn, mix(from, to, v), out)),
  );
}

/** A golden lattice of rods that wind around the hull in both directions. */
function lattice(stage: Stage, from: number, to: number, strands: number, wind: number): void {
  for (let i = 0; i < strands; i++) {
    for (const side of [-1, 1]) {
      // Fourteen points give thirteen steps, so t reaches both 0 and 1. The wind is in radians:
      // 0.95 turns a strand by about 54 degrees. Both directions start at the same angle, hence
      // the crossings.
      const line = Array.from({ length: 14 }, (_, step) => {
        const t = step / 13;
        return onHull((i / strands) * turn + side * wind * t, mix(from, to, t), 0.012);
      });
      stage.add(gold, rod(line, 0.026, { along: 40, around: 8 }));
    }
  }
}

function fins(stage: Stage): void {
  // Here x is the distance from the rocket's axis. The outline starts at 0.5, well inside the
  // hull's radius at that height, so the fin's inner edge is hidden.
  const outer = new Shape();
  outer.moveTo(0.5, 1.9);
  outer.bezierCurveTo(1.5, 1.7, 2.2, 0.9, 2.3, -0.95);
  outer.bezierCurveTo(1.95, -0.35, 1.7, -0.25, 1.5, -0.45);
  outer.bezierCurveTo(1.3, 0, 1.1, 0.05, 0.95, -0.1);
  outer.lineTo(0.45, 0.3);
  const inner = new Shape();
  inner.moveTo(0.8, 1.62);
  inner.bezierCurveTo(1.45, 1.42, 1.95, 0.8, 2.06, -0.25);
  inner.bezierCurveTo(1.65, 0.05, 1.3, 0.25, 0.8, 0.42);
  const [rim, face] = [plate(outer, 0.09, 0.04), plate(inner, 0.2, 0.02)];
  for (let i = 0; i < 4; i++) {
    // Fins stand at 24, 114, 204 and 294 degrees, so none covers the window at 0.
    const at = place(0, 0, 0, { turn: [0, i * 90 + 24, 0] });
    stage.add(gold, rim, at);
    stage.add(magenta, face, at);
    // Ribs and a stone go on both faces, and the stone on the back is turned round to face
    // outwards.
    for (const z of [0.13, -0.13]) {
      const ribs: Point[][] = [
        [
          [0.9, 1.36, z],
          [1.5, 0.9, z],
          [1.92, -0.02, z],
        ],
        [
          [0.88, 1, z],
          [1.3, 0.66, z],
          [1.6, 0.14, z],
        ],
        [
          [0.86, 0.7, z],
          [1.1, 0.52, z],
          [1.28, 0.28, z],
        ],
      ];
      for (const rib of ribs)
        stage.add(
          gold,
          rod(rib, (t) => 0.055 - 0.035 * t, { along: 20, around: 10 }),
          at,
        );
      const stone = within(at, place(1.72, 0.92, z, { turn: [0, z < 0 ? 180 : 0, 0], size: 0.12 }));
      setStone(stage, smallCut, topaz, stone, { plain: true });
    }
  }
}

export const upright = { width: 440, height: 720 };

/** A tilted view that fills the square catalog picture. */
export const leaning = { width: 400, height: 400, tilt: 38 };

export const rocket = (view: { width: number; height: number; tilt?: number }) => (): Subject => {
  const stage = new Stage({ ...view, view: 7.7, at: [0, 2.55, 0], lift: 2, distance: 30, cells: 190 });
  band(stage, 0.35, 2.05, violet);
  band(stage, 2.05, 2.8, night);
  band(stage, 2.8, 4.1, violet);
  band(stage, 4.1, 5.5, gold);
  // Overlaps the violet band from 0.35 to 0.4 and lies 0.01 further out, so that the gold covers
  // it.
  band(stage, 0, 0.4, gold, 0.01);
  lattice(stage, 0.45, 2, 10, 0.95);
  lattice(stage, 2.85, 4.05, 10, 0.7);
  // The first four rings hide the seams between bands; the last one is an extra line on the golden
  // tip.
  for (const [y, thickness] of [
    [0.4, 0.07],
    [2.04, 0.06],
    [2.8, 0.06],
    [4.08, 0.09],
    [4.36, 0.04],
  ] as const) {
    // A ring is made upright, so it is turned by 90 degrees to lie around the hull.
    stage.add(gold, ring(hull(y) + thickness * 0.3, thickness), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  // The hull angle is in radians and the turn in degrees. Turning by the same angle makes a stone
  // face away from the axis.
  const outwards = (angle: number, y: number, out: number, size: number) =>
    place(...onHull(angle, y, out), { turn: [0, (angle * 360) / turn, 0], size });
  for (let i = 0; i < 14; i++) {
    // The half step leaves a gap at the front, with stones about 13 degrees to each side. The
    // count must stay even, or two of a kind would meet.
    const angle = ((i + 0.5) / 14) * turn;
    setStone(stage, i % 2 ? roundCut : smallCut, i % 2 ? ruby : topaz, outwards(angle, 2.42, 0, i % 2 ? 0.2 : 0.12), {
      plain: true,
    });
  }
  for (let i = 0; i < 10; i++) {
    const angle = (i / 10) * turn;
    setStone(stage, smallCut, diamond, outwards(angle, 4.22, 0.02, 0.08), { plain: true });
    // Each horn rises above its diamond and curls away from the hull, from 0.02 to 0.22.
    const horn = [onHull(angle, 4.34, 0.02), onHull(angle, 4.6, 0.1), onHull(angle, 4.86, 0.22)];
    stage.add(
      gold,
      rod(horn, (t) => 0.06 - 0.05 * t, { along: 16, around: 10 }),
    );
  }
  // The window with a golden rim, which faces the viewer.
  setStone(stage, roundCut, topaz, outwards(0, 3.42, 0.03, 0.4), { beads: true, rim: 0.17, claws: 8 });
  stage.stone(crystalCut, topaz, place(0, 5.78, 0, { size: [0.26, 0.46, 0.26] }));
  fins(stage);
  // The profile starts and ends inside the hull and flares below it to y = -0.52, so its upper
  // edge stays hidden.
  stage.add(
    gold,
    turned(
      [
        [0.3, -0.1],
        [0.54, -0.52],
        [0.6, -0.52],
        [0.5, -0.3],
        [0.36, -0.05],
        [0.3, 0.1],
      ],
      64,
    ),
  );
  // Fitting follows the build, and both come after the last part.
  stage.build().fit(0.015);
  const spots = [
    { at: [0.02, 5.95, 0.1] as Point, size: 90, phase: 0.25 },
    { at: [-0.16, 3.6, 1.1] as Point, size: 60, phase: 0.22 },
    { at: [-0.62, 2.42, 0.9] as Point, size: 40, phase: 0.2 },
    { at: [-1.9, 0.2, 0.6] as Point, size: 46, phase: 0.27 },
  ];
  return { stage, finish: { exposure: 1.1 }, pose: (t) => twinkle(stage, spots, t) };
};
