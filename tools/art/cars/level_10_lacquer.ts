/*
 * Paints the body and cabin of the dragon car and holds the colours and wheel sizes that its
 * geometry also uses. Each drawing function takes a lacquer skin from the body or cabin, lays inks
 * on it in order and turns the result into a look. Shapes are given in car coordinates, and
 * mappers such as onSide, onEdge and onTop carry them onto the skin. Later strokes cover earlier
 * ones, so the order of the calls is part of the picture.
 */
import { Color } from 'three';
import type { Body, Cabin } from '../studio/bodywork.ts';
import { area, disc, type Ink, type Lacquer, line, type OnSkin, type Spot, smooth } from '../studio/lacquer.ts';
import type { Look } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';

export const colors = { base: '#0c0608', haunch: '#d4061f', metal: '#ffb640', neon: '#ff5a20' };

/**
 * The scaled colour is turned back into a string, and the hash is added because getHexString
 * returns bare digits.
 */
export const shade = (color: string, part: number): string =>
  `#${new Color(color).multiplyScalar(part).getHexString()}`;

const { haunch: red, neon } = colors;
const base: Ink = { color: colors.base, rough: 0.3, metal: 0.5 };
const haunch: Ink = { color: red, rough: 0.3, metal: 0.65 };
const metal: Ink = { color: colors.metal, rough: 0.16, metal: 1 };
const spark: Ink = { color: neon, rough: 0.3, metal: 0, glow: neon };

/** The outline of the painted flank, from the rear to the front wheel. */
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

/**
 * Counts how many edges lie to the right of the point; an odd count means inside. For the flank
 * and the point (0, 0.6), only the edge from (0, 0.7) to (0.9, 0.6) counts, so the point is
 * inside.
 */
function isInside(x: number, y: number, corners: readonly Spot[]): boolean {
  let inside = false;
  corners.forEach(([x1, y1], i) => {
    // For the first corner, index -1 picks the last one, which closes the outline.
    const [x2, y2] = corners.at(i - 1)!;
    // The first test lets through only edges that cross the height y, so y2 - y1 is never zero in
    // the division.
    if (y1 > y !== y2 > y && x < ((x2 - x1) * (y - y1)) / (y2 - y1) + x1) inside = !inside;
  });
  return inside;
}

function drawScales(skin: Lacquer, { onSide, density }: Body): void {
  const dice = seeded(7);
  for (let row = 0; row < 16; row++) {
    for (let i = 0; i < 36; i++) {
      // The scales get smaller and darker towards the front.
      const [x, y] = [-2.42 + i * 0.092 + (row % 2) * 0.046, 0.92 - row * 0.046];
      // Runs from 0 at the rear to about 1 at the front of the grid. Scales up to 0.5 are kept,
      // those above 0.8 are dropped, and between them the dice thin out the pattern.
      const forward = (x + 2.42) / 3.2;
      // The second test, 0.06 further forward, drops scales whose front would stick out of the
      // flank. The dice are rolled only for points that pass both tests, so a change to the flank
      // also changes the shades of later scales.
      if (!isInside(x, y, flank) || !isInside(x + 0.06, y, flank) || forward > 0.5 + dice() * 0.3) continue;
      const scale = new Path2D();
      const [left, top] = onSide(x, y);
      const size = 0.052 * density;
      scale.moveTo(left + size, top - size * 0.9);
      scale.quadraticCurveTo(left + size * 0.4, top + size * 1.1, left - size * 1.1, top + size * 0.2);
      scale.quadraticCurveTo(left - size * 0.8, top - size, left + size, top - size * 0.9);
      skin.fill(scale, { color: shade(red, 0.35 + dice() * 0.75), rough: 0.22, metal: 0.85 });
      skin.stroke(scale, 4, forward < 0.45 ? metal : { color: shade(red, 0.15), rough: 0.3, metal: 0.6 });
    }
  }
}

/** Each curl starts where the previous one turns inwards. */
function drawVine(skin: Lacquer, { onSide }: Body): void {
  let end = 0.9;
  for (let i = 0; i < 6; i++) {
    const size = 0.138 * 0.84 ** i;
    // The curl's centre lies one size behind the current end, so its first point, at angle 0,
    // falls exactly on that end. The first curl has size 0.138 and centre 0.762, and the next one
    // starts at 0.624.
    const [x, y] = [end - size, 0.36 - i * 0.012];
    const way = i % 2 ? 1 : -1;
    end -= 2 * size;
    const curl = Array.from({ length: 71 }, (_, k): Spot => {
      const angle = way * (k / 70) * 12;
      // The radius stays full for the first fifth of the curl and then shrinks to 0 at k = 70, so
      // the line ends in the centre, where the glowing dot goes.
      const away = size * (1 - Math.max(0, k / 70 - 0.2) / 0.8) ** 0.9;
      return [x + Math.cos(angle) * away, y + Math.sin(angle) * away];
    });
    for (let k = 0; k < 70; k++) {
      // Each short piece is stroked on its own because the width changes along the curl, from 15
      // down to about 6.7 on the largest one.
      skin.stroke(line([curl[k]!, curl[k + 1]!], onSide), ((13 - k * 0.12) * size) / 0.138 + 2, metal);
    }
    skin.fill(disc(onSide(x, y), 60 * size), spark);
  }
}

export const wheels = [1.48, -1.42];
/**
 * The plan of the car uses the same numbers, so the painted holes fit the arches in the geometry.
 */
export const [radius, archRadius] = [0.375, 0.412];

/** Paints the flat details: flames, scales, a vine and the face. */
export function drawBody(body: Body): Look {
  const skin = body.lacquer(base);
  const { onSide, onEdge, onTop } = body;
  const flame = area(smooth(flank, true), onSide);
  skin.fill(flame, haunch);
  drawScales(skin, body);
  // The outline comes after the scales and covers their ends along the edge of the flank.
  skin.stroke(flame, 9, metal);
  drawVine(skin, body);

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
    // Takes just the first four corners, the open edge of the blaze, and leaves out the two that
    // close the area.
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
  // Draws a neon tube as a wide, dim halo with a narrow white core on top. A width of 6 gives a
  // halo of 13.2.
  const tube = (spots: readonly Spot[], width: number, on: OnSkin = onSide) => {
    const path = line(smooth(spots), on);
    skin.stroke(path, width * 2.2, {
      color: shade(neon, 0.12),
      rough: 0.4,
      metal: 0,
      glow: shade(neon, 0.45),
    });
    skin.stroke(path, width, { color: '#fff', rough: 0.3, metal: 0, glow: neon });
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
  // The lower metal band covers most of the red one and leaves a red strip between 0.142 and
  // 0.165.
  skin.fill(area(chin(0.142), onEdge), metal);

  // The face: a mouth, and glowing eyes.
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
  glowIn(mouth, [0.4, 0.2], [10, 330], [shade(neon, 0.2), '#000']);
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
  skin.fill(eye, { ...spark, color: shade(neon, 0.1), rough: 0.1 });
  glowIn(eye, [0.86, 0.44], [4, 130], ['#ffffff', neon, shade(neon, 0.5)]);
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
  // The holes come last, so no paint lands on them afterwards.
  for (const x of wheels) skin.fill(disc(onSide(x, radius), archRadius * body.density), { hole: true });
  return skin.look({ emissiveIntensity: 2.4, specularIntensity: 0.25 });
}

export function drawCabin(cabin: Cabin): Look {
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
    // The even gills glow and the odd ones are metal, which makes three glowing and two metal
    // lines.
    house.stroke(line(smooth(gill), cabin.onSkin), 14, i % 2 ? metal : spark);
  }
  return house.look({ emissiveIntensity: 2, specularIntensity: 0.25 });
}
