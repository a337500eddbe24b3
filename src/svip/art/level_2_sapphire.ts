/*
 * Draws a ring of ice for the portrait and a blue border for the bubble, each with lights whose
 * place follows the progress. The ring is painted in full on each call, while the border hands the
 * part that does not depend on progress to stillGround and paints lights and crystals over it. The
 * emblem needs nothing but colors.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { edge, type Trim, trim } from './bubble_trims.ts';
import {
  blend,
  type Canvas,
  faint,
  fullTurn,
  pulse,
  rhombus,
  type Stops,
  star,
  stroke,
  strokeSoftly,
  svipSteps,
  withStops,
} from './canvas_tools.ts';
import { stoneEmblem } from './emblems.ts';
import { arc } from './portrait_rings.ts';
import { stillGround } from './still_layers.ts';

/**
 * The first and last colors are equal, so the conic gradient shows no seam where it closes.
 */
const ice: Stops = [
  [0, '#275eaa'],
  [0.18, '#95ecff'],
  [0.29, '#f0fcff'],
  [0.43, '#398ac4'],
  [0.64, '#15396d'],
  [0.83, '#68dbed'],
  [1, '#275eaa'],
];

/** A ring of ice with three crystals and a light that runs around once per loop. */
const crystalRing: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const [x, y] = [width / 2, height / 2];
    const radius = 0.45 * side;
    // Keeps the line visible on small portraits and slim on large ones: a side of 30 gives 1.02,
    // raised to 1.1, 60 gives 2.04, and 100 gives 3.4, cut to 2.8.
    const base = Math.min(Math.max(0.034 * side, 1.1), 2.8);
    // Canvas angles start at the right, so the quarter turn back makes the light start at the top.
    const light = fullTurn * progress - Math.PI / 2;
    context.beginPath();
    context.rect(0, 0, width, height);
    context.clip();

    stroke(context, arc(x, y, radius, 0, fullTurn), base, withStops(context.createConicGradient(0, x, y), ice));
    stroke(context, arc(x, y, 0.418 * side, 0, fullTurn), 0.34 * base, faint('#84daef', 0.65));
    context.lineCap = 'round';
    for (const from of [-0.68, Math.PI - 0.68]) {
      stroke(context, arc(x, y, 0.477 * side, from, 0.96), 0.38 * base, faint('#67c4ed', 0.7));
    }
    context.globalAlpha = 0.75;
    // Both arcs trail behind the light: the soft one starts 0.44 radians back and the sharp one
    // 0.17, and the star below marks the head.
    strokeSoftly(context, arc(x, y, radius, light - 0.44, 0.48), 1.2 * base, 0.018 * side, '#64e7ff');
    context.globalAlpha = 1;
    stroke(context, arc(x, y, radius, light - 0.17, 0.18), 0.68 * base, '#e9fcff');

    for (const [aside, tall, wide] of [
      [0, 0.045, 0.03],
      [-0.62, 0.026, 0.019],
      [0.62, 0.026, 0.019],
    ] as const) {
      // A quarter turn is the bottom of the ring because y grows downwards; the small crystals sit
      // 0.62 radians, about 36 degrees, to either side.
      const angle = Math.PI / 2 + aside;
      crystal(context, x + radius * Math.cos(angle), y + radius * Math.sin(angle), wide * side, tall * side, base);
    }
    context.fillStyle = '#f0fdff';
    context.fill(star(x + radius * Math.cos(light), y + radius * Math.sin(light), 0.026 * side, 0.34));
  },
};

/**
 * The crease runs the full height but crosses only from the left corner to the middle, so the
 * right half stays plain.
 */
function crystal(context: Canvas, x: number, y: number, wide: number, tall: number, base: number): void {
  const body = context.createLinearGradient(x - wide, y - tall, x + wide, y + tall);
  context.fillStyle = withStops(body, ['#eafcff', '#74dcff', '#267cb8']);
  context.fill(rhombus(x, y, wide, tall));
  const edge = new Path2D();
  edge.moveTo(x, y - tall);
  edge.lineTo(x, y + tall);
  edge.moveTo(x - wide, y);
  edge.lineTo(x, y);
  stroke(context, edge, 0.25 * base, faint('#f1fdff', 0.82));
}

/** A sapphire border with two opposite lights and two crystals. */
const jewelTrim: Trim = trim(0.8, (context, outline, progress, size) => {
  stillGround(context, 'jewel', (ground) => {
    edge(ground, outline, size(0.9, 1.15), [
      [0, '#a0efff'],
      [0.4, '#3267c9'],
      [0.75, '#67dbff'],
      [1, '#b8f2ff'],
    ]);
    ground.clip(outline.path);
    strokeSoftly(ground, outline.path, size(2.1, 2.6), 2, faint('#409eff', 0.28));
  });
  const inner = outline.innerHalf(size(1.3, 1.6));
  context.lineCap = 'round';
  context.lineWidth = size(0.65, 0.8);
  for (const [from, part, opacity] of [
    [0, 0.09, 0.95],
    [0.5, 0.045, 0.55],
  ] as const) {
    context.strokeStyle = faint('#e1faff', opacity);
    // The second light runs half a lap ahead, so its start passes 1 late in the loop: 0.7 becomes
    // 1.2.
    inner.run(context, progress + from, part, () => context.stroke(inner.path));
  }
  context.lineCap = 'butt';
  const light = pulse(progress);
  // Hides the function of the same name above. This one shades from left to right, and its middle
  // color and crease follow the pulse.
  const crystal = (x: number, y: number, wide: number, tall: number) => {
    const body = context.createLinearGradient(x - wide, y, x + wide, y);
    context.fillStyle = withStops(body, ['#caefff', blend('#53b4ee', '#81e5ff', light), '#315cae']);
    context.fill(rhombus(x, y, wide, tall));
    context.strokeStyle = faint('#d4f8ff', 0.6 + 0.25 * light);
    context.lineWidth = 0.6;
    context.beginPath();
    context.moveTo(x, y - tall + 0.6);
    context.lineTo(x, y + tall - 0.6);
    context.stroke();
  };
  const [x, y] = [outline.width - size(7, 9), 0.54 * outline.height];
  crystal(x, y, size(2.5, 3.4), size(5, 6.8));
  crystal(x - 2, y + size(10, 13), size(1.3, 1.8), size(2.4, 3.1));
});

export const sapphireArt = {
  emblem: stoneEmblem({
    body: ['#bcefff', '#307dd6', '#112d69'],
    edge: '#d2f6ff',
    table: '#ecfcff',
    shade: '#7ddcf9',
  }),
  ornament: undefined,
  portrait: crystalRing,
  trim: jewelTrim,
};
