import type { GiftBox } from '../gift_placement.ts';
import type { SvgaFrame, SvgaMovie, SvgaSprite } from './svga_movie.ts';
import type { SvgaPicture } from './svga_pictures.ts';
import { applyTransform, drawShapes } from './svga_shapes.ts';

type Context = OffscreenCanvasRenderingContext2D;

const matteEnding = '.matte';

/** Sprites that lie next to each other under the same matte, or under none. */
interface Layer {
  readonly matte: SvgaSprite | undefined;
  readonly sprites: SvgaSprite[];
}

/** Paints single frames of a movie. */
export class SvgaPainter {
  private readonly layers: Layer[] = [];
  /** Where masked layers are put together. */
  private readonly sheets = { content: newSheet(), matte: newSheet() };

  constructor(
    { sprites }: SvgaMovie,
    private readonly pictures: ReadonlyMap<string, SvgaPicture>,
  ) {
    const mattes = new Map(sprites.map((sprite) => [sprite.imageKey, sprite]));
    for (const sprite of sprites) {
      if (sprite.imageKey.endsWith(matteEnding)) continue;
      const matte = mattes.get(sprite.matteKey);
      const last = this.layers.at(-1);
      if (last && last.matte === matte) last.sprites.push(sprite);
      else this.layers.push({ matte, sprites: [sprite] });
    }
  }

  paint(context: Context, index: number): void {
    for (const { matte, sprites } of this.layers) {
      if (matte) this.paintMasked(context, matte, sprites, index);
      else this.paintSprites(context, sprites, index);
    }
  }

  private paintMasked(context: Context, matte: SvgaSprite, sprites: readonly SvgaSprite[], index: number): void {
    const frame = matte.frames[index];
    const box = frame?.alpha ? boxOf(context, frame) : undefined;
    if (!box) return;
    const { sheets } = this;
    for (const sheet of Object.values(sheets)) layOut(sheet, box, context.getTransform());
    this.paintSprites(sheets.content, sprites, index);
    this.paintSprites(sheets.matte, [matte], index);
    sheets.content.resetTransform();
    sheets.content.globalCompositeOperation = 'destination-in';
    sheets.content.drawImage(sheets.matte.canvas, 0, 0);
    context.save();
    context.resetTransform();
    context.drawImage(sheets.content.canvas, 0, 0, box.width, box.height, box.x, box.y, box.width, box.height);
    context.restore();
  }

  private paintSprites(context: Context, sprites: readonly SvgaSprite[], index: number): void {
    for (const { imageKey, frames } of sprites) {
      const frame = frames[index];
      if (!frame?.alpha) continue;
      context.save();
      context.globalAlpha = frame.alpha;
      if (frame.transform) applyTransform(context, frame.transform);
      if (frame.clipPath) context.clip(new Path2D(frame.clipPath));
      const key = imageKey.endsWith(matteEnding) ? imageKey.slice(0, -matteEnding.length) : imageKey;
      const picture = this.pictures.get(key);
      const { width = 0, height = 0 } = frame.layout ?? {};
      if (picture) context.drawImage(picture.image, 0, 0, width, height);
      if (frame.drawing) drawShapes(context, frame.drawing);
      context.restore();
    }
  }
}

function newSheet(): Context {
  return new OffscreenCanvas(1, 1).getContext('2d')!;
}

/** Clears a sheet and lets it show what the canvas has in a box. */
function layOut(sheet: Context, box: GiftBox, { a, b, c, d, e, f }: DOMMatrix): void {
  const { canvas } = sheet;
  if (canvas.width < box.width) canvas.width = box.width;
  if (canvas.height < box.height) canvas.height = box.height;
  sheet.reset();
  sheet.setTransform(a, b, c, d, e - box.x, f - box.y);
}

/** The pixels of the canvas that a matte can reach: the less there is to put together, the faster it is. */
function boxOf(context: Context, { drawing, transform, layout }: SvgaFrame): GiftBox | undefined {
  const { width, height } = context.canvas;
  if (drawing) return { x: 0, y: 0, width, height };
  const { a = 0, b = 0, c = 0, d = 0, tx = 0, ty = 0 } = transform ?? { a: 1, d: 1 };
  const matrix = context.getTransform().multiply(new DOMMatrix([a, b, c, d, tx, ty]));
  const corners = [0, layout?.width ?? 0].flatMap((x) =>
    [0, layout?.height ?? 0].map((y) => matrix.transformPoint({ x, y })),
  );
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  const left = Math.max(0, Math.floor(Math.min(...xs)));
  const top = Math.max(0, Math.floor(Math.min(...ys)));
  const right = Math.min(width, Math.ceil(Math.max(...xs)));
  const bottom = Math.min(height, Math.ceil(Math.max(...ys)));
  return right > left && bottom > top ? { x: left, y: top, width: right - left, height: bottom - top } : undefined;
}
