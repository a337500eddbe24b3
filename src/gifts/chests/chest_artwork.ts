import type { Painter } from '../../toolkit/painting.tsx';

const gold = '#efbd67';
const paleGold = '#ffe7a4';

/** The side of the square in which the chest is drawn. */
const side = 64;

function chest(isOpen: boolean): Painter {
  return {
    paint(context, width) {
      context.scale(width / side, width / side);
      context.lineWidth = 2;
      context.strokeStyle = gold;
      paintShadow(context);
      paintBody(context);
      paintLid(context, isOpen);
      paintStraps(context);
      if (isOpen) paintGlow(context);
      paintLock(context);
      paintSparkle(context, 7, 10);
      paintSparkle(context, 55, 7);
    },
  };
}

export const closedChest = chest(false);
export const openChest = chest(true);

type Context = CanvasRenderingContext2D;

function gradient(context: Context, line: [number, number, number, number], colours: string[]): CanvasGradient {
  const gradient = context.createLinearGradient(...line);
  for (const [index, colour] of colours.entries()) gradient.addColorStop(index / (colours.length - 1), colour);
  return gradient;
}

function paintShadow(context: Context): void {
  context.beginPath();
  context.ellipse(32, 55.5, 25, 3.5, 0, 0, 2 * Math.PI);
  context.fillStyle = 'rgb(58 27 105 / 33%)';
  context.fill();
}

function paintBody(context: Context): void {
  context.beginPath();
  context.roundRect(8, 29, 48, 26, 6);
  context.fillStyle = gradient(context, [8, 29, 56, 55], ['#c18aff', '#6c3aab', '#351653']);
  context.fill();
  context.stroke();
}

function paintLid(context: Context, isOpen: boolean): void {
  const [edge, bend, top] = isOpen ? [15, 3, 4] : [24, 8, 10];
  context.beginPath();
  context.moveTo(8, 29);
  context.lineTo(8, edge);
  context.quadraticCurveTo(9, bend, 32, top);
  context.quadraticCurveTo(55, bend, 56, edge);
  context.lineTo(56, 29);
  context.closePath();
  context.fillStyle = gradient(context, [0, 5, 0, 30], ['#bfa0e8', '#7746af', '#432167']);
  context.fill();
  context.stroke();
}

function paintStraps(context: Context): void {
  for (const x of [16, 48]) {
    context.beginPath();
    context.moveTo(x, 17);
    context.lineTo(x, 52);
    context.lineWidth = 3;
    context.stroke();
    context.beginPath();
    context.arc(x, 47, 1.4, 0, 2 * Math.PI);
    context.fillStyle = paleGold;
    context.fill();
  }
}

function paintGlow(context: Context): void {
  context.beginPath();
  context.roundRect(11, 23, 42, 7, 3);
  context.fillStyle = gradient(context, [11, 0, 53, 0], ['#ffe7a400', paleGold, '#ffe7a400']);
  context.fill();
}

function paintLock(context: Context): void {
  paintShape(context, '#f4c66e', [32, 27, 38, 34, 32, 43, 26, 34]);
  paintShape(context, '#fff1c6', [32, 30, 35, 34, 32, 39, 29, 34]);
}

function paintSparkle(context: Context, x: number, y: number): void {
  const points = Array.from({ length: 8 }, (_, index) => {
    const reach = index % 2 === 0 ? 4 : 1.2;
    const angle = (index * Math.PI) / 4;
    return [x + reach * Math.cos(angle), y + reach * Math.sin(angle)];
  });
  paintShape(context, '#ffde95', points.flat());
}

function paintShape(context: Context, colour: string, points: number[]): void {
  context.beginPath();
  for (let at = 0; at < points.length; at += 2) context.lineTo(points[at]!, points[at + 1]!);
  context.closePath();
  context.fillStyle = colour;
  context.fill();
}
