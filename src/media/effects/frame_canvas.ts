/**
 * The canvas on which effects are drawn over the camera's frame. The frame's pixels are copied, because the browser
 * keeps frames that are drawn with `drawImage` for a while, which adds up to half a gigabyte.
 */
export class FrameCanvas {
  readonly canvas = new OffscreenCanvas(1, 1);
  /** Kept out of the GPU, because every frame is read back for the encoder. */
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

/** Older browsers can't convert the format while copying, and none can rotate or scale. */
function canBeCopied(picture: VideoFrame): boolean {
  const { displayWidth: width, displayHeight: height, visibleRect } = picture;
  const { rotation = 0, flip = false } = picture as { rotation?: number; flip?: boolean };
  const isPlain = rotation === 0 && !flip && visibleRect?.width === width && visibleRect.height === height;
  return isPlain && picture.allocationSize({ format: 'RGBA' }) === width * height * 4;
}
