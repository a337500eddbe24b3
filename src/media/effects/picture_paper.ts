/**
 * A canvas on which the pictures of a camera are laid, to be drawn on. They are copied there: the browser keeps each
 * picture that is drawn for a while, which comes to half a gigabyte.
 */
export class PicturePaper {
  readonly canvas = new OffscreenCanvas(1, 1);
  /** The encoder reads every picture: it had better not be in the graphics chip. */
  readonly context = this.canvas.getContext('2d', { alpha: false, willReadFrequently: true })!;
  private copy = new ImageData(1, 1);

  async lay(picture: VideoFrame): Promise<void> {
    const { canvas, context } = this;
    const { displayWidth: width, displayHeight: height } = picture;
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    if (!canBeCopied(picture)) {
      context.drawImage(picture, 0, 0, width, height);
      return;
    }
    if (this.copy.width !== width || this.copy.height !== height) this.copy = new ImageData(width, height);
    await picture.copyTo(this.copy.data, { format: 'RGBA' });
    context.putImageData(this.copy, 0, 0);
  }
}

/** Older browsers don't change the format, and none turns or stretches a picture while it copies. */
function canBeCopied(picture: VideoFrame): boolean {
  const { displayWidth: width, displayHeight: height, visibleRect } = picture;
  const { rotation = 0, flip = false } = picture as { rotation?: number; flip?: boolean };
  const isPlain = rotation === 0 && !flip && visibleRect?.width === width && visibleRect.height === height;
  return isPlain && picture.allocationSize({ format: 'RGBA' }) === width * height * 4;
}
