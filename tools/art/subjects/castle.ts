import { BoxGeometry, Shape } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { seeded, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, plate, ring, rod, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { pinkSapphire, topaz } from '../studio/stones.ts';

const stoneWall: Look = {
  color: '#fff0f2',
  metalness: 0.1,
  roughness: 0.34,
  clearcoat: 0.8,
  clearcoatRoughness: 0.12,
  emissive: '#6a2c60',
  emissiveIntensity: 0.14,
};
const roof = enamel('#5a14e0');
const pink = enamel('#e01c90');
const cloud: Look = { color: '#f4e6ff', metalness: 0, roughness: 0.9, emissive: '#b48ae0', emissiveIntensity: 0.24 };
export const dark = candy('#2a0a5c');
export const bright = lit('#ffc24a', 3.2);

const arch = (width: number, height: number): Shape => {
  const shape = new Shape();
  shape.moveTo(-width, 0);
  shape.lineTo(-width, height);
  shape.absarc(0, height, width, Math.PI, 0, true);
  shape.lineTo(width, 0);
  return shape;
};
const [pane, casing] = [plate(arch(0.1, 0.2), 0.02, 0.005, 12), plate(arch(0.145, 0.2), 0.01, 0.02, 12)];

interface Tower {
  x: number;
  z: number;
  radius: number;
  height: number;
  roof: number;
  look?: Look;
  windows: number;
}

function addTower(stage: Stage, { x, z, radius, height, roof: rise, look = roof, windows }: Tower, window: Look): void {
  const at = place(x, 0, z);
  const wall: [number, number][] = [
    [radius * 1.12, 0],
    [radius * 1.02, 0.12],
    [radius * 0.96, height - 0.34],
    [radius * 1.2, height - 0.14],
    [radius * 1.2, height],
    [radius * 0.9, height],
  ];
  stage.add(stoneWall, turned(wall, 64), at);
  stage.add(
    look,
    turned(
      [
        [radius * 1.34, height + 0.02],
        [radius * 1.06, height + rise * 0.2],
        [radius * 0.6, height + rise * 0.56],
        [0.02, height + rise],
      ],
      64,
    ),
    at,
  );
  const lying = { turn: [90, 0, 0] as Point };
  stage.add(gold, ring(radius * 1.32, 0.04, 70), within(at, place(0, height + 0.02, 0, lying)));
  stage.add(gold, ring(radius * 1.2, 0.028, 70), within(at, place(0, height - 0.13, 0, lying)));
  for (let i = 0; i < 10; i++) {
    const angle = (i / 10) * turn;
    const on = (away: number, y: number): Point => [Math.sin(angle) * away, y, Math.cos(angle) * away];
    const rib = [
      on(radius * 1.34, height + 0.03),
      on(radius * 1.07, height + rise * 0.2),
      on(radius * 0.61, height + rise * 0.56),
      on(0.02, height + rise),
    ];
    stage.add(gold, rod(rib, 0.018, { along: 30, around: 6 }), at);
  }
  stage.add(gold, ball(0.075, 16), within(at, place(0, height + rise + 0.03, 0)));
  stage.add(
    gold,
    rod(
      [
        [0, height + rise, 0],
        [0, height + rise + 0.46, 0],
      ],
      0.018,
      { along: 4, around: 6 },
    ),
    at,
  );
  const flag = new Shape();
  flag.moveTo(0, 0);
  flag.bezierCurveTo(0.14, 0.07, 0.26, -0.07, 0.42, 0.02);
  flag.lineTo(0.3, 0.11);
  flag.lineTo(0.42, 0.22);
  flag.bezierCurveTo(0.26, 0.13, 0.14, 0.27, 0, 0.2);
  stage.add(pink, plate(flag, 0.01, 0.006, 10), within(at, place(0.01, height + rise + 0.24, 0)));
  // A wreath of stones under the roof, and golden edges down the wall.
  const stones = Math.round(radius * 17);
  for (let i = 0; i < stones; i++) {
    const degrees = ((i + 0.5) / stones) * 360;
    const out = within(
      at,
      within(place(0, height - 0.07, 0, { turn: [0, degrees, 0] }), place(0, 0, radius * 1.21, { size: 0.062 })),
    );
    setStone(stage, smallCut, i % 2 ? topaz : pinkSapphire, out, { plain: true });
  }
  for (const degrees of [-62, 62]) {
    const angle = (degrees * turn) / 360;
    const edge = [0.1, height * 0.5, height - 0.36].map(
      (y): Point => [Math.sin(angle) * radius, y, Math.cos(angle) * radius],
    );
    stage.add(gold, rod(edge, 0.026, { along: 12, around: 8 }), at);
  }
  for (let row = 0; row < windows; row++) {
    const y = height - 0.78 - row * 0.72;
    for (const angle of row % 2 ? [-32, 32] : [0]) {
      const out = within(
        at,
        within(
          place(0, y, 0, { turn: [0, angle, 0] }),
          place(0, 0, radius * 1.0, { size: Math.min(1.25, radius * 2) }),
        ),
      );
      stage.add(gold, casing, out);
      stage.add(window, pane, within(out, place(0, 0, 0.03)));
    }
  }
}

export const castle = (window: Look) => (): Subject => {
  const stage = new Stage({ width: 640, height: 680, view: 8.4, at: [0, 3, 0], lift: 8, distance: 34, cells: 230 });
  const towers: Tower[] = [
    { x: 0, z: -0.7, radius: 0.84, height: 4, roof: 2.3, windows: 3 },
    { x: -1.3, z: -0.3, radius: 0.52, height: 3.1, roof: 1.6, windows: 3, look: pink },
    { x: 1.3, z: -0.3, radius: 0.52, height: 3.1, roof: 1.6, windows: 3, look: pink },
    { x: -2.35, z: 0, radius: 0.48, height: 2.2, roof: 1.35, windows: 2 },
    { x: 2.35, z: 0, radius: 0.48, height: 2.2, roof: 1.35, windows: 2 },
    { x: -0.78, z: 0.75, radius: 0.34, height: 1.75, roof: 0.95, windows: 1 },
    { x: 0.78, z: 0.75, radius: 0.34, height: 1.75, roof: 0.95, windows: 1 },
  ];
  for (const tower of towers) addTower(stage, tower, window);
  for (const [x, z, width, height] of [
    [-1.75, 0.1, 1.6, 1.35],
    [1.75, 0.1, 1.6, 1.35],
    [0, 0.7, 1.4, 1.3],
  ] as const) {
    stage.add(stoneWall, new BoxGeometry(width, height, 0.4), place(x, height / 2, z));
    stage.add(gold, new BoxGeometry(width, 0.05, 0.46), place(x, height - 0.06, z));
    for (let i = 0; i < 5; i++) {
      stage.add(
        stoneWall,
        new BoxGeometry(width * 0.12, 0.2, 0.44),
        place(x + (i / 4 - 0.5) * width * 0.86, height + 0.1, z),
      );
    }
  }
  const gate = place(0, 0, 0.93, { size: 2.5 });
  stage.add(gold, casing, gate);
  stage.add(window, pane, within(gate, place(0, 0, 0.02)));
  setStone(stage, roundCut, topaz, place(0, 1.06, 0.95, { size: 0.13 }), { rim: 0.2 });
  for (const x of [-1.75, 1.75])
    setStone(stage, smallCut, pinkSapphire, place(x, 0.78, 0.33, { size: 0.14 }), { rim: 0.2 });
  stage.add(
    warmGold,
    turned(
      [
        [3.05, -0.14],
        [3.12, -0.06],
        [3, 0.02],
        [0.001, 0.02],
      ],
      120,
    ),
    place(0, 0, 0, { size: [1, 1, 0.5] }),
  );
  // It stands on a cloud.
  const dice = seeded(6);
  for (let i = 0; i < 46; i++) {
    const angle = (i / 46) * turn * 3;
    const away = 0.55 + 0.45 * dice();
    const size = 0.36 + 0.36 * dice();
    stage.add(
      cloud,
      ball(size, 28),
      place(
        Math.sin(angle) * 3.05 * away,
        -0.42 - 0.28 * dice() - 0.3 * (1 - away),
        Math.cos(angle) * 1.4 * away + 0.2,
      ),
    );
  }
  return { stage: stage.build(), finish: { exposure: 1.1, glow: 1.5, threshold: 1.5 } };
};
