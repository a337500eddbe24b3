import type { Canvas } from './canvas_tools.ts';
import { OnDemand, readPicture } from './on_demand.ts';

/** In pixels of the packed picture. */
export type Region = readonly [left: number, top: number, right: number, bottom: number];

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * A packed picture from which drawn art takes its pieces: all painters of a level share it. Each piece is cut out once, in
 * sizes that halve from one to the next: reduced at once by more than that it would flicker, and its neighbours would
 * show at its edges.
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

  /** Loads it, and calls back when the pieces are there. */
  onChange = (repaint: () => void): (() => void) => this.pieces.onChange(repaint);

  /** Draws a piece stretched over a box, turned around its middle; nothing while the picture isn't there. */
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
