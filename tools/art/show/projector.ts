/*
 * Loads the rendered pictures of a gift, builds its show from their sizes, and returns frames as
 * data URLs. `frame` and `sheet` draw on the same canvas, so each result must be read or copied
 * before the next one is drawn.
 */
import { type Gift, sizesInShow } from '../studio/gift.ts';
import { drawShow } from './draw_show.ts';
import type { Show } from './show.ts';

/** Plays a gift's animation in the browser from its rendered pictures. */
export class Projector {
  readonly show: Show;
  private readonly pictures: Readonly<Record<string, HTMLImageElement>>;
  private readonly still: HTMLImageElement;
  private readonly context: CanvasRenderingContext2D;

  private constructor(gift: Gift, pictures: Readonly<Record<string, HTMLImageElement>>) {
    this.pictures = pictures;
    // The addresses must include the name `still`, the catalog picture used by `sheet`.
    this.still = pictures.still!;
    this.show = gift.show(sizesInShow(gift, pictures));
    const { width, height } = this.show;
    this.context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', {
      willReadFrequently: true,
    })!;
  }

  /**
   * The constructor needs the sizes of the pictures, so all of them are decoded first, in
   * parallel. If one fails, the whole call is rejected.
   */
  static async open(gift: Gift, addresses: Readonly<Record<string, string>>): Promise<Projector> {
    const loaded = Object.entries(addresses).map(async ([name, address]) => {
      const picture = new Image();
      picture.src = address;
      await picture.decode();
      return [name, picture] as const;
    });
    return new Projector(gift, Object.fromEntries(await Promise.all(loaded)));
  }

  /** Returns one frame as PNG, scaled. */
  frame(index: number, scale = 1): string {
    // An index outside the show gives an empty, transparent picture, because no sprite has a frame
    // there.
    drawShow(this.context, this.show, index, this.pictures);
    if (scale === 1) return this.context.canvas.toDataURL();
    const small = document.createElement('canvas');
    small.width = Math.round(this.show.width * scale);
    small.height = Math.round(this.show.height * scale);
    const context = small.getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(this.context.canvas, 0, 0, small.width, small.height);
    return small.toDataURL();
  }

  /**
   * Returns an overview for visual checks: the catalog picture and several frames, on a dark and a light background.
   */
  sheet(moments: readonly number[], height: number): string {
    const width = Math.round((height * this.show.width) / this.show.height);
    // For cells 187 pixels wide, 1700 / 187 allows 9 columns, so 12 moments take 2 rows. Fewer
    // moments than that make the sheet narrower, but never less than the two panels of 460 pixels.
    const columns = Math.min(moments.length, Math.max(1, Math.floor(1700 / width)));
    const rows = Math.ceil(moments.length / columns);
    const stills = 300;
    const sheet = document.createElement('canvas');
    sheet.width = Math.max(columns * width, 2 * 460);
    sheet.height = stills + rows * height;
    const context = sheet.getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    context.fillStyle = '#1b1228';
    context.fillRect(0, 0, sheet.width, sheet.height);
    context.fillStyle = '#fff';
    context.fillRect(460, 0, 460, stills);
    for (const left of [0, 460]) {
      for (const [x, side] of [
        [0, stills],
        [320, 56],
        [400, 36],
      ] as const) {
        // Fits the longer side into the square and centres the other: at side 300, a still of 187
        // x 320 becomes about 175 x 300 with a gap of 62 on the left and right.
        const scale = side / Math.max(this.still.width, this.still.height);
        const [wide, tall] = [this.still.width * scale, this.still.height * scale];
        context.drawImage(this.still, left + x + (side - wide) / 2, (stills - tall) / 2, wide, tall);
      }
    }
    moments.forEach((moment, i) => {
      const [x, y] = [(i % columns) * width, stills + Math.floor(i / columns) * height];
      drawShow(
        this.context,
        this.show,
        Math.min(this.show.length - 1, Math.round(moment * this.show.rate)),
        this.pictures,
      );
      context.drawImage(this.context.canvas, x, y, width, height);
    });
    return sheet.toDataURL();
  }
}
