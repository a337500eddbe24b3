import { type Canvas, disc, type Place } from './canvas_tools.ts';

type Paint = (context: Canvas) => void;

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Painters only use what both kinds of 2D context support. */
function draw(width: number, height: number, paint: Paint): ImageBitmap {
  const canvas = new OffscreenCanvas(Math.max(1, Math.ceil(width)), Math.max(1, Math.ceil(height)));
  paint(canvas.getContext('2d') as unknown as Canvas);
  return canvas.transferToImageBitmap();
}

const stamps = new Map<string, ImageBitmap>();

/**
 * Draws a part that is used in many places or frames. It is painted once for each size and then copied, which is the
 * cheapest operation of a canvas. `paint` draws around the origin, which ends up at the given place. `key` must contain
 * everything that the look depends on. Doesn't work on rotated canvases.
 */
export function stamp(
  context: Canvas,
  key: string,
  [x, y]: Place,
  { left, top, width, height }: Box,
  paint: Paint,
): void {
  const { a: scale, e, f } = context.getTransform();
  const full = `${key} ${scale.toFixed(2)}`;
  let picture = stamps.get(full);
  if (!picture) {
    picture = draw(width * scale, height * scale, (own) => {
      own.scale(scale, scale);
      own.translate(-left, -top);
      paint(own);
    });
    stamps.set(full, picture);
  }
  context.save();
  context.resetTransform();
  context.drawImage(picture, Math.round(e + scale * (x + left)), Math.round(f + scale * (y + top)));
  context.restore();
}

const haloSide = 64;
const halos = new Map<string, ImageBitmap>();

/** Draws a blurred disc that fades out at `reach`. Each colour has one small cached picture. */
export function halo(context: Canvas, x: number, y: number, reach: number, color: string): void {
  const picture =
    halos.get(color) ??
    draw(haloSide, haloSide, (own) => {
      const middle = haloSide / 2;
      // Safari's canvas has no filters, so the blur is the shadow of a disc outside of the canvas.
      Object.assign(own, { shadowColor: color, shadowBlur: 0.46 * middle, shadowOffsetX: haloSide });
      own.fill(disc(middle - haloSide, middle, 0.3 * middle));
    });
  halos.set(color, picture);
  context.drawImage(picture, x - reach, y - reach, 2 * reach, 2 * reach);
}

interface Ground {
  key: string;
  picture?: ImageBitmap;
}
const grounds = new WeakMap<HTMLCanvasElement, Ground>();

/**
 * Paints the still background of animated art. On the second painting it is cached as a picture, until the canvas size
 * or `look` changes. A canvas that is painted only once needs no cache.
 */
export function stillGround(context: Canvas, look: string, paint: Paint): void {
  const { canvas } = context;
  const key = `${look} ${canvas.width} ${canvas.height}`;
  const known = grounds.get(canvas);
  if (known?.key !== key) {
    known?.picture?.close();
    grounds.set(canvas, { key });
    context.save();
    paint(context);
    context.restore();
    return;
  }
  const transform = context.getTransform();
  known.picture ??= draw(canvas.width, canvas.height, (own) => {
    own.setTransform(transform);
    paint(own);
  });
  context.save();
  context.resetTransform();
  context.drawImage(known.picture, 0, 0);
  context.restore();
}
