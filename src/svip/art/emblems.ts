import type { Painter } from '../../toolkit/painting.tsx';
import { blend, faint, fullTurn, pulse, rhombus, shape, star, svipSteps, withStops } from './canvas_tools.ts';

/** The side length of the emblems' coordinate system. */
const side = 20;
const stone = shape([
  [10, 1.6],
  [17.3, 5],
  [15.4, 13],
  [10, 18.4],
  [4.6, 13],
  [2.7, 5],
]);
const table = shape([
  [10, 4.2],
  [13.2, 9],
  [10, 14.8],
  [6.8, 9],
]);
const shadedHalf = shape([
  [10, 4.2],
  [13.2, 9],
  [10, 14.8],
]);

interface StoneColors {
  /** The gradient from the upper left to the lower right. */
  body: readonly [string, string, string];
  edge: string;
  table: string;
  shade: string;
}

/** A cut gem that sparkles: the emblem in front of "SVIP 2". */
export const stoneEmblem = ({ body, edge, table: light, shade }: StoneColors): Painter => ({
  steps: svipSteps,
  paint(context, width, height, progress) {
    context.scale(width / side, height / side);
    context.fillStyle = withStops(context.createLinearGradient(0, 0, side, side), body);
    context.fill(stone);
    context.strokeStyle = edge;
    context.lineWidth = 0.8;
    context.stroke(stone);
    context.fillStyle = light;
    context.fill(table);
    context.fillStyle = shade;
    context.fill(shadedHalf);
    context.fillStyle = `rgb(255 255 255 / ${0.4 + 0.4 * pulse(progress)})`;
    context.beginPath();
    context.arc(5.6, 5.3, 1, 0, fullTurn);
    context.fill();
  },
});

/** The same gem in a colour of choice. */
export const plainEmblem = (color: string): Painter =>
  stoneEmblem({
    body: [blend(color, '#ffffff', 0.55), blend(color, '#000000', 0.15), blend(color, '#000000', 0.68)],
    edge: blend(color, '#ffffff', 0.6),
    table: blend(color, '#ffffff', 0.86),
    shade: blend(color, '#ffffff', 0.35),
  });

/** A small star beside a name. */
export const plainOrnament = (color: string): Painter => ({
  steps: svipSteps,
  paint(context, width, height, progress) {
    const [x, y, light] = [width / 2, height / 2, pulse(progress)];
    const halo = context.createRadialGradient(x, y, 0, x, y, width / 2);
    context.fillStyle = withStops(halo, [faint(color, 0.3 + 0.3 * light), faint(color, 0)]);
    context.fillRect(0, 0, width, height);
    context.fillStyle = withStops(context.createLinearGradient(0, 0, width, height), [
      '#ffffff',
      color,
      blend(color, '#000000', 0.35),
    ]);
    context.fill(star(x, y, width * (0.4 + 0.05 * light), 0.27));
    context.fillStyle = faint('#ffffff', 0.6 + 0.4 * light);
    context.fill(rhombus(x, y, width * 0.07, height * 0.11));
  },
});
