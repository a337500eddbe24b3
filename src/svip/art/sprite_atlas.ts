import type { Canvas } from './canvas_tools.ts';
import { OnDemand, readPicture } from './on_demand.ts';

/** In pixels of the atlas. */
export type Region = readonly [left: number, top: number, right: number, bottom: number];

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * A picture with sprites for painted art, shared by all painters of a level. Each sprite is cut out once and stored in
 * sizes that halve step by step, because scaling by more than half flickers and shows neighbouring sprites at the
 * edges.
 */
export class SpriteAtlas<Piece extends string> {
  private readonly pieces: OnDemand<Record<string, ImageBitmap[]>>;

  constructor(address: string, regions: Readonly<Record<Piece, Region>>) {
    this.pieces = new OnDemand(async () => {
      const sheet = await readPicture(address);
      const cut = async ([name, [left, top, right, bottom]]: [string, Region]) =>
        [name, await halves(await createImageBitmap(sheet, left, top, right - left, bottom - top))] as const;
      const pieces = await Promise.all(Object.entries<Region>(regions).map(cut));
      sheet.close();
      return Object.fromEntries(pieces);
    });
  }

  get isThere(): boolean {
    return this.pieces.value !== undefined;
  }

  /** Loads the atlas and calls `repaint` when the sprites are there. */
  onChange = (repaint: () => void): (() => void) => this.pieces.onChange(repaint);

  /** Draws a sprite scaled to a box and rotated around its centre. Draws nothing until the atlas is loaded. */
  drawPiece(context: Canvas, piece: Piece, { x, y, width, height }: Box, angle = 0): void {
    const sizes = this.pieces.value?.[piece];
    if (!sizes || width <= 0 || height <= 0) return;
    const { a, b } = context.getTransform();
    const wanted = width * Math.hypot(a, b);
    const picture = sizes.findLast((size) => size.width >= wanted) ?? sizes[0]!;
    context.save();
    context.imageSmoothingQuality = 'medium';
    context.translate(x + width / 2, y + height / 2);
    if (angle) context.rotate(angle);
    context.drawImage(picture, -width / 2, -height / 2, width, height);
    context.restore();
  }
}

async function halves(whole: ImageBitmap): Promise<ImageBitmap[]> {
  const sizes = [whole];
  for (let last = whole; Math.min(last.width, last.height) > 16; sizes.push(last)) {
    last = await createImageBitmap(last, {
      resizeWidth: Math.ceil(last.width / 2),
      resizeHeight: Math.ceil(last.height / 2),
      resizeQuality: 'high',
    });
  }
  return sizes;
}
