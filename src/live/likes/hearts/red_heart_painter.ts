import type { Painter } from '../../../toolkit/painting.tsx';

// The same shape as the icon of the like button, in a box of 24 by 24.
const heart = new Path2D(
  'M13.35 20.13c-.76.69-1.93.69-2.69-.01l-.11-.1C5.3 15.27 1.87 12.16 2 8.28c.06-1.7.93-3.33 2.34-4.29 2.64-1.8 5.9-.96 ' +
    '7.66 1.1 1.76-2.06 5.02-2.91 7.66-1.1 1.41.96 2.28 2.59 2.34 4.29.14 3.88-3.3 6.99-8.55 11.76z',
);

/** The standard heart, with a soft shadow that sets it off from a red picture. */
export function flatHeart(color: string): Painter {
  return {
    margin: 4,
    paint(context, width, height) {
      context.save();
      context.scale(width / 24, height / 24);
      // Shadow sizes are in canvas pixels and ignore the transform.
      const { a: scale } = context.getTransform();
      context.shadowColor = 'rgb(60 0 24 / 45%)';
      context.shadowBlur = 2.4 * scale;
      context.shadowOffsetY = 0.6 * scale;
      context.fillStyle = color;
      context.fill(heart);
      context.restore();

      context.save();
      context.scale(width / 24, height / 24);
      const light = context.createRadialGradient(7.5, 7, 0, 7.5, 7, 8);
      light.addColorStop(0, 'rgb(255 255 255 / 42%)');
      light.addColorStop(1, 'rgb(255 255 255 / 0%)');
      context.fillStyle = light;
      context.fill(heart);
      context.restore();
    },
  };
}

export const redHeart = flatHeart('#ff456d');
