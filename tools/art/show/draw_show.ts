/*
 * Paints a single frame onto a canvas, sprite by sprite in the order of the show. A sprite with a
 * matte is first painted on a separate layer and cut to the matte's outline there, so the mask
 * can't erase what is already on the main canvas.
 */
import type { Drawn, Frame, Show, Sprite } from './show.ts';

type Pictures = Readonly<Record<string, CanvasImageSource>>;

/** Draws one frame of an animation. */
export function drawShow(context: CanvasRenderingContext2D, show: Show, frame: number, pictures: Pictures): void {
  context.clearRect(0, 0, show.width, show.height);
  context.imageSmoothingQuality = 'high';
  const layer = new OffscreenCanvas(show.width, show.height).getContext('2d')!;
  for (const sprite of show.sprites) {
    const now = sprite.frames[frame];
    if (!now || sprite.matte) continue;
    if (!sprite.through) {
      drawSprite(context, sprite, now, pictures);
      continue;
    }
    const matte = show.sprites.find(({ matte, picture }) => matte && picture === sprite.through);
    // If the matte isn't visible in this frame, the sprite that it masks isn't either.
    const hole = matte?.frames[frame];
    if (!matte || !hole) continue;
    layer.clearRect(0, 0, show.width, show.height);
    drawSprite(layer, sprite, now, pictures);
    // Keeps the layer only where the matte is opaque. The mode must be reset afterwards, because
    // the layer is reused and the next sprite would otherwise be masked by an empty canvas.
    layer.globalCompositeOperation = 'destination-in';
    drawSprite(layer, matte, hole, pictures);
    layer.globalCompositeOperation = 'source-over';
    context.drawImage(layer.canvas, 0, 0);
  }
}

type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

function drawSprite(context: Context, sprite: Sprite, { alpha, transform, shapes }: Frame, pictures: Pictures): void {
  context.save();
  context.globalAlpha = alpha;
  context.transform(...transform);
  // Uses the size from the show, not the image's own, because the transform was calculated for it.
  if (sprite.picture) context.drawImage(pictures[sprite.picture]!, 0, 0, sprite.width, sprite.height);
  for (const shape of shapes ?? []) drawShape(context, shape);
  context.restore();
}

function drawShape(context: Context, shape: Drawn): void {
  const path = new Path2D('path' in shape ? shape.path : undefined);
  if ('ellipse' in shape) path.ellipse(0, 0, ...shape.ellipse, 0, 0, 2 * Math.PI);
  if ('box' in shape) {
    const [width, height, corner] = shape.box;
    path.roundRect(-width / 2, -height / 2, width, height, corner);
  }
  // The fill comes first, so that it doesn't cover the inner half of the outline.
  if (shape.fill) {
    context.fillStyle = shape.fill;
    context.fill(path);
  }
  if (shape.stroke) {
    context.strokeStyle = shape.stroke;
    context.lineWidth = shape.width ?? 1;
    context.stroke(path);
  }
}
