import { Color, DoubleSide, QuadraticBezierCurve3, Shape, Vector3 } from 'three';
import { type Body, buildBody, buildCabin, type Cabin } from '../studio/bodywork.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Ink, Lacquer, line, type OnSkin, type Spot, smooth } from '../studio/lacquer.ts';
import { leaf } from '../studio/leaves.ts';
import { type Look, lit } from '../studio/looks.ts';
import type { Hall } from '../studio/near_lights.ts';
import { curve, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import type { Stone } from '../studio/stones.ts';
import { addArch, addWheel, pool } from '../studio/wheels.ts';

const wheels = [1.48, -1.42];
const [radius, archRadius] = [0.375, 0.412];

export interface RacerLook {
  /** Most of the body, and the haunch that runs out in flames. */
  base: string;
  haunch: string;
  /** Edges, rims and bones. */
  metal: string;
  /** Tubes of light, and what shines under the car. */
  neon: string;
  stone: Stone;
  scales?: boolean;
  /** A vine on the door. */
  vine?: boolean;
  wings?: 'feathers' | 'skin';
  /** Thorns along the spine and teeth below the nose. */
  thorns?: boolean;
  /** Lights that float around it. */
  embers?: number;
}

/** Shades of a colour that a light of it has. */
const light = (color: string, power: number): Point => {
  const { r, g, b } = new Color(color);
  return [r * power, g * power, b * power];
};
const shade = (color: string, part: number): string => `#${new Color(color).multiplyScalar(part).getHexString()}`;

const hall = ({ neon }: RacerLook): Hall => ({
  floor: [0.02, 0.012, 0.018],
  horizon: [0.22, 0.16, 0.22],
  wall: [0.05, 0.04, 0.07],
  zenith: [0.08, 0.07, 0.12],
  strips: [
    { at: [0.3, 3.2, 3.2], along: [4.4, 0, 0], across: [0, 0.07, -0.12], light: [46, 42, 40] },
    { at: [0, 4.5, -0.9], along: [4.5, 0, 0], across: [0, 0, 0.16], light: [16, 14, 16] },
    // Low and far behind: a line along roof and bonnet, or a dark car drowns on a dark page.
    { at: [0, 2.6, -7], along: [9, 0, 0], across: [0, 0.5, 0], light: light(neon, 5) },
    { at: [5.5, 1.9, 2.4], along: [0.05, 0, -0.16], across: [0, 1, 0], light: [34, 26, 16] },
    { at: [-6, 1.8, 1.5], along: [0.1, 0, 0.4], across: [0, 1.6, 0], light: light(neon, 20) },
    { at: [0.5, 1.5, 11], along: [12, 0, 0], across: [0, 1.5, 0], light: [1.9, 1.7, 1.7] },
  ],
});

const plan = {
  length: 4.9,
  width: 2.06,
  corner: 3.6,
  wheels,
  arch: archRadius,
  axle: radius,
  flare: 0.1,
  crest: 0.05,
  sill: curve([-2.45, 0.42], [-2.1, 0.27], [-1.8, 0.17], [-1, 0.13], [1, 0.12], [2.45, 0.13]),
  shoulder: curve(
    [-2.45, 0.93],
    [-2, 0.97],
    [-1.4, 0.96],
    [-0.8, 0.88],
    [-0.1, 0.77],
    [0.6, 0.74],
    [1.1, 0.79],
    [1.5, 0.8],
    [1.95, 0.66],
    [2.3, 0.49],
    [2.45, 0.43],
  ),
  crown: curve([-2.45, -0.02], [-1.2, 0.02], [0.4, 0.06], [1.2, 0], [1.8, 0], [2.45, 0.02]),
  nose: curve([0, -0.03], [0.06, -0.03], [0.1, 0.12], [0.3, 0.14], [0.5, 0.02], [0.8, 0.04], [0.93, 0.1], [1, 0.2]),
  side: curve(
    [0, 0],
    [0.06, 0],
    [0.12, 0.05],
    [0.3, 0.115],
    [0.48, 0.12],
    [0.68, 0.04],
    [0.76, 0.005],
    [0.84, 0.015],
    [0.93, 0.06],
    [1, 0.14],
  ),
  tail: curve([0, 0.3], [0.3, 0.12], [0.6, 0.1], [0.8, 0], [0.95, 0.02], [1, 0.08]),
  waist: curve([-2.45, 0], [-1.2, 0], [-0.1, -0.06], [0.7, -0.07], [1.4, 0], [2.45, 0]),
};

const inks = ({ base, haunch, metal, neon }: RacerLook) => ({
  base: { color: base, rough: 0.3, metal: 0.5 } satisfies Ink,
  haunch: { color: haunch, rough: 0.3, metal: 0.65 } satisfies Ink,
  metal: { color: metal, rough: 0.16, metal: 1 } satisfies Ink,
  spark: { color: neon, rough: 0.3, metal: 0, glow: neon } satisfies Ink,
});

/** From the haunch to the front wheel. */
const flank: Spot[] = [
  [-2.45, 0.8],
  [-2, 0.9],
  [-1.4, 0.905],
  [-0.8, 0.83],
  [0, 0.7],
  [0.9, 0.6],
  [0.4, 0.56],
  [-0.3, 0.5],
  [-0.9, 0.36],
  [-1.4, 0.3],
  [-2.45, 0.4],
];

function isInside(x: number, y: number, corners: readonly Spot[]): boolean {
  let inside = false;
  corners.forEach(([x1, y1], i) => {
    const [x2, y2] = corners.at(i - 1)!;
    if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
  });
  return inside;
}

function drawScales(skin: Lacquer, { onSide, density }: Body, look: RacerLook): void {
  const dice = seeded(7);
  const edge = inks(look).metal;
  for (let row = 0; row < 16; row++) {
    for (let i = 0; i < 36; i++) {
      // Smaller and darker towards the front.
      const [x, y] = [-2.42 + i * 0.092 + (row % 2) * 0.046, 0.92 - row * 0.046];
      const forward = (x + 2.42) / 3.2;
      if (!isInside(x, y, flank) || !isInside(x + 0.06, y, flank) || forward > 0.5 + dice() * 0.3) continue;
      const scale = new Path2D();
      const [left, top] = onSide(x, y);
      const size = 0.052 * density;
      scale.moveTo(left + size, top - size * 0.9);
      scale.quadraticCurveTo(left + size * 0.4, top + size * 1.1, left - size * 1.1, top + size * 0.2);
      scale.quadraticCurveTo(left - size * 0.8, top - size, left + size, top - size * 0.9);
      skin.fill(scale, { color: shade(look.haunch, 0.35 + dice() * 0.75), rough: 0.22, metal: 0.85 });
      skin.stroke(scale, 4, forward < 0.45 ? edge : { color: shade(look.haunch, 0.15), rough: 0.3, metal: 0.6 });
    }
  }
}

/** Each curl starts where the one before turned inwards. */
function drawVine(skin: Lacquer, { onSide }: Body, look: RacerLook): void {
  const { metal, spark } = inks(look);
  let end = 0.9;
  for (let i = 0; i < 6; i++) {
    const size = 0.138 * 0.84 ** i;
    const [x, y] = [end - size, 0.36 - i * 0.012];
    const way = i % 2 ? 1 : -1;
    end -= 2 * size;
    const curl = Array.from({ length: 71 }, (_, k): Spot => {
      const angle = way * (k / 70) * 12;
      const away = size * (1 - Math.max(0, k / 70 - 0.2) / 0.8) ** 0.9;
      return [x + Math.cos(angle) * away, y + Math.sin(angle) * away];
    });
    for (let k = 0; k < 70; k++) {
      skin.stroke(line([curl[k]!, curl[k + 1]!], onSide), ((13 - k * 0.12) * size) / 0.138 + 2, metal);
    }
    skin.fill(disc(onSide(x, y), 60 * size), spark);
  }
}

function drawBody(body: Body, look: RacerLook): Look {
  const { base, haunch, metal, spark } = inks(look);
  const skin = body.lacquer(base);
  const { onSide, onEdge, onTop } = body;
  const flame = area(smooth(flank, true), onSide);
  skin.fill(flame, haunch);
  if (look.scales) drawScales(skin, body, look);
  skin.stroke(flame, 9, metal);
  if (look.vine) drawVine(skin, body, look);

  const blaze: Spot[] = [
    [2.4, 0.55],
    [1.9, 0.42],
    [1.3, 0.45],
    [0.9, 0.6],
    [0.9, 1.05],
    [2.45, 1.05],
  ];
  skin.fill(area(blaze, onTop), haunch);
  for (const [aside, width] of [
    [0, 10],
    [-0.09, 5],
    [-0.16, 3],
  ] as const) {
    const edge = blaze.slice(0, 4).map(([x, y]): Spot => [x, y + aside]);
    skin.stroke(line(smooth(edge), onTop), width, metal);
  }
  const door: Spot[] = [
    [0.98, 0.72],
    [0.9, 0.45],
    [0.75, 0.22],
    [0.2, 0.17],
    [-0.5, 0.2],
    [-0.62, 0.4],
    [-0.5, 0.7],
    [-0.35, 0.85],
  ];
  skin.stroke(line(smooth(door), onSide), 5, { color: '#000', rough: 0.9, metal: 0, coat: 0 });
  const tube = (spots: readonly Spot[], width: number, on: OnSkin = onSide) => {
    const path = line(smooth(spots), on);
    skin.stroke(path, width * 2.2, {
      color: shade(look.neon, 0.12),
      rough: 0.4,
      metal: 0,
      glow: shade(look.neon, 0.45),
    });
    skin.stroke(path, width, { color: '#fff', rough: 0.3, metal: 0, glow: look.neon });
  };
  tube(
    [
      [0.98, 0.205],
      [0, 0.185],
      [-0.95, 0.195],
    ],
    6,
  );
  tube(
    [
      [0.98, 0.655],
      [0.4, 0.62],
      [-0.2, 0.56],
      [-0.75, 0.43],
      [-0.98, 0.28],
    ],
    5,
  );
  const sill: Spot[] = [
    [-2.45, 0],
    [2.45, 0],
    [2.45, 0.15],
    [1, 0.145],
    [-1, 0.155],
    [-1.8, 0.2],
  ];
  skin.fill(area(sill, onSide), metal);
  const chin = (height: number): Spot[] => [
    [0, 0],
    [1.5, 0],
    [1.5, height],
    [0, height + 0.005],
  ];
  skin.fill(area(chin(0.165), onEdge), haunch);
  skin.fill(area(chin(0.142), onEdge), metal);

  // The face: a mouth, and eyes that glow from their inner corner.
  const feature = (spots: readonly Spot[]) => area(smooth(spots, true), onEdge);
  const glowIn = (path: Path2D, [x, y]: Spot, reach: [number, number], colors: readonly string[]) =>
    skin.on('glow', (context) => {
      context.clip(path);
      const [left, top] = onEdge(x, y);
      const glow = context.createRadialGradient(left, top, reach[0], left, top, reach[1]);
      for (const [i, color] of colors.entries())
        glow.addColorStop(colors.length > 2 && i === 1 ? 0.3 : i ? 1 : 0, color);
      context.fillStyle = glow;
      context.fillRect(0, 0, 2000, 2000);
    });
  const mouth = feature([
    [0, 0.3],
    [0.5, 0.31],
    [0.95, 0.34],
    [1.06, 0.28],
    [0.9, 0.195],
    [0, 0.19],
  ]);
  skin.fill(mouth, { color: '#050203', rough: 0.5, metal: 0 });
  glowIn(mouth, [0.4, 0.2], [10, 330], [shade(look.neon, 0.2), '#000']);
  skin.stroke(mouth, 9, metal);
  const eye = feature([
    [0.62, 0.405],
    [0.8, 0.46],
    [1.05, 0.53],
    [1.34, 0.62],
    [1.24, 0.52],
    [1, 0.43],
    [0.8, 0.395],
  ]);
  skin.fill(eye, { ...spark, color: shade(look.neon, 0.1), rough: 0.1 });
  glowIn(eye, [0.86, 0.44], [4, 130], ['#ffffff', look.neon, shade(look.neon, 0.5)]);
  skin.stroke(eye, 7, metal);
  const end = body.around;
  tube(
    [
      [end - 0.3, 0.8],
      [end - 0.9, 0.85],
      [end - 1.25, 0.86],
    ],
    12,
    onEdge,
  );
  for (const x of wheels) skin.fill(disc(onSide(x, radius), archRadius * body.density), { hole: true });
  return skin.look({ emissiveIntensity: 2.4, specularIntensity: 0.25 });
}

function drawCabin(cabin: Cabin, look: RacerLook): Look {
  const { base, haunch, metal, spark } = inks(look);
  const house = cabin.lacquer(base);
  const pane = (spots: readonly Spot[]) => area(spots, cabin.onSkin);
  const side: Spot[] = [
    [0.98, 0.05],
    [0.7, 0.3],
    [0.35, 0.42],
    [-0.2, 0.46],
    [-0.6, 0.42],
    [-0.95, 0.2],
    [-1, 0.05],
    [0, 0.04],
  ];
  const front: Spot[] = [
    [0.2, 0.62],
    [0.2, 1.1],
    [1.25, 1.1],
    [1.25, 0.5],
    [0.7, 0.54],
  ];
  for (const glass of [pane(smooth(side, true)), pane(front)]) {
    house.fill(glass, { color: '#050307', rough: 0.1, metal: 0, coat: 0.4 });
    house.stroke(glass, 12, metal);
  }
  const back: Spot[] = [
    [0.1, 0.88],
    [0.1, 1.1],
    [-2, 1.1],
    [-2, 0.7],
    [-1, 0.8],
  ];
  house.fill(pane(back), haunch);
  for (let i = 0; i < 5; i++) {
    const x = -1 - i * 0.14;
    const gill: Spot[] = [
      [x, 0.08],
      [x - 0.04, 0.35],
      [x - 0.15, 0.6],
    ];
    house.stroke(line(smooth(gill), cabin.onSkin), 14, i % 2 ? metal : spark);
  }
  return house.look({ emissiveIntensity: 2, specularIntensity: 0.25 });
}

const thorn = (points: readonly Point[], from: number, to: number) =>
  rod(points, (t) => mix(from, to, t), { along: points.length * 10, around: 14 });

/** A skin between bones, its edge scalloped. */
function addSkinWing(stage: Stage, side: number, look: RacerLook, metal: Look, skin: Look): void {
  const roots: Spot[][] = [
    [
      [-0.85, 0.88],
      [-0.95, 1.62],
      [-1.95, 2.04],
    ],
    [
      [-1.05, 0.92],
      [-1.35, 1.56],
      [-2.4, 1.78],
    ],
    [
      [-1.3, 0.95],
      [-1.7, 1.4],
      [-2.68, 1.48],
    ],
    [
      [-1.6, 0.95],
      [-2.05, 1.2],
      [-2.78, 1.2],
    ],
    [
      [-1.95, 0.94],
      [-2.25, 1],
      [-2.7, 0.97],
    ],
  ];
  const bones = roots.map((spots) => {
    const [from, knee, to] = spots.map(
      ([x, y], i) => new Vector3(x, y, side * (0.74 + i * 0.12 + (y - 0.9) * 0.1)),
    ) as [Vector3, Vector3, Vector3];
    return new QuadraticBezierCurve3(from, knee, to);
  });
  const web = surface(80, 23, (u, v) => {
    const along = u * (bones.length - 1);
    const bone = Math.min(bones.length - 2, Math.floor(along));
    const between = along - bone;
    const cut = 1 - 0.2 * Math.sin(Math.PI * between) ** 0.8;
    const spot = bones[bone]!.getPoint(v * cut).lerp(bones[bone + 1]!.getPoint(v * cut), between);
    return [spot.x, spot.y, spot.z + side * 0.06 * Math.sin(Math.PI * between) * v];
  });
  stage.add(skin, web);
  bones.forEach((bone, i) => {
    stage.add(
      metal,
      thorn(
        bone.getPoints(8).map(({ x, y, z }): Point => [x, y, z]),
        0.042 - i * 0.004,
        0.006,
      ),
    );
  });
  const knee = bones[0]!.getPoint(0.42);
  const seat = place(knee.x, knee.y, knee.z + side * 0.03, { turn: [0, side < 0 ? 180 : 0, 0], size: 0.05 });
  setStone(stage, roundCut, look.stone, seat, { plain: true, metal });
}

/** Three rows of feathers that stream back from a jewelled root. */
function addFeatherWing(stage: Stage, side: number, look: RacerLook, metal: Look): void {
  const soft: Look = { color: look.haunch, metalness: 0.55, roughness: 0.3, clearcoat: 1, side: DoubleSide };
  const rows = [
    { count: 9, long: 1.5, width: 0.13, out: 0.02, dye: soft },
    { count: 8, long: 0.98, width: 0.12, out: 0.07, dye: metal },
    { count: 6, long: 0.56, width: 0.11, out: 0.12, dye: soft },
  ];
  for (const { count, long, width, out, dye } of rows) {
    for (let i = 0; i < count; i++) {
      const part = i / (count - 1);
      const heading = ((mix(112, 176, part) + 4) * turn) / 360;
      const length = long * (1 - 0.42 * part ** 1.4);
      const z = side * (0.76 + out + part * 0.1);
      const from: Point = [-0.95 - part * 0.6, 0.9 + 0.06 * Math.sin(part * Math.PI), z];
      const spine = [0, 0.35, 0.7, 1].map((t): Point => {
        const bend = heading + 0.32 * t * t;
        return [
          from[0] + Math.cos(bend) * length * t,
          from[1] + Math.sin(bend) * length * t,
          from[2] + side * 0.16 * t * t,
        ];
      });
      const shape = leaf(
        spine,
        (t) => width * (0.2 + 0.8 * Math.sin(Math.PI * (0.1 + 0.8 * t)) ** 0.8) * Math.min(1, 5 * (1 - t)) ** 0.6,
        {
          up: [0, 0, side],
          thick: 0.16,
          ridge: 0.35,
          barbs: 3,
          deep: 0.05,
          along: 40,
          around: 36,
        },
      );
      stage.add({ ...dye, side: DoubleSide }, shape);
    }
  }
  const seat = place(-1.02, 0.93, side * 0.98, { turn: [0, side < 0 ? 180 : 0, 0], size: 0.085 });
  setStone(stage, roundCut, look.stone, seat, { rim: 0.2, claws: 6, metal });
}

/** A low car like a beast of legend. */
export const racer = (look: RacerLook) => (): Subject => {
  const stage = new Stage({
    width: 840,
    height: 420,
    light: hall(look),
    distance: 16.43,
    view: 2.875,
    turn: 19.5,
    lift: 4.9,
    at: [-0.1, 0.86, 0],
  });
  const dice = seeded(7);
  const metal: Look = { color: look.metal, metalness: 1, roughness: 0.15 };
  const glow = lit(look.neon, 4);
  const both = [place(), place(0, 0, 0, { size: [1, 1, -1] })];
  const body = buildBody(plan);
  const bodyLook = drawBody(body, look);
  const cabin = buildCabin({
    from: -2,
    to: 1.25,
    lean: 0.3,
    corner: 2.8,
    bow: 0.2,
    belt: curve([-2, 0.95], [-0.8, 0.87], [0, 0.78], [0.6, 0.76], [1.25, 0.76]),
    roof: curve([-2, 0.96], [-1.4, 1.06], [-0.8, 1.15], [-0.25, 1.19], [0.1, 1.165], [0.5, 1.04], [1.25, 0.77]),
    half: curve([-2, 0.3], [-1.2, 0.5], [-0.4, 0.7], [0.3, 0.73], [1.25, 0.55]),
  });
  const cabinLook = drawCabin(cabin, look);
  for (const side of both) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(cabinLook, cabin.geometry, side);
  }

  // Wheels of claws, a stone between each two.
  const claw = new Shape();
  claw.moveTo(0.03, -0.022);
  claw.quadraticCurveTo(0.15, -0.055, 0.285, 0.03);
  claw.quadraticCurveTo(0.2, 0, 0.16, 0.012);
  claw.quadraticCurveTo(0.1, 0.03, 0.03, 0.02);
  const rims: Look = { ...metal, roughness: 0.33 };
  for (const x of wheels) {
    for (const side of [1, -1]) {
      const seat = place(x, radius, (body.depth(x, radius + archRadius) - 0.03) * side, {
        turn: [0, side < 0 ? 180 : 0, 0],
      });
      addWheel(stage, seat, {
        radius,
        rim: 0.288,
        width: 0.28,
        metal: rims,
        spokes: 9,
        spoke: claw,
        caliper: look.haunch,
      });
      if (side > 0) {
        for (let i = 0; i < 9; i++) {
          const angle = ((i + 0.62) / 9) * turn;
          const spot = place(Math.cos(angle) * 0.232, Math.sin(angle) * 0.232, -0.02, { size: 0.022 });
          setStone(stage, smallCut, look.stone, within(seat, spot), { plain: true, metal });
        }
        setStone(stage, roundCut, look.stone, within(seat, place(0, 0, -0.01, { size: 0.045 })), {
          plain: true,
          metal,
        });
      }
      stage.add(glow, ring(0.302, 0.0045, 80), within(seat, place(0, 0, 0.004)));
    }
    addArch(stage, body, { x, y: radius, radius: archRadius, lip: metal, size: 0.014 });
  }
  if (look.wings) {
    const web = look.wings === 'skin' ? wingSkin(look) : undefined;
    for (const side of [1, -1]) {
      if (web) addSkinWing(stage, side, look, metal, web);
      else addFeatherWing(stage, side, look, metal);
    }
  }
  const tube = Array.from({ length: 12 }, (_, i): Point => {
    const x = 0.98 - i * 0.173;
    return [x, 0.152, body.depth(x, 0.152) + 0.008];
  });
  stage.add(lit(look.neon, 5), rod(tube, 0.009, { along: 48, around: 8 }));
  for (let i = 0; i < (look.embers ?? 0); i++) {
    const spot = place(-2.75 + dice() ** 1.7 * 3.6, 0.35 + dice() * 1.75, 1.1 + dice() * 0.3);
    stage.add(glow, ball(0.004 + dice() ** 3 * 0.014, 8), spot);
  }
  const ridge: Point[] = [
    [0.95, 0.8, 0],
    [1.4, 0.815, 0],
    [1.8, 0.73, 0],
    [2.15, 0.585, 0],
    [2.42, 0.46, 0],
  ];
  stage.add(metal, thorn(ridge, 0.012, 0.034));
  if (look.thorns) addThorns(stage, cabin, metal);
  stage.scene.add(pool(4.9, 2, look.neon, 0.55));
  stage.build();
  const spots = [
    [1.48, 0.66, 1, 32],
    [-1.3, 0.64, 1.05, 30],
    [2.02, 0.5, 0.95, 50],
    [0.3, 0.75, 0.9, 24],
    ...(look.wings
      ? [
          [-1.05, 1, 1.05, 44],
          [-1.9, 1.75, 1.1, 30],
        ]
      : []),
  ].map(([x, y, z, size], i) => ({ at: [x, y, z] as Point, size: size!, phase: (i % 3) * 0.03 }));
  return {
    stage,
    finish: { film: true, exposure: 0.98, glow: 0.35, threshold: 2.4 },
    pose: (t) => twinkle(stage, spots, t),
  };
};

function addThorns(stage: Stage, cabin: Cabin, metal: Look): void {
  for (let i = 0; i < 8; i++) {
    const x = 0.05 - i * 0.2;
    const y = cabin.at(x, 1)[1];
    const high = 0.13 + 0.08 * Math.sin((i / 7) * Math.PI);
    const spine: Point[] = [
      [x, y - 0.02, 0],
      [x - 0.07, y + high * 0.6, 0],
      [x - 0.2, y + high, 0],
    ];
    stage.add(metal, thorn(spine, 0.04, 0.002));
  }
  for (const side of [1, -1]) {
    for (let i = 0; i < 3; i++) {
      const tooth: Point[] = [
        [2.3 - i * 0.1, 0.33, side * (0.35 + i * 0.16)],
        [2.37 - i * 0.11, 0.26, side * (0.36 + i * 0.165)],
        [2.37 - i * 0.11, 0.19, side * (0.36 + i * 0.165)],
      ];
      stage.add(metal, thorn(tooth, 0.018, 0.002));
    }
  }
}

/** Glows from the root to its edge, with fine veins. */
function wingSkin({ haunch, neon, metal }: RacerLook): Look {
  const [width, height] = [1024, 512];
  const dice = seeded(9);
  const skin = new Lacquer(width, height, { color: shade(haunch, 0.5), rough: 0.3, metal: 0.5 });
  const plain: OnSkin = (x, y) => [x, y];
  for (const [sheet, ...colors] of [
    ['color', shade(haunch, 0.08), shade(haunch, 0.6), neon],
    ['glow', '#000000', shade(haunch, 0.2), shade(neon, 0.55)],
  ] as const) {
    skin.on(sheet, (context) => {
      const fade = context.createLinearGradient(0, height, 0, 0);
      for (const [i, color] of colors.entries()) fade.addColorStop(i / 2, color);
      context.fillStyle = fade;
      context.fillRect(0, 0, width, height);
    });
  }
  for (let i = 0; i < 46; i++) {
    const [x, y] = [dice() * width, 60 + dice() * 300];
    const vein: Spot[] = [
      [x, height],
      [x + (dice() - 0.5) * 60, y + 90],
      [x + (dice() - 0.5) * 120, y],
    ];
    skin.stroke(line(vein, plain), 2, { color: neon, rough: 0.3, metal: 0.4, glow: shade(neon, 0.6) });
  }
  const edge: Spot[] = [
    [0, 4],
    [width, 4],
  ];
  skin.stroke(line(edge, plain), 34, { color: metal, rough: 0.16, metal: 1 });
  return skin.look({ side: DoubleSide, emissiveIntensity: 0.5, clearcoat: 0.5, clearcoatRoughness: 0.2 });
}
