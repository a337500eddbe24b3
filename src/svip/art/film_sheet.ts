import type { Canvas } from './canvas_tools.ts';
import { OnDemand, readPicture } from './on_demand.ts';

const columns = 8;

interface Format {
  /** The address of the picture with all moments: eight in a row, from left to right and then down. */
  frames: string;
  /** The address of the first moment alone, which stands in until the others are there. */
  poster: string;
  count: number;
  /** Of one moment, in packed pixels. */
  width: number;
  height: number;
  /** Empty pixels around each moment. */
  gutter?: number;
  /** Where the art is always small, a part of the packed size is kept in memory: 0 to 1. */
  kept?: number;
}

/** Moving art: all its moments in one large packed picture, read when it first moves. At rest the poster will do. */
export class FilmSheet {
  private readonly sheet: OnDemand<ImageBitmap>;
  private readonly poster: OnDemand<ImageBitmap>;

  constructor(private readonly format: Format) {
    const { frames, poster, count, width, height, gutter = 0, kept = 1 } = format;
    const sized = (wide: number, tall: number): ImageBitmapOptions | undefined =>
      kept === 1 ? undefined : { resizeWidth: Math.round(wide), resizeHeight: Math.round(tall), resizeQuality: 'high' };
    const rows = Math.ceil(count / columns);
    this.sheet = new OnDemand(() =>
      readPicture(frames, sized(kept * columns * (width + 2 * gutter), kept * rows * (height + 2 * gutter))),
    );
    this.poster = new OnDemand(() =>
      readPicture(poster, sized(kept * width, kept * height)).catch((error) => {
        // Then art at rest needs them too.
        this.sheet.load();
        throw error;
      }),
    );
  }

  /** Loads what is needed, and calls back when there is more to see. */
  onChange = (repaint: () => void): (() => void) => {
    const stops = [this.poster.onChange(repaint), this.sheet.addListener(repaint)];
    return () => {
      for (const stop of stops) stop();
    };
  };

  frameAt(progress: number): number {
    const { count } = this.format;
    return Math.min(Math.max(Math.floor(progress * count), 0), count - 1);
  }

  /** Draws a moment as large as it fits into a box: in its middle, or at its right edge. */
  draw(
    context: Canvas,
    progress: number,
    box: { x: number; y: number; width: number; height: number },
    align: 'middle' | 'right' = 'middle',
  ): void {
    const { width, height, gutter = 0 } = this.format;
    const scale = Math.min(box.width / width, box.height / height);
    if (scale <= 0) return;
    const [wide, tall] = [width * scale, height * scale];
    const x = box.x + (box.width - wide) * (align === 'right' ? 1 : 0.5);
    const y = box.y + (box.height - tall) / 2;
    context.imageSmoothingQuality = 'medium';
    const { value: sheet } = this.sheet;
    const frame = this.frameAt(progress);
    if (frame > 0) this.sheet.load();
    if (sheet) {
      const kept = sheet.width / (columns * (width + 2 * gutter));
      const left = (frame % columns) * (width + 2 * gutter) + gutter;
      const top = Math.floor(frame / columns) * (height + 2 * gutter) + gutter;
      context.drawImage(sheet, left * kept, top * kept, width * kept, height * kept, x, y, wide, tall);
    } else if (this.poster.value) {
      context.drawImage(this.poster.value, x, y, wide, tall);
    }
  }
}
