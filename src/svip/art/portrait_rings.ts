import type { Painter } from '../../toolkit/painting.tsx';
import {
  blend,
  type Canvas,
  faint,
  fullTurn,
  rhombus,
  type Stops,
  star,
  stroke,
  strokeSoftly,
  svipSteps,
  withStops,
} from './canvas_tools.ts';

function arc(x: number, y: number, radius: number, from: number, sweep: number): Path2D {
  const path = new Path2D();
  path.arc(x, y, radius, from, from + sweep);
  return path;
}

/** A ring in the colour of its level. The higher the level, the more lies around it. */
export const levelRing = (color: string, level: number): Painter => ({
  steps: svipSteps,
  paint(context, width, height, progress) {
    const [x, y] = [width / 2, height / 2];
    const radius = 0.45 * Math.min(width, height);
    const metal = withStops(context.createConicGradient(0, x, y), [color, '#ffffff', faint(color, 0.55), color]);
    stroke(context, arc(x, y, radius, 0, fullTurn), level < 5 ? 2 : 3, metal);
    if (level > 3) {
      for (const from of [0.2, Math.PI + 0.2]) stroke(context, arc(x, y, radius + 2, from, 0.8 * Math.PI), 1, metal);
    }
    if (level >= 7) {
      context.fillStyle = color;
      context.fill(rhombus(x, 0.04 * height, 0.07 * width));
    }
    if (level > 1) runningLight(context, [x, y], radius, progress, blend(color, '#ffffff', 0.7));
  },
});

/** What has no art of its own moves a little all the same. */
function runningLight(
  context: Canvas,
  [x, y]: [number, number],
  radius: number,
  progress: number,
  color: string,
): void {
  const from = fullTurn * progress;
  strokeSoftly(context, arc(x, y, radius, from, 0.4), 1.6, 1.2, color);
}

/** Gold with an amethyst below; a violet thread and a glint run around it. */
export const goldenRing: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const gold = '#e6c578';
    levelRing(gold, 1).paint(context, width, height, 0);
    const [x, y] = [width / 2, height / 2];
    const radius = 0.45 * Math.min(width, height);
    const from = fullTurn * progress;
    stroke(context, arc(x, y, radius + 1.8, from, 0.7 * Math.PI), 1, '#9c55d3');
    strokeSoftly(context, arc(x, y, radius, from + 0.7, 0.55), 1.8, 1.3, '#ffefc3');
    const stone = rhombus(x, y + radius, 0.055 * width);
    context.fillStyle = '#c690ff';
    context.fill(stone);
    stroke(context, stone, 0.7, gold);
  },
};

const ice: Stops = [
  [0, '#275eaa'],
  [0.18, '#95ecff'],
  [0.29, '#f0fcff'],
  [0.43, '#398ac4'],
  [0.64, '#15396d'],
  [0.83, '#68dbed'],
  [1, '#275eaa'],
];

/** A ring of ice with three crystals, around which a light runs once a round. */
export const crystalRing: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const [x, y] = [width / 2, height / 2];
    const radius = 0.45 * side;
    const base = Math.min(Math.max(0.034 * side, 1.1), 2.8);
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
    strokeSoftly(context, arc(x, y, radius, light - 0.44, 0.48), 1.2 * base, 0.018 * side, '#64e7ff');
    context.globalAlpha = 1;
    stroke(context, arc(x, y, radius, light - 0.17, 0.18), 0.68 * base, '#e9fcff');

    for (const [aside, tall, wide] of [
      [0, 0.045, 0.03],
      [-0.62, 0.026, 0.019],
      [0.62, 0.026, 0.019],
    ] as const) {
      const angle = Math.PI / 2 + aside;
      crystal(context, x + radius * Math.cos(angle), y + radius * Math.sin(angle), wide * side, tall * side, base);
    }
    context.fillStyle = '#f0fdff';
    context.fill(star(x + radius * Math.cos(light), y + radius * Math.sin(light), 0.026 * side, 0.34));
  },
};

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
