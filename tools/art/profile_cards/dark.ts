import { lightUp } from '../studio/backdrops.ts';
import { mix, seeded, turn } from '../studio/numbers.ts';
import type { Canvas } from '../studio/scene.ts';
import { height, width } from './level.ts';

/** What the dark of a card is made of: always faint, and calm in the middle, where texts stand. */

/** Lets the middle of what was drawn fade out. */
export function besides(canvas: Canvas, strength: number, draw: (layer: Canvas) => void): void {
  const layer = new OffscreenCanvas(width, height).getContext('2d')!;
  draw(layer);
  layer.globalCompositeOperation = 'destination-in';
  const calm = layer.createLinearGradient(0, 0, width, 0);
  for (const [at, part] of [
    [0, 1],
    [0.2, 0.75],
    [0.5, 0.16],
    [0.8, 0.75],
    [1, 1],
  ] as const)
    calm.addColorStop(at, `rgb(0 0 0 / ${part})`);
  layer.fillStyle = calm;
  layer.fillRect(0, 0, width, height);
  canvas.save();
  canvas.globalAlpha = strength;
  canvas.drawImage(layer.canvas, 0, 0);
  canvas.restore();
}

/** Heavy cloth that hangs in folds on both sides, each gathered by a golden cord. */
export function curtains(canvas: Canvas, [dark, bright]: [string, string], reach = 400): void {
  const [step, tied] = [6, 0.58];
  // No fold is like the next.
  const folds = [0, 0.12, 0.29, 0.41, 0.58, 0.7, 0.87, 1];
  const cloth = new OffscreenCanvas(width, height).getContext('2d')!;
  for (const side of [1, -1]) {
    cloth.setTransform(side, 0, 0, 1, side > 0 ? 0 : width, 0);
    for (let y = 0; y < height; y += step) {
      const part = y / height;
      const wide = reach * (1 - 0.56 * Math.exp(-(((part - tied) / 0.19) ** 2))) * (0.94 + 0.14 * part);
      const shades = cloth.createLinearGradient(0, 0, wide, 0);
      for (const [i, from] of folds.entries()) {
        shades.addColorStop(from, dark);
        if (from < 1) shades.addColorStop(from + (folds[i + 1]! - from) * 0.55, bright);
      }
      cloth.fillStyle = shades;
      cloth.fillRect(0, y, wide, step);
    }
  }
  canvas.save();
  canvas.filter = 'blur(4px)';
  canvas.drawImage(cloth.canvas, 0, 0);
  canvas.filter = 'drop-shadow(0 10px 12px #000a)';
  for (const side of [1, -1]) {
    canvas.setTransform(side, 0, 0, 1, side > 0 ? 0 : width, tied * height);
    for (const [low, thick] of [
      [0, 20],
      [15, 12],
    ] as const) {
      const cord = canvas.createLinearGradient(0, low, 0, low + thick);
      for (const [at, color] of [
        [0, '#ffd88c'],
        [0.4, '#c8842c'],
        [1, '#4a2408'],
      ] as const)
        cord.addColorStop(at, color);
      canvas.fillStyle = cord;
      for (let x = 30; x < reach * 0.47; x += thick * 0.62) {
        canvas.beginPath();
        canvas.ellipse(x, low + 10 * Math.sin((x / reach) * 6), thick * 0.62, thick * 0.36, 0.7, 0, turn);
        canvas.fill();
      }
    }
  }
  canvas.restore();
}

/** Large faces, as if one looked into a cut stone. */
export function facets(canvas: Canvas, colors: readonly string[], seed = 4): void {
  const dice = seeded(seed);
  const [across, down] = [7, 11];
  const spots = Array.from({ length: down + 1 }, (_, j) =>
    Array.from({ length: across + 1 }, (_, i) => [
      ((i + (i % across ? (dice() - 0.5) * 0.8 : 0)) / across) * width,
      ((j + (j % down ? (dice() - 0.5) * 0.8 : 0)) / down) * height,
    ]),
  );
  for (let j = 0; j < down; j++) {
    for (let i = 0; i < across; i++) {
      const [a, b, c, d] = [spots[j]![i]!, spots[j]![i + 1]!, spots[j + 1]![i + 1]!, spots[j + 1]![i]!];
      for (const face of (i + j) % 2
        ? [
            [a, b, c],
            [a, c, d],
          ]
        : [
            [a, b, d],
            [b, c, d],
          ]) {
        canvas.fillStyle = colors[Math.floor(dice() * colors.length)]!;
        canvas.beginPath();
        for (const [x, y] of face) canvas.lineTo(x!, y!);
        canvas.fill();
      }
    }
  }
}

/** Fans in rows that overlap, as on old silk. */
export function fans(canvas: Canvas, color: string, radius = 104): void {
  canvas.strokeStyle = color;
  for (let row = 0; row * radius * 0.5 < height + radius; row++) {
    for (let x = row % 2 ? 0 : radius; x < width + radius; x += radius * 2) {
      const y = row * radius * 0.5;
      canvas.save();
      canvas.beginPath();
      canvas.rect(x - radius, y - radius, radius * 2, radius);
      canvas.clip();
      canvas.globalCompositeOperation = 'destination-out';
      canvas.beginPath();
      canvas.arc(x, y, radius, 0, turn);
      canvas.fill();
      canvas.globalCompositeOperation = 'source-over';
      for (const [part, line] of [
        [0.97, 5],
        [0.78, 2],
        [0.58, 2],
        [0.36, 3],
      ] as const) {
        canvas.lineWidth = line;
        canvas.beginPath();
        canvas.arc(x, y, radius * part, 0, turn);
        canvas.stroke();
      }
      canvas.restore();
    }
  }
}

/** Leaves that meet in a lattice, as on pressed leather. */
export function lattice(canvas: Canvas, color: string, side = 124): void {
  canvas.strokeStyle = color;
  canvas.fillStyle = color;
  for (let row = 0; row * side < height + side; row++) {
    for (let column = 0; column * side < width + side; column++) {
      const [x, y] = [column * side, row * side];
      for (const [toX, toY] of [
        [x + side / 2, y + side / 2],
        [x - side / 2, y + side / 2],
      ] as const) {
        // Each pair of arcs is one leaf from knot to knot.
        for (const bow of [0.3, -0.3]) {
          const [middleX, middleY] = [(x + toX) / 2 + (toY - y) * bow, (y + toY) / 2 - (toX - x) * bow];
          canvas.lineWidth = 2.4;
          canvas.beginPath();
          canvas.moveTo(x, y);
          canvas.quadraticCurveTo(middleX, middleY, toX, toY);
          canvas.quadraticCurveTo(2 * toX - middleX, 2 * toY - middleY, 2 * toX - x, 2 * toY - y);
          canvas.stroke();
        }
      }
      canvas.beginPath();
      canvas.arc(x, y, 5, 0, turn);
      canvas.fill();
    }
  }
}

/** Silk that lies in long soft waves. */
export function silk(canvas: Canvas, color: string, seed = 2): void {
  const dice = seeded(seed);
  canvas.save();
  canvas.globalCompositeOperation = 'lighter';
  canvas.filter = 'blur(18px)';
  for (let i = 0; i < 11; i++) {
    const [from, to] = [mix(-0.2, 1.05, i / 10) * height, mix(0, 1.25, i / 10) * height];
    const bend = (dice() - 0.5) * 420;
    const thick = 30 + 70 * dice();
    const wave = canvas.createLinearGradient(0, from, 0, from + thick * 2);
    wave.addColorStop(0, `${color}00`);
    wave.addColorStop(0.5, `${color}66`);
    wave.addColorStop(1, `${color}00`);
    canvas.fillStyle = `${color}3c`;
    canvas.beginPath();
    canvas.moveTo(-60, from);
    canvas.bezierCurveTo(width * 0.3, from + bend, width * 0.6, to - bend, width + 60, to);
    canvas.bezierCurveTo(
      width * 0.6,
      to - bend + thick * 1.6,
      width * 0.3,
      from + bend + thick,
      -60,
      from + thick * 0.4,
    );
    canvas.fill();
  }
  canvas.restore();
}

/** A night full of stars, with a bright band across. */
export function stars(canvas: Canvas, colors: readonly string[], count = 420): void {
  const dice = seeded(8);
  for (let i = 0; i < 16; i++) {
    const t = i / 15;
    const [x, y] = [mix(-60, width + 60, t) + 160 * (dice() - 0.5), mix(1350, 380, t) + 220 * (dice() - 0.5)];
    lightUp(canvas, { x, y, radius: 240 + 160 * dice(), color: colors[i % colors.length]!, power: 0.13 });
  }
  for (let i = 0; i < count; i++) {
    const [x, y] = [dice() * width, dice() * height * 0.86];
    const size = 0.8 + 2.4 * dice() ** 6;
    canvas.fillStyle = `rgb(235 242 255 / ${0.25 + 0.6 * dice()})`;
    canvas.beginPath();
    canvas.arc(x, y, size, 0, turn);
    canvas.fill();
  }
}

/** The edge of a large planet below, lit from behind. */
export function horizon(canvas: Canvas, [edge, glow, body]: [string, string, string]): void {
  const [x, y, radius] = [width / 2, height + 1500, 1800];
  lightUp(canvas, { x, y: y - radius, radius: 760, color: glow, power: 0.5 });
  const ground = canvas.createRadialGradient(x, y, radius - 360, x, y, radius);
  ground.addColorStop(0, '#070812');
  ground.addColorStop(0.75, body);
  ground.addColorStop(0.97, glow);
  ground.addColorStop(1, edge);
  canvas.fillStyle = ground;
  canvas.beginPath();
  canvas.arc(x, y, radius, 0, turn);
  canvas.fill();
}
