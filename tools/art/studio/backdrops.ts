import { mix, seeded, turn } from './numbers.ts';
import type { Canvas } from './scene.ts';

export interface Spot {
  x: number;
  y: number;
  radius: number;
  color: string;
  power?: number;
}

/** Adds a soft round light. */
export function lightUp(canvas: Canvas, { x, y, radius, color, power = 1 }: Spot): void {
  const light = canvas.createRadialGradient(x, y, 0, x, y, radius);
  // A bell curve, because the edge of a linear gradient would be visible.
  for (let i = 0; i <= 10; i++) {
    const strength = power * Math.exp(-((i / 10) ** 2) * 4) * (1 - i / 10);
    light.addColorStop(i / 10, `${color}${hex(strength)}`);
  }
  canvas.save();
  canvas.globalCompositeOperation = 'lighter';
  canvas.fillStyle = light;
  canvas.fillRect(x - radius, y - radius, radius * 2, radius * 2);
  canvas.restore();
}

interface Rays extends Spot {
  count: number;
  /** The range of angles in degrees: 0 is right, 90 down. */
  from?: number;
  to?: number;
  soft?: number;
  seed?: number;
}

/** Rays from one point that fade. */
export function beamsFrom(canvas: Canvas, rays: Rays): void {
  const { x, y, radius, color, count, power = 0.3, from = 0, to = 360, soft = 8, seed = 3 } = rays;
  const dice = seeded(seed);
  const light = canvas.createRadialGradient(x, y, 0, x, y, radius);
  for (let i = 0; i <= 8; i++) light.addColorStop(i / 8, `${color}${hex(power * (1 - i / 8) ** 1.6)}`);
  canvas.save();
  canvas.globalCompositeOperation = 'lighter';
  canvas.filter = `blur(${soft}px)`;
  canvas.fillStyle = light;
  for (let i = 0; i < count; i++) {
    const angle = (mix(from, to, (i + 0.5 * dice()) / count) / 360) * turn;
    const half = ((to - from) / 360 / count) * turn * (0.1 + 0.3 * dice());
    canvas.beginPath();
    canvas.moveTo(x, y);
    canvas.lineTo(x + Math.cos(angle - half) * radius, y + Math.sin(angle - half) * radius);
    canvas.lineTo(x + Math.cos(angle + half) * radius, y + Math.sin(angle + half) * radius);
    canvas.fill();
  }
  canvas.restore();
}

interface Dust {
  count: number;
  /** Left, top, right and bottom of the area. */
  area: [number, number, number, number];
  colors: readonly string[];
  size: [number, number];
  power?: number;
  seed?: number;
}

/** Out-of-focus lights: soft discs with a brighter rim. Large ones are fainter. */
export function bokeh(canvas: Canvas, { count, area, colors, size, power = 0.5, seed = 1 }: Dust): void {
  const dice = seeded(seed);
  canvas.save();
  canvas.globalCompositeOperation = 'lighter';
  for (let i = 0; i < count; i++) {
    const large = dice() ** 2.4;
    const radius = mix(size[0], size[1], large);
    const [x, y] = [mix(area[0], area[2], dice()), mix(area[1], area[3], dice())];
    const strength = power * mix(1, 0.25, large) * (0.4 + 0.6 * dice());
    const color = colors[i % colors.length]!;
    const disc = canvas.createRadialGradient(x, y, 0, x, y, radius);
    disc.addColorStop(0, `${color}${hex(strength * 0.55)}`);
    disc.addColorStop(0.8, `${color}${hex(strength * 0.7)}`);
    disc.addColorStop(0.9, `${color}${hex(strength)}`);
    disc.addColorStop(1, `${color}00`);
    canvas.fillStyle = disc;
    canvas.fillRect(x - radius, y - radius, radius * 2, radius * 2);
  }
  canvas.restore();
}

interface Set {
  x: number;
  y: number;
  /** The height in the scene. */
  tall: number;
  /** In degrees. */
  turn?: number;
  /** The blur of parts that are out of focus. */
  blur?: number;
  /** How much parts in the background are darkened. */
  shade?: number;
}

export function set(canvas: Canvas, picture: ImageBitmap, { x, y, tall, turn: lean = 0, blur = 0, shade = 0 }: Set) {
  const wide = (tall * picture.width) / picture.height;
  canvas.save();
  canvas.translate(x, y);
  canvas.rotate((lean / 360) * turn);
  // A shadow separates it from the background.
  canvas.filter = `blur(${blur}px) brightness(${1 - shade}) drop-shadow(0 ${tall * 0.03}px ${tall * 0.06}px #0008)`;
  canvas.imageSmoothingQuality = 'high';
  canvas.drawImage(picture, -wide / 2, -tall / 2, wide, tall);
  canvas.restore();
}

/** Adds noise of half a step, because dark gradients would otherwise show bands. */
export function grain(canvas: Canvas, strength = 1.2): void {
  const { width, height } = canvas.canvas;
  const picture = canvas.getImageData(0, 0, width, height);
  const dice = seeded(9);
  for (let i = 0; i < picture.data.length; i += 4) {
    const noise = (dice() + dice() - 1) * strength;
    for (let c = 0; c < 3; c++) picture.data[i + c]! += noise;
  }
  canvas.putImageData(picture, 0, 0);
}

const hex = (part: number) =>
  Math.round(Math.max(0, Math.min(1, part)) * 255)
    .toString(16)
    .padStart(2, '0');
