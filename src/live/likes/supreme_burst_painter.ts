/*
 * Paints the supreme heart for a given progress and keeps nothing between frames, so the same
 * progress gives the same picture. `supremeBurst` stacks the layers from back to front: shade,
 * rays, thrown sparks, aura, heart and the heart's shading. All but the heart and its shading are
 * drawn in units of 1/138 of the shorter side around a centre; the heart is sized in the caller's
 * units and makes room for the title.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { heartOutline, supremeHeart } from '../like_heart_painter.ts';

const turn = 2 * Math.PI;

/** Halo and circling sparkles. */
export const supremeAura: Painter = {
  paint(context, width, height, progress) {
    const unit = Math.min(width, height) / 138;
    context.save();
    context.translate(width / 2, 0.42 * height);
    context.scale(unit, unit);
    const halo = context.createRadialGradient(0, 0, 0, 0, 0, 36);
    halo.addColorStop(0, '#ffd46b66');
    halo.addColorStop(1, '#ffd46b00');
    context.fillStyle = halo;
    context.beginPath();
    context.arc(0, 0, 36, 0, turn);
    context.fill();

    // The ring widens from 38 to 54 at half progress and returns to 38, while the sparkles advance
    // by 0.8 radians in all.
    const radius = 38 + 16 * Math.sin(Math.PI * progress);
    for (let index = 0; index < 8; index++) {
      const angle = (index * Math.PI) / 4 + 0.8 * progress;
      // Stays between 0.45 and 0.9. The shift by `index / 8` keeps neighbours from flickering
      // together: at progress 0, sparkle 0 is at 0.45 and sparkle 2 at 0.9.
      const light = 0.45 + 0.45 * Math.abs(Math.sin(turn * (progress + index / 8)));
      paintSparkle(context, radius * Math.cos(angle), radius * Math.sin(angle), light, index % 2 === 0);
    }
    context.restore();
  },
};

function paintSparkle(context: CanvasRenderingContext2D, x: number, y: number, light: number, isLarge: boolean): void {
  const color = `rgb(255 232 167 / ${light})`;
  context.fillStyle = color;
  context.beginPath();
  context.arc(x, y, isLarge ? 1.8 : 1, 0, turn);
  context.fill();
  if (!isLarge) return;
  context.strokeStyle = color;
  context.lineWidth = 0.8;
  context.beginPath();
  context.moveTo(x - 3, y);
  context.lineTo(x + 3, y);
  context.moveTo(x, y - 3);
  context.lineTo(x, y + 3);
  context.stroke();
}

const rayCount = 14;
/**
 * Built once when the module loads and filled again on each frame; the turning is done by the
 * context, not by the path.
 */
const rays = new Path2D();
for (let index = 0; index < rayCount; index++) {
  const angle = (index * turn) / rayCount;
  // Wide and narrow rays alternate. This works out evenly around the circle only because
  // `rayCount` is even.
  const halfWidth = index % 2 === 0 ? 0.09 : 0.045;
  rays.moveTo(0, 0);
  rays.lineTo(69 * Math.cos(angle - halfWidth), 69 * Math.sin(angle - halfWidth));
  rays.lineTo(69 * Math.cos(angle + halfWidth), 69 * Math.sin(angle + halfWidth));
  rays.closePath();
}

/** Sets the heart off from any picture, bright or restless: a soft shade with turning rays of light in it. */
function paintRays(context: CanvasRenderingContext2D, progress: number): void {
  const shade = context.createRadialGradient(0, 0, 12, 0, 0, 69);
  shade.addColorStop(0, 'rgb(26 10 4 / 46%)');
  shade.addColorStop(0.55, 'rgb(26 10 4 / 26%)');
  shade.addColorStop(1, 'rgb(26 10 4 / 0%)');
  context.fillStyle = shade;
  context.fillRect(-69, -69, 138, 138);

  // Only the rays may turn. The saved state keeps the rotation away from the sparks, which are
  // painted next.
  context.save();
  context.rotate(0.5 * progress);
  const light = context.createRadialGradient(0, 0, 18, 0, 0, 66);
  light.addColorStop(0, 'rgb(255 214 110 / 78%)');
  light.addColorStop(1, 'rgb(255 214 110 / 0%)');
  context.fillStyle = light;
  context.fill(rays);
  context.restore();
}

function paintDot(context: CanvasRenderingContext2D, x: number, y: number, radius: number): void {
  context.fillStyle = '#ffe8a7';
  context.beginPath();
  context.arc(x, y, radius, 0, turn);
  context.fill();
}

function paintSmallHeart(context: CanvasRenderingContext2D, x: number, y: number, scale: number, tilt: number): void {
  context.save();
  context.translate(x, y);
  context.rotate(tilt);
  context.scale(scale, scale);
  // Puts the point (32, 36) of the outline on the origin, so that the heart tilts and grows around
  // that point instead of around the corner of its box.
  context.translate(-32, -36);
  context.fillStyle = '#ff5c84';
  context.fill(heartOutline);
  context.restore();
}

const sparkCount = 24;

/** Small hearts and sparks, thrown out when the supreme one appears; they slow down, sink a little and go out. */
function paintSparks(context: CanvasRenderingContext2D, progress: number): void {
  for (let index = 0; index < sparkCount; index++) {
    // A fixed scatter between 0 and 1 instead of a random number: 0, 0.618, 0.236, 0.854 and so
    // on. A spark has to get the same value in every frame, or it would jump.
    const variety = (index * 0.618_034) % 1;
    // Spark 0 lives until progress 0.55, and the others longer, but less than 0.95. At the 0.5
    // used for a still picture, all of them are therefore visible.
    const age = progress / (0.55 + 0.4 * variety);
    if (age >= 1) continue;
    const angle = (index * turn) / sparkCount + variety;
    // Starts 16 from the centre and covers 87.5% of the remaining way in the first half of its
    // life. Spark 0 ends at 54.
    const way = 16 + (38 + 18 * variety) * (1 - (1 - age) ** 3);
    const x = way * Math.cos(angle);
    const y = way * Math.sin(angle) + 9 * age ** 2;
    context.globalAlpha = 1 - age ** 2;
    if (index % 2 === 0) paintSmallHeart(context, x, y, 0.13 + 0.09 * variety, variety - 0.5);
    else paintDot(context, x, y, 0.8 + variety);
  }
  context.globalAlpha = 1;
}

/** As large as here, the heart needs a body: darker towards its edge, and lit from above. */
function paintVolume(context: CanvasRenderingContext2D, size: number): void {
  // Scales the 64-unit box of the outline to `size` and leaves the context scaled, so the caller
  // has to save and restore around this call.
  context.scale(size / 64, size / 64);
  const edge = context.createRadialGradient(30, 33, 9, 32, 36, 25);
  edge.addColorStop(0, 'rgb(150 70 0 / 0%)');
  edge.addColorStop(1, 'rgb(150 70 0 / 48%)');
  context.fillStyle = edge;
  context.fill(heartOutline);
  const light = context.createRadialGradient(22, 27, 0, 22, 27, 12);
  light.addColorStop(0, 'rgb(255 255 255 / 60%)');
  light.addColorStop(1, 'rgb(255 255 255 / 0%)');
  context.fillStyle = light;
  context.fill(heartOutline);
}

/** The supreme heart over the picture, leaving as much free below it as its title takes. */
export function supremeBurst(titleHeight: number): Painter {
  return {
    paint(context, width, height, progress) {
      const unit = Math.min(width, height) / 138;
      context.save();
      context.translate(width / 2, height / 2);
      context.scale(unit, unit);
      paintRays(context, progress);
      paintSparks(context, progress);
      context.restore();
      // The aura places and scales itself, so it must come after the restore; otherwise both
      // transforms would add up.
      supremeAura.paint(context, width, height, progress);

      // The heart swells from 92% to full size at half progress and shrinks again. In a square of
      // 200 with 30 for the title, it measures 156.4 at the start and 170 at its largest.
      const size = Math.min(width, height - titleHeight) * (0.92 + 0.08 * Math.sin(Math.PI * progress));
      context.save();
      // Recomputed from the current size, which keeps the beating heart centred in the space above
      // the title.
      context.translate((width - size) / 2, (height - titleHeight - size) / 2);
      supremeHeart.paint(context, size, size, progress);
      paintVolume(context, size);
      context.restore();
    },
  };
}
