import type { Painter } from '../../../toolkit/painting.tsx';

const glow = 10;
const corner = 4;

/**
 * The score bar: the current live's part in blue, the opponent's in red, and a glow around the leader's. `progress` is
 * where they meet. `leader` is 1 when the current live leads, -1 when the opponent does, else 0.
 */
export function scoreBarArt(leader: number): Painter {
  return {
    margin: glow,
    paint(context, width, height, progress) {
      const split = Math.min(Math.max(width * progress, 2), Math.max(2, width - 2));
      if (leader !== 0) {
        context.save();
        const [from, to, color] = leader > 0 ? [0, split, '#56d8ff'] : [split, width, '#ff738a'];
        context.shadowColor = color;
        context.shadowBlur = glow * devicePixelRatio;
        context.globalAlpha = 0.45;
        context.fillStyle = color;
        context.beginPath();
        context.roundRect(from, 0, to - from, height, corner);
        context.fill();
        context.restore();
      }
      context.beginPath();
      context.roundRect(0, 0, width, height, corner);
      context.clip();
      context.fillStyle = blend(context, 0, width, '#ff4569', '#ff8b9a');
      context.fillRect(0, 0, width, height);

      context.fillStyle = blend(context, 0, split, '#347bff', '#56d8ff');
      context.beginPath();
      context.moveTo(0, 0);
      context.lineTo(split + 2, 0);
      context.lineTo(split - 2, height);
      context.lineTo(0, height);
      context.fill();

      context.strokeStyle = 'rgb(255 255 255 / 90%)';
      context.lineWidth = 2;
      context.beginPath();
      context.moveTo(split + 2, 0);
      context.lineTo(split - 2, height);
      context.stroke();
    },
  };
}

function blend(context: CanvasRenderingContext2D, from: number, to: number, first: string, last: string) {
  const gradient = context.createLinearGradient(from, 0, to, 0);
  gradient.addColorStop(0, first);
  gradient.addColorStop(1, last);
  return gradient;
}
