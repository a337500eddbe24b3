const frames = 45;
const columns = 8;
const rowHeight = 320;
/** In chats the art is small: a sheet as large as it is packed would hold 14 MB for each of them. */
const keptRowHeight = 200;

/**
 * The moving art of a bubble: all its moments in one picture, loaded once in the life of the page, when it is first shown.
 * Until then, or if it never comes, its first moment stands in.
 */
export class BubbleSheet {
  private sheet: ImageBitmap | undefined;
  private poster: ImageBitmap | undefined;
  private loading: Promise<void> | undefined;
  private readonly listeners = new Set<() => void>();
  private readonly frameWidth: number;

  constructor(
    private readonly id: string,
    packedFrameWidth: number,
  ) {
    this.frameWidth = Math.round((packedFrameWidth * keptRowHeight) / rowHeight);
  }

  onChange(repaint: () => void): () => void {
    this.listeners.add(repaint);
    this.loading ??= this.load();
    return () => void this.listeners.delete(repaint);
  }

  /** Draws the moment into a box: as large as it fits, in its middle. */
  draw(
    context: CanvasRenderingContext2D,
    progress: number,
    box: { x: number; y: number; width: number; height: number },
  ): void {
    const { sheet, poster, frameWidth } = this;
    const source = sheet ?? poster;
    if (!source) return;
    const frame = sheet ? Math.min(Math.floor(progress * frames), frames - 1) : 0;
    const scale = Math.min(box.width / frameWidth, box.height / keptRowHeight);
    const [width, height] = [frameWidth * scale, keptRowHeight * scale];
    context.imageSmoothingQuality = 'medium';
    context.drawImage(
      source,
      (frame % columns) * frameWidth,
      Math.floor(frame / columns) * keptRowHeight,
      frameWidth,
      keptRowHeight,
      box.x + (box.width - width) / 2,
      box.y + (box.height - height) / 2,
      width,
      height,
    );
  }

  private async load(): Promise<void> {
    const rows = Math.ceil(frames / columns);
    const sheet = this.read('frames', this.frameWidth * columns, keptRowHeight * rows).then((bitmap) => {
      this.sheet = bitmap;
      this.poster?.close();
      this.poster = undefined;
    });
    const poster = this.read('poster', this.frameWidth, keptRowHeight).then((bitmap) => {
      if (this.sheet) bitmap.close();
      else this.poster = bitmap;
    });
    for (const picture of [poster, sheet]) {
      // A bubble without its art is still a bubble.
      void picture.then(() => this.changed()).catch(() => {});
    }
  }

  private async read(part: string, resizeWidth: number, resizeHeight: number): Promise<ImageBitmap> {
    const answer = await fetch(`/assets/orvik/bubbles/${this.id}-${part}.png`);
    return createImageBitmap(await answer.blob(), { resizeWidth, resizeHeight, resizeQuality: 'high' });
  }

  private changed(): void {
    for (const repaint of this.listeners) repaint();
  }
}
