import type { Canvas } from './canvas_tools.ts';
import { OnDemand, readPicture } from './on_demand.ts';

const columns = 8;

interface Format {
  /** The address of the sprite sheet with all frames: eight in a row, row by row. */
  frames: string;
  /** The address of the first frame, which is shown until the sheet is loaded. */
  poster: string;
  count: number;
  /** The size of one frame in pixels of the sheet. */
  width: number;
  height: number;
  /** The empty pixels around each frame. */
  gutter?: number;
  /** Scales the sheet down in memory, for art that is always shown small: 0 to 1. */
  kept?: number;
}

/** Animated art from a sprite sheet. The sheet is loaded when the art starts moving; until then the poster is shown. */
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
        // Without the poster, still art needs the sheet too.
        this.sheet.load();
        throw error;
      }),
    );
  }

  /** Loads what is needed and calls `repaint` when it is there. */
  onChange = (repaint: () => void): (() => void) => {
    const stops = [this.poster.onChange(repaint), this.sheet.subscribe(repaint)];
    return () => {
      for (const stop of stops) stop();
    };
  };

  frameAt(progress: number): number {
    const { count } = this.format;
    return Math.min(Math.max(Math.floor(progress * count), 0), count - 1);
  }

  /** Draws a frame as large as it fits into a box, centred or aligned to the right. */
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
