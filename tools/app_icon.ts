/**
 * The app's logo: a planet with a bright companion, whose orbit gets thicker towards it. Drawn in a square of 1 × 1.
 */

const violet = '#AE8CFF';
const pink = '#EE97D0';
const orbit = 0.325;
/** The gap between the companion and its trail, and the length of the trail, in radians. */
const distance = 0.42;
const trailLength = 1.74 * Math.PI;

export interface MarkOptions {
  /** 1 fills the square, as icons do. */
  scale?: number;
  /** The companion's position on the orbit, in turns. In the icon it is at the upper right. */
  turn?: number;
  /** How much of the trail is drawn, from 0 to 1. */
  trail?: number;
  /** 1 shows the orbit from above, 0 from the side. */
  openness?: number;
  /** The size of the planet. */
  world?: number;
}

export const restingTurn = -0.115;

export function drawBackground(context: CanvasRenderingContext2D): void {
  const sky = context.createLinearGradient(0, 0, 0.6, 1);
  sky.addColorStop(0, '#33205F');
  sky.addColorStop(1, '#160D26');
  context.fillStyle = sky;
  context.fillRect(0, 0, 1, 1);
  drawGlow(context, 0.3, 0.15, 0.9, 'rgb(130 85 220 / 45%)');
  drawGlow(context, 0.9, 1, 0.8, 'rgb(200 85 160 / 40%)');
}

export function drawMark(context: CanvasRenderingContext2D, options: MarkOptions = {}): void {
  const { scale = 1, turn = restingTurn, trail = 1, openness = 1, world = 1 } = options;
  const head = turn * 2 * Math.PI;
  const isBehind = Math.sin(head) < 0;
  const companion = () => drawCompanion(context, head, openness, trail);
  context.save();
  context.translate(0.5, 0.5);
  context.scale(scale, scale);
  // The far half of the orbit is drawn behind the planet, and the near half in front of it.
  drawOrbit(context, head, trail, openness, -1);
  if (isBehind) companion();
  drawWorld(context, world);
  drawOrbit(context, head, trail, openness, 1);
  if (!isBehind) companion();
  context.restore();
}

/** Draws half of the orbit, which gets thicker towards the companion. */
function drawOrbit(
  context: CanvasRenderingContext2D,
  head: number,
  trail: number,
  openness: number,
  side: -1 | 1,
): void {
  if (trail <= 0) return;
  const steps = 180;
  const front = head - distance;
  const length = trailLength * trail;
  const outer: Array<[number, number]> = [];
  const inner: Array<[number, number]> = [];
  for (let step = 0; step <= steps; step++) {
    const along = step / steps;
    const angle = front - length * (1 - along);
    const half = (0.006 + 0.046 * along ** 1.1) * Math.min(1, trail * 3);
    outer.push([Math.cos(angle) * (orbit + half), Math.sin(angle) * (orbit + half)]);
    inner.push([Math.cos(angle) * (orbit - half), Math.sin(angle) * (orbit - half)]);
  }
  const colours = context.createConicGradient(front - length, 0, 0);
  const end = length / (2 * Math.PI);
  colours.addColorStop(0, 'rgb(174 140 255 / 25%)');
  colours.addColorStop(end * 0.4, violet);
  colours.addColorStop(end, pink);
  colours.addColorStop(Math.min(1, end + 0.05), pink);
  colours.addColorStop(Math.min(1, end + 0.05), 'rgb(174 140 255 / 25%)');

  context.save();
  context.scale(1, openness);
  context.beginPath();
  context.rect(-1, side < 0 ? -1 : 0, 2, 1);
  context.clip();
  context.fillStyle = colours;
  context.beginPath();
  for (const [x, y] of [...outer, ...inner.reverse()]) context.lineTo(x, y);
  context.closePath();
  context.fill();
  context.beginPath();
  context.arc(Math.cos(front) * orbit, Math.sin(front) * orbit, 0.052 * Math.min(1, trail * 3), 0, 2 * Math.PI);
  context.fill();
  context.restore();
}

function drawWorld(context: CanvasRenderingContext2D, size: number): void {
  if (size <= 0) return;
  drawGlow(context, 0, 0, 0.3 * size, 'rgb(174 140 255 / 45%)');
  const light = context.createRadialGradient(-0.055 * size, -0.065 * size, 0.01 * size, 0, 0, 0.155 * size);
  light.addColorStop(0, '#FFFFFF');
  light.addColorStop(0.35, '#DCCBFF');
  light.addColorStop(1, '#9A72F2');
  context.fillStyle = light;
  context.beginPath();
  context.arc(0, 0, 0.145 * size, 0, 2 * Math.PI);
  context.fill();
}

function drawCompanion(context: CanvasRenderingContext2D, head: number, openness: number, strength: number): void {
  const x = Math.cos(head) * orbit;
  const y = Math.sin(head) * orbit * openness;
  // The companion looks larger when it is near, if the orbit is seen from the side.
  const size = Math.min(1, strength * 4) * (1 + 0.3 * Math.sin(head) * (1 - openness));
  if (size <= 0) return;
  drawGlow(context, x, y, 0.24 * size, 'rgb(255 180 230 / 80%)');
  context.fillStyle = '#FFF4FC';
  context.beginPath();
  context.arc(x, y, 0.068 * size, 0, 2 * Math.PI);
  context.fill();
}

/** `colour` must contain its opacity in percent. */
export function drawGlow(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  radius: number,
  colour: string,
): void {
  const light = context.createRadialGradient(x, y, 0, x, y, radius);
  // Quadratic falloff, because the edge of a linear gradient would be visible.
  const strength = Number(/([\d.]+)%/.exec(colour)![1]);
  for (let step = 0; step <= 8; step++) {
    light.addColorStop(step / 8, colour.replace(/[\d.]+%/, `${strength * (1 - step / 8) ** 2}%`));
  }
  context.fillStyle = light;
  context.fillRect(x - radius, y - radius, radius * 2, radius * 2);
}
