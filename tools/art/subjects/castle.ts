/*
 * Builds a castle of seven towers, three walls and a golden plate on a cloud. The material of the
 * windows is the only input, and it is passed down through towers and walls to each pane. Shapes
 * and random draws do not depend on it, so the dark and the lit picture match in everything but
 * their glass. Towers and walls stand on y = 0, and parts near a tower's top are measured down
 * from its height.
 */
import { BoxGeometry, Color, Shape } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, foliage, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { curve, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, plate, ring, rod, surface, tinted, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { pinkSapphire, topaz } from '../studio/stones.ts';

const marble: Look = {
  color: '#fff0f2',
  metalness: 0.1,
  roughness: 0.34,
  clearcoat: 0.8,
  clearcoatRoughness: 0.12,
  emissive: '#6a2c60',
  emissiveIntensity: 0.14,
};
const cloud: Look = { color: '#f4e6ff', metalness: 0, roughness: 0.9, emissive: '#b48ae0', emissiveIntensity: 0.24 };
const violet = enamel('#5a14e0');
const pink = enamel('#e01c90');
const blossom = candy('#ff4a9a', '#ffd0e8');
export const dark = candy('#2a0a5c');
/** The panes have their own colours: warm above, nearly white below. */
export const bright = lit('#ffffff', 2.6);

/**
 * width is half the opening and height only the straight part; the half circle adds width on top.
 * arch(0.1, 0.2) is thus 0.2 wide and 0.3 tall, with its origin at the middle of the foot.
 */
const arch = (width: number, height: number): Shape => {
  const shape = new Shape();
  shape.moveTo(-width, 0);
  shape.lineTo(-width, height);
  shape.absarc(0, height, width, Math.PI, 0, true);
  shape.lineTo(width, 0);
  return shape;
};
const [low, high] = [new Color('#ffe48a'), new Color('#ff8a1c')];
/**
 * Made once and shared by all windows. The gradient ends at y = 0.3, the top of the arch, so a
 * change to the arch needs a new upper limit here.
 */
const pane = tinted(plate(arch(0.1, 0.2), 0.02, 0.005, 12), ({ y }) => low.clone().lerp(high, ease(0.02, 0.3, y)));
const casing = plate(arch(0.145, 0.2), 0.01, 0.02, 12);

/**
 * The layers are stacked along z: casing at 0, pane at 0.03, bars at 0.05. The place given is the
 * middle of the window's foot.
 */
function addWindow(stage: Stage, glass: Look, at: ReturnType<typeof place>): void {
  stage.add(gold, casing, at);
  stage.add(glass, pane, within(at, place(0, 0, 0.03)));
  const bars: Point[][] = [
    [
      [0, 0, 0.05],
      [0, 0.3, 0.05],
    ],
    [
      [-0.1, 0.16, 0.05],
      [0.1, 0.16, 0.05],
    ],
  ];
  for (const bar of bars) stage.add(gold, rod(bar, 0.011, { along: 2, around: 6 }), at);
}

/**
 * radius is a base value that the wall, rings and roof multiply by their own factors, so the roof
 * is wider than the wall. height reaches up to the gallery and roof is the rise above it: the
 * middle tower ends at 4 + 2.3 = 6.3, before its flag.
 */
interface Tower {
  x: number;
  z: number;
  radius: number;
  height: number;
  roof: number;
  look?: Look;
  windows: number;
  /** Whether roses grow on the tower. */
  roses?: boolean;
}

/** Rows of rounded, overlapping tiles. */
function tiledRoof(radius: number, height: number, rise: number) {
  const outline = curve([0, 1.36], [0.2, 1.06], [0.56, 0.6], [1, 0.02]);
  // About eight rows per unit of height keep the tiles alike on all roofs: a rise of 2.3 gives 18
  // rows and 0.95 gives 8.
  const rows = Math.round(rise * 8);
  const tiles = 14;
  const shade = (u: number, v: number) => {
    const row = Math.floor(v * rows);
    // 0 in the middle of a tile and 1 at its sides. Odd rows are shifted by half a tile, so at u *
    // tiles = 3.5 an even row has a middle and an odd row a joint.
    const across = Math.abs(((((u * tiles + (row % 2) / 2) % 1) + 1) % 1) - 0.5) * 2;
    // 0 on the round lower edge of a tile, 1 where the next one covers it.
    return Math.max(0, ((v * rows) % 1) - 0.3 * across ** 2) * (1 - 0.5 * across ** 6);
  };
  return surface(
    tiles * 12,
    rows * 7,
    (u, v) => {
      // The lower edge of a tile stands out by up to 0.045 and the covered part by nothing, which
      // makes the steps between rows. The factor 1 - v flattens them towards the narrow tip. The
      // tint uses the same shade, so the dark parts coincide with the recessed ones.
      const away = radius * outline(v) + 0.045 * (1 - shade(u, v)) * (1 - v);
      return [Math.sin(u * turn) * away, height + rise * v, Math.cos(u * turn) * away];
    },
    { tint: (u, v) => new Color(1, 1, 1).multiplyScalar(mix(1.25, 0.5, shade(u, v))) },
  );
}

function addTower(stage: Stage, tower: Tower, glass: Look): void {
  const { x, z, radius, height, roof, look = violet, windows, roses = false } = tower;
  const at = place(x, 0, z);
  const on = (angle: number, away: number, y: number): Point => [Math.sin(angle) * away, y, Math.cos(angle) * away];
  const level = (y: number) => within(at, place(0, y, 0, { turn: [90, 0, 0] }));
  // The outline runs from foot to top. The flare below the gallery is given relative to height, so
  // it keeps its shape on short and tall towers.
  const wall: [number, number][] = [
    [radius * 1.12, 0],
    [radius * 1.02, 0.12],
    [radius * 0.96, height - 0.34],
    [radius * 1.2, height - 0.14],
    [radius * 1.2, height],
    [radius * 0.9, height],
  ];
  stage.add(marble, turned(wall, 64), at);
  stage.add(look, tiledRoof(radius, height + 0.02, roof), at);
  stage.add(gold, ring(radius * 1.36, 0.04, 70), level(height + 0.02));
  stage.add(gold, ring(radius * 1.2, 0.028, 70), level(height - 0.14));
  stage.add(gold, ring(radius * 1.04, 0.03, 70), level(0.14));
  // Brackets below the gallery, with a stone between each two.
  const consoles = Math.round(radius * 20);
  for (let i = 0; i < consoles; i++) {
    const angle = (i / consoles) * turn;
    const line = [
      on(angle, radius * 0.97, height - 0.42),
      on(angle, radius * 1.03, height - 0.28),
      on(angle, radius * 1.2, height - 0.16),
    ];
    stage.add(
      gold,
      rod(line, (t) => 0.014 + 0.016 * t, { along: 8, around: 7 }),
      at,
    );
    const between = ((i + 0.5) / consoles) * 360;
    // The outer place turns and the inner one then moves along the turned z axis, so the stone
    // ends up on the wall and faces outwards. Its height lies on the upright part of the gallery,
    // between -0.14 and 0 from the top.
    const stone = within(
      place(0, height - 0.065, 0, { turn: [0, between, 0] }),
      place(0, 0, radius * 1.21, { size: 0.058 }),
    );
    setStone(stage, smallCut, i % 2 ? topaz : pinkSapphire, within(at, stone), { plain: true });
  }
  for (let row = 0; row < windows; row++) {
    // Even rows have one window at the front, odd rows two at the sides, so three rows make four
    // windows.
    for (const degrees of row % 2 ? [-32, 32] : [0]) {
      const out = place(0, height - 0.92 - row * 0.72, 0, { turn: [0, degrees, 0] });
      // Small towers get smaller windows: radius 0.34 gives size 0.68. The limit of 1.25 keeps the
      // top casing, about 0.43 tall, below the brackets, which start 0.42 under the top while the
      // window's foot is 0.92 under it.
      addWindow(stage, glass, within(at, within(out, place(0, 0, radius, { size: Math.min(1.25, radius * 2) }))));
    }
  }
  if (roses) addRoses(stage, tower);
  addFlag(stage, within(at, place(0, height + roof, 0)));
}

function addFlag(stage: Stage, at: ReturnType<typeof place>): void {
  const pole: Point[] = [
    [0, 0, 0],
    [0, 0.46, 0],
  ];
  stage.add(gold, ball(0.075, 16), within(at, place(0, 0.03, 0)));
  stage.add(gold, rod(pole, 0.018, { along: 4, around: 6 }), at);
  const cloth = new Shape();
  cloth.moveTo(0, 0);
  cloth.bezierCurveTo(0.14, 0.07, 0.26, -0.07, 0.42, 0.02);
  cloth.lineTo(0.3, 0.11);
  cloth.lineTo(0.42, 0.22);
  // This edge is the lower one moved up by 0.2 and drawn backwards, so the waving flag has the
  // same width along its curve.
  cloth.bezierCurveTo(0.26, 0.13, 0.14, 0.27, 0, 0.2);
  stage.add(pink, plate(cloth, 0.01, 0.006, 10), within(at, place(0.01, 0.24, 0)));
}

/** Roses that wind around a tower up to its gallery. */
function addRoses(stage: Stage, { x, z, radius, height }: Tower): void {
  // The seed comes from x, so each tower gets its own arrangement: -1.3 gives 27 and 1.3 gives 53.
  // The added 40 keeps it positive for the towers on the left.
  const dice = seeded(Math.round(x * 10) + 40);
  const count = Math.round(height * 64);
  // Towers left and right of the middle wind in opposite directions. Six radians are a little less
  // than one full turn.
  const side = x < 0 ? 1 : -1;
  for (let i = 0; i < count; i++) {
    const t = i / count;
    const angle = side * (t * 6 - 1.4) + (dice() - 0.5) * 0.22;
    // The climb ends at height - 0.65, so even with the random shift of 0.065 the roses stay below
    // the brackets.
    const [y, away] = [0.1 + t * (height - 0.75) + (dice() - 0.5) * 0.13, radius * 1.02];
    const spot = place(x + Math.sin(angle) * away, y, z + Math.cos(angle) * away);
    // Two leaves follow each rose. Both branches draw exactly one number, so swapping leaves and
    // roses does not disturb the later positions.
    if (i % 3) stage.add(foliage, ball(0.036 + 0.02 * dice(), 8), spot);
    else stage.add(blossom, ball(0.042 + 0.022 * dice(), 12), spot);
  }
}

const towers: Tower[] = [
  { x: 0, z: -0.7, radius: 0.84, height: 4, roof: 2.3, windows: 3 },
  { x: -1.3, z: -0.3, radius: 0.52, height: 3.1, roof: 1.6, windows: 3, look: pink, roses: true },
  { x: 1.3, z: -0.3, radius: 0.52, height: 3.1, roof: 1.6, windows: 3, look: pink, roses: true },
  { x: -2.35, z: 0, radius: 0.48, height: 2.2, roof: 1.35, windows: 2 },
  { x: 2.35, z: 0, radius: 0.48, height: 2.2, roof: 1.35, windows: 2 },
  { x: -0.78, z: 0.75, radius: 0.34, height: 1.75, roof: 0.95, windows: 1, roses: true },
  { x: 0.78, z: 0.75, radius: 0.34, height: 1.75, roof: 0.95, windows: 1, roses: true },
];

function addWalls(stage: Stage, glass: Look): void {
  for (const [x, z, width, height] of [
    [-1.75, 0.1, 1.6, 1.35],
    [1.75, 0.1, 1.6, 1.35],
    [0, 0.7, 1.4, 1.42],
  ] as const) {
    // A box is centred on its origin, so it is raised by half its height to stand on the ground.
    // The golden strip is deeper than the wall and ends just below its top, which keeps their
    // faces from coinciding.
    stage.add(marble, new BoxGeometry(width, height, 0.4), place(x, height / 2, z));
    stage.add(gold, new BoxGeometry(width, 0.05, 0.46), place(x, height - 0.03, z));
    for (let i = 0; i < 5; i++) {
      // The outer two reach 0.43 + 0.06 = 0.49 of the width from the middle, so they stay within
      // the wall.
      const merlon = place(x + (i / 4 - 0.5) * width * 0.86, height + 0.1, z);
      stage.add(marble, new BoxGeometry(width * 0.12, 0.2, 0.44), merlon);
      stage.add(gold, ball(0.04, 10), within(merlon, place(0, 0.13, 0)));
    }
  }
  // Banners beside the gate, each with a stone.
  const banner = new Shape();
  banner.moveTo(-0.17, 0.4);
  banner.lineTo(-0.17, -0.26);
  banner.lineTo(0, -0.42);
  banner.lineTo(0.17, -0.26);
  banner.lineTo(0.17, 0.4);
  for (const x of [-1.62, 1.62]) {
    const at = place(x, 0.78, 0.34);
    stage.add(gold, plate(banner, 0.01, 0.03, 4), at);
    stage.add(violet, plate(banner, 0.03, 0.005, 4), within(at, place(0, 0, 0.03)));
    setStone(stage, roundCut, pinkSapphire, within(at, place(0, 0.06, 0.08, { size: 0.1 })), { rim: 0.2 });
  }
  // The gate is a window at 2.5 times the size. It stands at z 0.93, just in front of the wall's
  // face at 0.7 + 0.2.
  addWindow(stage, glass, place(0, 0.1, 0.93, { size: 2.5 }));
  setStone(stage, roundCut, topaz, place(0, 1.16, 0.95, { size: 0.13 }), { rim: 0.2, beads: true });
  for (let step = 0; step < 3; step++) {
    // Step 0 is the narrowest and lies on top; each later one is wider and 0.09 lower, down to the
    // ground.
    const wide = 0.5 + step * 0.16;
    stage.add(
      marble,
      turned(
        [
          [0.001, 0],
          [wide, 0],
          [wide, 0.09],
          [0.001, 0.09],
        ],
        60,
      ),
      place(0, 0.09 * (2 - step), 0.95),
    );
  }
}

/** A golden plate on a cloud. */
function addGround(stage: Stage): void {
  // Halves the depth of the round plate. The stones below are placed in the castle's own space, so
  // their radii 3.13 and 1.57 must follow this factor by hand.
  const oval = place(0, 0, 0, { size: [1, 1, 0.5] });
  stage.add(
    warmGold,
    turned(
      [
        [3.05, -0.16],
        [3.14, -0.06],
        [3, 0.02],
        [0.001, 0.02],
      ],
      120,
    ),
    oval,
  );
  for (let i = 0; i < 44; i++) {
    const angle = ((i + 0.5) / 44) * turn;
    const at = place(Math.sin(angle) * 3.13, -0.07, Math.cos(angle) * 1.57, {
      turn: [0, (angle * 360) / turn, 0],
      size: 0.06,
    });
    setStone(stage, smallCut, i % 2 ? topaz : pinkSapphire, at, { plain: true });
  }
  const dice = seeded(6);
  for (let i = 0; i < 70; i++) {
    const angle = (i / 70) * turn * 3;
    const away = 0.5 + 0.5 * dice();
    const size = 0.26 + 0.3 * dice();
    // Subtracting size puts the top of each ball at -0.22 or lower, under the plate's lowest edge
    // at -0.16, whatever the dice give. Balls nearer the middle sink a little further.
    const y = -0.22 - size - 0.26 * dice() - 0.25 * (1 - away);
    stage.add(cloud, ball(size, 28), place(Math.sin(angle) * 3.1 * away, y, Math.cos(angle) * 1.5 * away + 0.1));
  }
}

/** `glass`: the material for dark or lit windows. */
export const castle = (glass: Look) => (): Subject => {
  const stage = new Stage({
    width: 640,
    height: 740,
    view: 9.25,
    at: [0, 2.575, 0],
    lift: 8,
    distance: 34,
    cells: 230,
  });
  for (const tower of towers) addTower(stage, tower, glass);
  addWalls(stage, glass);
  addGround(stage);
  return { stage: stage.build(), finish: { exposure: 1.1, glow: 1.5, threshold: 1.5 } };
};
