import type { GiftBox } from '../gifts/gift_placement.ts';
import { matteEnding, type SvgaMovie, type SvgaSprite } from './svga_movie.ts';
import type { SvgaPicture } from './svga_pictures.ts';
import { applyTransform, drawShapes } from './svga_shapes.ts';

type Context = OffscreenCanvasRenderingContext2D;

/** Consecutive sprites with the same matte, or without one. */
interface Layer {
  readonly matte: SvgaSprite | undefined;
  readonly sprites: SvgaSprite[];
}

/** Paints single frames of a movie. */
export class SvgaPainter {
  private readonly layers: Layer[] = [];
  /** The canvases on which masked layers are composed. */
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
    // Composes only the area that sprites and matte share. Most of the time it is empty.
    const box = common(boxOf(context, sprites, index), boxOf(context, [matte], index));
    if (!box) return;
    const { content } = this.sheets;
    layOut(content, box, context.getTransform());
    this.paintSprites(content, sprites, index);
    const { drawing, clipPath } = matte.frames[index]!;
    const isOnePicture = this.pictureOf(matte) && !drawing && !clipPath;
    if (!isOnePicture) {
      const sheet = this.sheets.matte;
      layOut(sheet, box, context.getTransform());
      this.paintSprites(sheet, [matte], index);
      content.resetTransform();
      content.globalCompositeOperation = 'destination-in';
      content.drawImage(sheet.canvas, 0, 0);
    } else {
      content.globalCompositeOperation = 'destination-in';
      this.paintSprites(content, [matte], index);
    }
    context.save();
    context.resetTransform();
    context.drawImage(content.canvas, 0, 0, box.width, box.height, box.x, box.y, box.width, box.height);
    context.restore();
  }

  private paintSprites(context: Context, sprites: readonly SvgaSprite[], index: number): void {
    for (const sprite of sprites) {
      const frame = sprite.frames[index];
      if (!frame?.alpha) continue;
      context.save();
      context.globalAlpha = frame.alpha;
      if (frame.transform) applyTransform(context, frame.transform);
      if (frame.clipPath) context.clip(new Path2D(frame.clipPath));
      const picture = this.pictureOf(sprite);
      const { width = 0, height = 0 } = frame.layout ?? {};
      if (picture) context.drawImage(picture.image, 0, 0, width, height);
      if (frame.drawing) drawShapes(context, frame.drawing);
      context.restore();
    }
  }

  private pictureOf({ imageKey }: SvgaSprite): SvgaPicture | undefined {
    return this.pictures.get(imageKey.endsWith(matteEnding) ? imageKey.slice(0, -matteEnding.length) : imageKey);
  }
}

function newSheet(): Context {
  return new OffscreenCanvas(1, 1).getContext('2d')!;
}

/** Clears a sheet and sets its transform so that it shows the same area as the canvas inside the box. */
function layOut(sheet: Context, box: GiftBox, { a, b, c, d, e, f }: DOMMatrix): void {
  const { canvas } = sheet;
  if (canvas.width < box.width) canvas.width = box.width;
  if (canvas.height < box.height) canvas.height = box.height;
  sheet.reset();
  sheet.setTransform(a, b, c, d, e - box.x, f - box.y);
}

/** Returns the area of the canvas that these sprites can cover. */
function boxOf(context: Context, sprites: readonly SvgaSprite[], index: number): GiftBox | undefined {
  const { width, height } = context.canvas;
  const canvas = { x: 0, y: 0, width, height };
  const matrix = context.getTransform();
  const frames = sprites.map(({ frames }) => frames[index]).filter((frame) => frame?.alpha);
  if (frames.length === 0) return undefined;
  if (frames.some((frame) => frame?.drawing)) return canvas;
  const corners = frames.flatMap((frame) => {
    const { a = 0, b = 0, c = 0, d = 0, tx = 0, ty = 0 } = frame?.transform ?? { a: 1, d: 1 };
    const place = matrix.multiply(new DOMMatrix([a, b, c, d, tx, ty]));
    const { width = 0, height = 0 } = frame?.layout ?? {};
    return [0, width].flatMap((x) => [0, height].map((y) => place.transformPoint({ x, y })));
  });
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  const x = Math.floor(Math.min(...xs));
  const y = Math.floor(Math.min(...ys));
  return common(canvas, { x, y, width: Math.ceil(Math.max(...xs)) - x, height: Math.ceil(Math.max(...ys)) - y });
}

function common(one: GiftBox | undefined, other: GiftBox | undefined): GiftBox | undefined {
  if (!one || !other) return undefined;
  const x = Math.max(one.x, other.x);
  const y = Math.max(one.y, other.y);
  const width = Math.min(one.x + one.width, other.x + other.width) - x;
  const height = Math.min(one.y + one.height, other.y + other.height) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : undefined;
}
