import type { Painter } from '../../toolkit/painting.tsx';
import { faint, fullTurn, rhombus } from './canvas_tools.ts';

const sides = [-1, 1] as const;

/** Petals that circle beside the car. */
export const rosePetals: Painter = {
  paint(context, width, height, progress) {
    const size = Math.min(8, 0.055 * height);
    const petal = new Path2D();
    petal.moveTo(0, size);
    petal.bezierCurveTo(-1.7 * size, 0.3 * size, -size, -1.1 * size, 0, -size);
    petal.bezierCurveTo(0.9 * size, -0.65 * size, 0.8 * size, 0.4 * size, 0, size);
    for (const side of sides) {
      for (let i = 0; i < 5; i++) {
        const angle = fullTurn * progress + 1.2 * i + 0.45 * side;
        context.save();
        context.translate(
          width * (0.5 + side * (0.22 + 0.042 * i)) + size * Math.sin(angle),
          height * (0.24 + 0.09 * i) + size * Math.cos(angle),
        );
        context.rotate(side * (0.65 + 0.7 * Math.sin(angle)));
        context.fillStyle = i % 2 ? '#ffd6e6' : '#fa81bb';
        context.fill(petal);
        context.restore();
      }
    }
  },
};

const wing = [
  [0.12, 0.65],
  [0.23, 0.35],
  [0.31, 0.46],
  [0.43, 0.18],
  [0.39, 0.53],
  [0.28, 0.68],
] as const;

/** Constellations in the shape of wings, which beat once. */
export const celestialWings: Painter = {
  paint(context, width, height, progress) {
    const lift = (1 - Math.cos(fullTurn * progress)) / 2;
    const size = Math.min(6, 0.042 * height);
    context.strokeStyle = '#91c9fc';
    context.lineWidth = 1.5;
    context.lineJoin = 'round';
    for (const side of sides) {
      const spots = wing.map(([x, y]) => [width * (0.5 + side * x), height * (y - (0.055 * lift * x) / 0.43)] as const);
      context.beginPath();
      for (const spot of spots) context.lineTo(...spot);
      context.stroke();
      context.fillStyle = '#ebfbff';
      for (const [i, [x, y]] of spots.entries()) {
        const star = i === 1 ? 0.7 * size : i === 3 ? size * (1 + 0.4 * lift) : 0;
        if (star > 0) {
          context.fill(rhombus(x, y, 0.55 * star, star));
          continue;
        }
        context.beginPath();
        context.arc(x, y, 0.32 * size, 0, fullTurn);
        context.fill();
      }
    }
  },
};

/** Two rings turn around each other within a wreath of stones. */
export const celestialPortal: Painter = {
  paint(context, width, height, progress) {
    const color = '#ffbd69';
    const radius = 0.35 * height;
    context.translate(width / 2, height / 2);
    context.rotate(0.6 * Math.PI * progress);
    context.strokeStyle = faint(color, 0.7);
    context.lineWidth = 1.8;
    for (const turned of [0, Math.PI / 2]) {
      context.beginPath();
      context.ellipse(0, 0, 1.25 * radius, 0.75 * radius, turned, 0, fullTurn);
      context.stroke();
    }
    context.fillStyle = faint(color, 0.85);
    for (let i = 0; i < 12; i++) {
      const angle = (i * Math.PI) / 6;
      const away = 1.12 * radius;
      context.fill(rhombus(away * Math.cos(angle), away * Math.sin(angle), i % 2 ? 2 : 4));
    }
  },
};
