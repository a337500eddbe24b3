/*
 * Builds a jewelled carnival mask and the ostrich feathers behind it. The mask is described as a
 * right half and added twice, the second time mirrored, while stones on the middle line are added
 * once. The outline, the opening of the eye and the depth function are shared by the plate, the
 * gold edges and the stones, so a change to one of them moves all the decoration with it. The
 * catalog picture combines feathers and mask, and `part` prepares a stage for any piece that its
 * caller adds.
 */
import { Color, Vector2 } from 'three';
import { roundCut, smallCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { leaf } from '../studio/leaves.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { bell, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { rod, surface, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { amethyst, diamond, emerald, ruby, sapphire } from '../studio/stones.ts';

/**
 * Pixels per unit of the scene in pictures from `part`, so that separately drawn pieces have the
 * same scale.
 */
export const unit = 110;
const face = enamel('#c00a78');
const plume: Look = {
  color: '#ffffff',
  metalness: 0.55,
  roughness: 0.34,
  clearcoat: 0.3,
  emissive: '#ffffff',
  emissiveIntensity: 0.14,
};
const eye = { x: 0.56, y: 0.02 };

/** Half of the outline, from between the eyes around the temple to the nose. */
const outline = way([
  [0, 0.3, 0],
  [0.34, 0.52, 0],
  [0.86, 0.62, 0],
  [1.36, 0.98, 0],
  [1.3, 0.42, 0],
  [1.12, 0, 0],
  [0.84, -0.42, 0],
  [0.46, -0.5, 0],
  [0.16, -0.52, 0],
  [0, -0.66, 0],
]);
/**
 * A slanted almond shape, taller towards the temple. At angle 0 the outer corner is at about
 * (0.88, 0.10), and at half a turn the inner one is at about (0.24, -0.06).
 */
const eyeLine = (angle: number): Vector2 => {
  const [along, up] = [Math.cos(angle) * 0.33, Math.sin(angle) * (0.135 + 0.03 * Math.cos(angle))];
  return new Vector2(eye.x + along * 0.96 - up * 0.2, eye.y + up + along * 0.24);
};
/** Curved around the face, with a ridge for the nose. */
const depth = (x: number, y: number) => 0.5 - 0.3 * x * x + 0.2 * bell(0, 0.2, x) * ease(0.3, -0.4, y);

/** The right half: rings from the eye to the edge. */
function half(from: number, to: number, lift: number) {
  const edge = outline.getSpacedPoints(130).map(({ x, y }) => new Vector2(x, y));
  // Closes the outline along the middle line, where both halves meet.
  const rim = [...edge, ...Array.from({ length: 30 }, (_, i) => new Vector2(0, mix(-0.66, 0.3, (i + 1) / 30)))];
  // Each rim point is paired with the eye point in roughly the same direction, which keeps the
  // strips between them from twisting.
  const angles = rim.map(({ x, y }) => Math.atan2(y - eye.y, x - eye.x));
  return surface(160, 24, (u, v) => {
    // The rim has 131 points on the outline and 30 on the middle line, so indices 0 to 160 match
    // the 160 steps of the surface. Change these numbers together.
    const index = Math.round(u * 160);
    // `from` and `to` are shares of the way from eye to rim: 0 to 1 fills the half, 0.02 to 0.2
    // gives a band around the eye. `lerp` changes the new vector from `eyeLine`, not the rim.
    const { x, y } = eyeLine(angles[index]!).lerp(rim[index]!, mix(from, to, v));
    return [x, y, depth(x, y) + lift];
  });
}

export function addMask(stage: Stage): void {
  const mirror = place(0, 0, 0, { size: [-1, 1, 1] });
  for (const side of [place(), mirror]) {
    stage.add(face, half(0, 1, 0), side);
    stage.add(warmGold, half(0.02, 0.2, 0.025), side);
    const edge = outline.getSpacedPoints(60).map(({ x, y }): Point => [x, y, depth(x, y) + 0.01]);
    stage.add(gold, rod(edge, 0.042, { along: 160 }), side);
    // The first point is not repeated at the end, because the closed rod joins both ends itself.
    const lid = Array.from({ length: 40 }, (_, i): Point => {
      const { x, y } = eyeLine((i / 40) * turn);
      return [x, y, depth(x, y) + 0.03];
    });
    stage.add(gold, rod(lid, 0.03, { along: 120, closed: true }), side);
    const curls: [number, number, number, number, number][] = [
      [0.9, 0.16, 60, 0.82, -300],
      [0.86, -0.1, -40, 0.7, 280],
      [0.3, 0.34, 30, 0.6, -60],
      [0.28, -0.3, 200, 0.5, -300],
      [0.5, -0.32, 10, 0.5, 240],
    ];
    for (const [x, y, heading, length, bend] of curls) {
      const spine = scroll(x, y, heading, length, bend, { late: 1.5 }).map(
        ([px, py]): Point => [px, py, depth(px, py) + 0.04],
      );
      stage.add(
        gold,
        leaf(spine, (t) => 0.045 * (1 - 0.65 * t), { thick: 0.8, ridge: 0.2 }),
        side,
      );
    }
    // Follows the upper edge from 10 to 43 percent of the outline's length, moved slightly
    // inwards.
    for (let i = 0; i < 7; i++) {
      const { x, y } = outline.getPointAt(0.1 + i * 0.055);
      setStone(stage, smallCut, diamond, within(side, place(x * 0.97, y - 0.07, depth(x, y) + 0.05, { size: 0.045 })), {
        plain: true,
      });
    }
    setStone(
      stage,
      roundCut,
      emerald,
      within(side, place(1.2, 0.66, depth(1.2, 0.66) + 0.07, { turn: [0, 34, 0], size: 0.1 })),
      { rim: 0.18 },
    );
  }
  // The outline dips to 0.3 in the middle, so this stone and the next are centred above the edge.
  setStone(stage, stepCut, ruby, place(0, 0.36, depth(0, 0.36) + 0.1, { turn: [0, 0, 90], size: [0.2, 0.15, 0.15] }), {
    rim: 0.14,
    beads: true,
  });
  setStone(stage, roundCut, amethyst, place(0, 0.68, 0.5, { size: 0.1 }), { rim: 0.2 });
  addJewels(stage);
}

interface Plume {
  root: string;
  tip: string;
}

export const plumes: Record<'violet' | 'pink' | 'blue', Plume> = {
  violet: { root: '#ff5ad0', tip: '#5a10e0' },
  pink: { root: '#ffc83c', tip: '#ff1c80' },
  blue: { root: '#8affd8', tip: '#0a78ff' },
};

/** An ostrich feather that starts at the origin: soft strands on both sides, and a bent tip. */
export function addPlume(stage: Stage, { root, tip }: Plume, at = place()): void {
  const spine = scroll(0, 0, 90, 2.5, -58, { late: 3, steps: 24 });
  const line = way(spine);
  const [from, to] = [new Color(root), new Color(tip)];
  stage.add(
    gold,
    rod(spine, (t) => 0.03 * (1 - 0.7 * t), { along: 60, around: 8 }),
    at,
  );
  for (let i = 0; i < 46; i++) {
    // Leaves the lowest 13 percent of the quill bare.
    const t = 0.13 + (i / 46) * 0.87;
    const { x, y } = line.getPointAt(t);
    const ahead = line.getTangentAt(t);
    const heading = (Math.atan2(ahead.y, ahead.x) * 360) / turn;
    for (const side of [-1, 1]) {
      // Strands are about 0.51 long at the bottom, 0.62 just before the middle and 0.3 at the tip.
      const length = 0.62 * Math.sin(Math.PI * (0.16 + 0.76 * t)) ** 0.6;
      // Strands leave the quill at about 57 degrees near the bottom and 23 at the tip. The
      // variation in bend and depth depends on `i` alone, so each feather has the same shape.
      const strand = scroll(x, y, heading + side * (62 - 40 * t), length, side * (44 + 14 * Math.sin(i * 2.1)), {
        late: 1.2,
        z: 0.02 * (i % 3),
        rise: 0.1,
        steps: 8,
      });
      const shape = leaf(strand, (s) => 0.05 * Math.sin(Math.PI * (0.12 + 0.88 * s)) + 0.004, {
        thick: 0.3,
        along: 14,
        around: 10,
      });
      // The colour changes along the quill and also outwards along each strand. `from` is cloned
      // because `lerp` would otherwise change it for all later spots.
      stage.add(
        plume,
        tinted(shape, (spot) =>
          from.clone().lerp(to, ease(0, 0.75, t * 0.75 + Math.hypot(spot.x - x, spot.y - y) * 0.5)),
        ),
        at,
      );
    }
  }
}

export function part(width: number, height: number, y: number, add: (stage: Stage) => void): () => Subject {
  return () => {
    const stage = new Stage({
      width: width * unit,
      height: height * unit,
      view: height,
      at: [0, y, 0],
      distance: 16,
      cells: 180,
    });
    add(stage);
    return { stage: stage.build(), finish: { exposure: 1.12 } };
  };
}

/**
 * Ordered from back to front: `whole` places each feather 0.06 further forwards than the previous
 * one, and the large middle one comes last.
 */
export const fan = [
  { kind: 'blue', turn: -74, size: 0.76 },
  { kind: 'blue', turn: 74, size: 0.76 },
  { kind: 'violet', turn: -50, size: 0.9 },
  { kind: 'violet', turn: 50, size: 0.9 },
  { kind: 'pink', turn: -26, size: 1 },
  { kind: 'pink', turn: 26, size: 1 },
  { kind: 'violet', turn: 0, size: 1.1 },
] as const;

/** The catalog picture, which emphasises the mask. The feathers are smaller. */
export function whole(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 4.6, at: [0, 0.9, 0], distance: 16, cells: 190 });
  for (const [i, { kind, turn: lean, size }] of fan.entries()) {
    // A feather bends to the right, so those on the left are mirrored to bend outwards too.
    const side = lean < 0 ? -1 : 1;
    addPlume(
      stage,
      plumes[kind],
      place(lean * 0.013, 0.35, -0.35 + i * 0.06, { turn: [0, 0, -lean * 0.8], size: [side * size, size, size] }),
    );
  }
  addMask(stage.at(place(0, 0, 0.1, { size: [1.5, 1.62, 1.5] })));
  stage.build().fit(0.01);
  const spots = [{ at: [-0.1, 0.72, 1.3] as Point, size: 42, phase: 0.25 }];
  return { stage, finish: { exposure: 1.16 }, pose: (t) => twinkle(stage, spots, t) };
}

/** Large stones on cheeks and forehead, and drops along the lower edge. */
function addJewels(stage: Stage): void {
  for (const side of [place(), place(0, 0, 0, { size: [-1, 1, 1] })]) {
    for (const [x, y, size, stone] of [
      [0.5, 0.4, 0.1, sapphire],
      [0.84, 0.42, 0.085, diamond],
      [1.08, 0.16, 0.085, ruby],
      [0.78, -0.26, 0.09, sapphire],
      [0.46, -0.32, 0.08, diamond],
    ] as const) {
      // Stones further from the middle turn further outwards to follow the curve, for example 16
      // degrees at x 0.5.
      const at = place(x, y, depth(x, y) + 0.08, { turn: [0, 32 * x, 0], size });
      setStone(stage, roundCut, stone, within(side, at), { rim: 0.2, claws: 4 });
    }
    for (const [t, stone] of [
      [0.66, ruby],
      [0.75, diamond],
      [0.84, ruby],
    ] as const) {
      const { x, y } = outline.getPointAt(t);
      const at = place(x, y - 0.16, depth(x, y) + 0.02, { size: [0.065, 0.1, 0.065] });
      setStone(stage, roundCut, stone, within(side, at), { rim: 0.22, claws: 0 });
    }
  }
}
