/*
 * Draws a three-pointed crown that fits the given width and height: a filled outline with a
 * shadow, then a pale line along its base. Each rank's painter differs just in colour.
 */
import type { Painter } from '../../toolkit/painting.tsx';

function supporterCrown(color: string): Painter {
  return {
    margin: 4,
    paint(context, width, height) {
      context.beginPath();
      context.moveTo(1, 2);
      context.lineTo(0.28 * width, 0.44 * height);
      context.lineTo(0.5 * width, 0);
      context.lineTo(0.72 * width, 0.44 * height);
      context.lineTo(width - 1, 2);
      context.lineTo(width - 3, height - 2);
      context.lineTo(3, height - 2);
      context.closePath();

      // Keeps the shadow and the fill colour away from the line drawn afterwards.
      context.save();
      // Canvas shadows are measured in canvas pixels, so they need the scale.
      const ratio = context.getTransform().a;
      context.shadowColor = 'rgb(0 0 0 / 55%)';
      // At a scale of 2, this is 5 canvas pixels of blur and 2 of offset.
      context.shadowBlur = 2.5 * ratio;
      context.shadowOffsetY = ratio;
      context.fillStyle = color;
      context.fill();
      context.restore();

      context.beginPath();
      context.moveTo(4, height - 4);
      context.lineTo(width - 4, height - 4);
      context.strokeStyle = 'rgb(255 255 255 / 50%)';
      context.lineWidth = 1;
      context.stroke();
    },
  };
}

const gold = supporterCrown('#f0d181');
const silver = supporterCrown('#9bd5f7');
const bronze = supporterCrown('#d7a78a');

/** The crown for the first, second or third rank. */
export function crownOfRank(rank: number): Painter {
  if (rank === 1) return gold;
  // Ranks beyond 3 would get bronze too, so the caller must limit them.
  return rank === 2 ? silver : bronze;
}
