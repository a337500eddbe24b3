import { Vector3 } from 'three';
import { lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../../studio/looks.ts';
import { mix } from '../../studio/numbers.ts';
import { type Point, place, way, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball, rod } from '../../studio/shapes.ts';
import type { Stage } from '../../studio/stage.ts';
import { diamond, ruby } from '../../studio/stones.ts';
import { addPlumeAlong } from '../../subjects/plumage.ts';
import { arc, around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { besides, curtains, damask } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const ground = enamel('#6a0414');
const velvet: Parameters<typeof curtains>[1] = [
  [20, 2, 6],
  [236, 24, 50],
];
/** Feathers of red metal. */
const rubied: Look = {
  color: '#ffffff',
  metalness: 0.82,
  roughness: 0.25,
  emissive: '#ffffff',
  emissiveIntensity: 0.08,
};
const champagne: Look = {
  color: '#fff0d8',
  metalness: 0.9,
  roughness: 0.2,
  emissive: '#ffd8a0',
  emissiveIntensity: 0.22,
};
/** Between glossy and rough, so that it shines without a separate reflection in each feather. */
const leafGold: Look = { ...warmGold, color: '#ffdc98', roughness: 0.17, emissive: '#b07c28', emissiveIntensity: 0.4 };

/**
 * The right half of a crown as wide as the ring: five lilies with a large stone each. The middle one is the tallest,
 * and the others lean outwards.
 */
function addCrown(stage: Stage): void {
  const rim = (away: number, thick: number) =>
    arc(
      -3,
      49,
      () => away,
      () => [thick, thick],
    );
  stage.add(gold, rim(0.662, 0.03), place(0, 0, 0.4));
  stage.add(gold, rim(0.8, 0.034), place(0, 0, 0.4));
  const tongue = blade(0.27, { ridge: 0.5, thick: 0.34 });
  const curled = blade(0.2, { ridge: 0.5, thick: 0.34, bend: 0.42 });
  for (const [x, y, lean, tall, stone, size] of [
    [0, 0.67, 0, 0.33, ruby, 0.118],
    [0.285, 0.62, 7, 0.33, diamond, 0.084],
    [0.55, 0.45, 15, 0.46, ruby, 0.1],
  ] as const) {
    const at = place(x, y, 0.46, { turn: [0, 0, -lean] });
    const lily = stage.whole(at);
    // The outer lily has no leaf on its outer side.
    for (const side of x > 0.5 ? [-1] : [1, -1]) {
      const leaf = place(side * 0.04, 0.04, 0, {
        turn: [0, 0, -side * 16],
        size: [side * tall * 0.7, tall * 0.74, 0.3],
      });
      lily.add(gold, curled, within(at, leaf));
    }
    lily.add(warmGold, tongue, within(at, place(0, 0, 0.03, { size: [tall, tall, 0.3] })));
    lily.add(pearl, ball(0.038, 24), within(at, place(0, tall + 0.015, 0.04)));
    setStone(lily, grandCut, stone, within(at, place(0, tall * 0.36, 0.14, { size })), { rim: 0.16, beads: !x });
  }
  // Low arches with a pearl between the lilies.
  for (const [from, to] of [
    [0, 0.285],
    [0.285, 0.55],
  ] as const) {
    const [left, right] = [from, to].map((x) => Math.sqrt(0.8 ** 2 - x * x)) as [number, number];
    const middle = [(from + to) / 2, (left + right) / 2 + 0.07, 0.42] as const;
    stage.add(gold, rod([[from, left, 0.4], [...middle], [to, right, 0.4]], 0.022));
    stage.add(pearl, ball(0.034, 24), place(middle[0], middle[1] + 0.035, 0.44));
  }
}

/** The arm of the right wing, from the ring to the joint, where it becomes the leading edge. */
const arm: readonly Point[] = [
  [0.68, -0.54, 0.04],
  [0.87, -0.2, 0.14],
  [0.97, 0.1, 0.18],
  [1.02, 0.4, 0.18],
  [1.13, 0.74, 0.1],
  [1.36, 1, -0.04],
];
/** The tips of the right wing's feathers, from its base to the top. */
const tips: readonly Point[] = [
  [1.02, -0.77, 0],
  [1.34, -0.62, 0],
  [1.7, -0.32, 0],
  [2.02, 0.04, 0],
  [2.13, 0.42, 0],
  [1.93, 0.73, 0],
  [1.69, 0.94, 0],
  [1.42, 1.01, 0],
];

/** The raised right wing. Its feathers spread from the arm, and the longest start at the joint. */
function addRaisedWing(stage: Stage, near: boolean): void {
  // On phones the wing is half as wide, and ends below the card's title.
  const [limb, outline] = [arm, tips].map((line) =>
    way(line.map(([x, y, z]): Point => (near ? [mix(0.76, x, 0.53), Math.min(y, 0.8 * y), z] : [x, y, z]))),
  ) as [ReturnType<typeof way>, ReturnType<typeof way>];
  for (const { count, part, width, z, look, dye } of [
    { count: 10, part: 1, width: 0.13, z: -0.34, look: leafGold, dye: ['#7c4408', '#ffeab0', '#fffaf0'] },
    { count: 9, part: 0.62, width: 0.112, z: -0.18, look: rubied, dye: ['#4c0008', '#d40c24', '#f83040'] },
    { count: 9, part: 0.34, width: 0.09, z: -0.02, look: champagne, dye: ['#80440c', '#ffffff', '#ffffff'] },
  ] as const) {
    for (let i = 0; i < count; i++) {
      const t = i / (count - 1);
      const root = limb.getPointAt(0.08 + 0.56 * t ** 0.8);
      const long = outline.getPointAt(t).sub(root).multiplyScalar(part);
      // The feathers sag first, and turn upwards at their ends.
      const down = new Vector3(long.y, -long.x, 0).multiplyScalar(0.13);
      const spine = [0, 0.25, 0.5, 0.75, 1].map((k): Point => {
        const at = root
          .clone()
          .addScaledVector(long, k)
          .addScaledVector(down, 4 * k * (1 - k));
        return [at.x, at.y, z + i * 0.008 + 0.06 * Math.sin(Math.PI * k)];
      });
      addPlumeAlong(stage, spine, { width: width * (0.66 + 0.34 * t), look, shaft: gold, dye });
    }
  }
  const thick = (t: number) => 0.016 + 0.07 * Math.sin(Math.PI * Math.min(1, 0.16 + 0.84 * t)) ** 1.3;
  stage.add(leafGold, rod(limb.getPoints(30), thick, { along: 90 }), place(0, 0, 0.06));
  for (const [i, t] of [0.32, 0.43, 0.55].entries()) {
    const { x, y, z } = limb.getPointAt(t);
    const size = 0.046 + 0.009 * i;
    setStone(stage, roundCut, diamond, place(x, y, z + 0.2, { size }), { rim: 0.2, claws: 4 });
  }
}

/** The highest level: a large crown above two wings, below the canopy of a throne. */
export const throne: Level = {
  accent: '#ffd585',
  light: '#ffa01c',
  night: '#16060a',
  closer: 1,
  open: true,
  crest: (stage, near) => {
    addRaisedWing(stage, near);
    band(stage, ground, 0.65, 0.765, 0.05, 0.24);
    hoop(stage, gold, 0.643, 0.026, 0.26);
    hoop(stage, gold, 0.772, 0.03, 0.25);
    stones(stage, [diamond, ruby], 0.706, { count: 30, size: 0.034, z: 0.29, cut: roundCut });
    addCrown(stage);
    setStone(stage, grandCut, ruby, around(148, 0.82, 0.46, { size: 0.095 }), { rim: 0.15, beads: true });
  },
  corner: (whole) => {
    // Small, to leave space for the wings.
    const stage = whole.at(place(0, 0, 0, { size: 0.6 }));
    addScrolls(stage, gold);
    const lily = blade(0.24, { ridge: 0.5, thick: 0.34 });
    for (const [lean, size] of [
      [10, 0.86],
      [80, 0.86],
      [45, 1.12],
    ] as const)
      stage.add(warmGold, lily, place(0.26, 0.26, 0.16 + size * 0.06, { turn: [8, 0, -lean], size }));
    setStone(stage, grandCut, ruby, place(0.3, 0.3, 0.42, { size: 0.24 }), { rim: 0.15, beads: true });
  },
  border: (stage) => {
    for (const [x, thick] of [
      [0.06, 0.036],
      [0.3, 0.026],
    ] as const)
      stage.add(
        gold,
        rod(
          [
            [x, -0.5, 0],
            [x, 0.5, 0],
            [x, 1.5, 0],
          ],
          thick,
        ),
      );
    const leaf = blade(0.4, { ridge: 0.5, thick: 0.34 });
    for (const y of [-0.5, 0, 0.5, 1]) {
      setStone(stage, roundCut, ruby, place(0.18, y + 0.25, 0.04, { size: 0.05 }), { rim: 0.24 });
      for (const way of [0, 180]) {
        for (const lean of [-32, 0, 32]) {
          stage.add(
            lean ? gold : warmGold,
            leaf,
            place(0.18, y + (way ? 0.01 : -0.01), 0.02, { turn: [6, 0, way + lean], size: lean ? 0.13 : 0.18 }),
          );
        }
      }
      stage.add(pearl, ball(0.03, 16), place(0.18, y, 0.07));
    }
  },
  cloth: (canvas, tall) => {
    const { width } = canvas.canvas;
    besides(canvas, 0.22, (layer) => damask(layer, '#b0182c', tall));
    // Only crimson, because another colour over the folds would make the file a third larger.
    curtains(canvas, velvet, width * 0.3);
    // Darkens the area behind the wings.
    const dusk = canvas.createLinearGradient(0, 0, 0, 560);
    dusk.addColorStop(0, '#0c020699');
    dusk.addColorStop(0.5, '#0c020680');
    dusk.addColorStop(1, '#0c020600');
    canvas.fillStyle = dusk;
    canvas.fillRect(0, 0, width, 560);
  },
  lights: (canvas) => {
    const { width, height } = canvas.canvas;
    lightUp(canvas, { x: width / 2, y: height - 200, radius: width / 2, color: '#8c0c1c', power: 0.3 });
  },
};
