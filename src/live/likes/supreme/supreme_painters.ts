import { heartOutline, plainSupremeHeart } from '../../../svip/art/gold_and_supreme_hearts.ts';
import type { Painter } from '../../../toolkit/painting.tsx';

const turn = 2 * Math.PI;

function radialLight(
  context: CanvasRenderingContext2D,
  [x, y, from, to]: [number, number, number, number],
  stops: Array<[number, string]>,
): CanvasGradient {
  const light = context.createRadialGradient(x, y, from, x, y, to);
  for (const [offset, color] of stops) light.addColorStop(offset, color);
  return light;
}

/** The background of the supreme heart: a dark shade that sets it off from any picture, and a halo. */
export const supremeHalo: Painter = {
  paint(context, width, height) {
    context.scale(width / 138, height / 138);
    context.fillStyle = radialLight(
      context,
      [69, 69, 12, 69],
      [
        [0, 'rgb(26 10 4 / 46%)'],
        [0.55, 'rgb(26 10 4 / 26%)'],
        [1, 'rgb(26 10 4 / 0%)'],
      ],
    );
    context.fillRect(0, 0, 138, 138);
    context.fillStyle = radialLight(
      context,
      [69, 58, 0, 36],
      [
        [0, '#ffd46b66'],
        [1, '#ffd46b00'],
      ],
    );
    context.fillRect(0, 0, 138, 138);
  },
};

const rayCount = 14;

export const supremeRays: Painter = {
  paint(context, width, height) {
    context.translate(width / 2, height / 2);
    context.scale(width / 138, height / 138);
    context.fillStyle = radialLight(
      context,
      [0, 0, 18, 66],
      [
        [0, 'rgb(255 214 110 / 78%)'],
        [1, 'rgb(255 214 110 / 0%)'],
      ],
    );
    context.beginPath();
    for (let index = 0; index < rayCount; index++) {
      const angle = (index * turn) / rayCount;
      const halfWidth = index % 2 === 0 ? 0.09 : 0.045;
      context.moveTo(0, 0);
      context.arc(0, 0, 69, angle - halfWidth, angle + halfWidth);
    }
    context.fill();
  },
};

/** The supreme heart in its large size, with shading that gives it volume. */
export const largeSupremeHeart: Painter = {
  paint(context, width, height, phase) {
    plainSupremeHeart.paint(context, width, height, phase);
    context.scale(width / 64, height / 64);
    context.fillStyle = radialLight(
      context,
      [31, 34, 9, 25],
      [
        [0, 'rgb(150 70 0 / 0%)'],
        [1, 'rgb(150 70 0 / 48%)'],
      ],
    );
    context.fill(heartOutline);
    context.fillStyle = radialLight(
      context,
      [22, 27, 0, 12],
      [
        [0, 'rgb(255 255 255 / 60%)'],
        [1, 'rgb(255 255 255 / 0%)'],
      ],
    );
    context.fill(heartOutline);
  },
};

export const smallHeart: Painter = {
  paint(context, width, height) {
    context.scale(width / 44, height / 44);
    context.translate(-10, -17);
    context.fillStyle = '#ff5c84';
    context.fill(heartOutline);
  },
};

export const dot: Painter = {
  paint(context, width, height) {
    context.fillStyle = '#ffe8a7';
    context.beginPath();
    context.ellipse(width / 2, height / 2, width / 2, height / 2, 0, 0, turn);
    context.fill();
  },
};

/** A dot with a cross of light. */
export const sparkle: Painter = {
  paint(context, width, height) {
    context.scale(width / 6, height / 6);
    context.fillStyle = context.strokeStyle = '#ffe8a7';
    context.lineWidth = 0.8;
    context.beginPath();
    context.arc(3, 3, 1.8, 0, turn);
    context.fill();
    context.beginPath();
    context.moveTo(0, 3);
    context.lineTo(6, 3);
    context.moveTo(3, 0);
    context.lineTo(3, 6);
    context.stroke();
  },
};
