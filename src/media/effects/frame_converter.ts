/**
 * Converts drawn frames to the colour format of cameras. The browser's own conversion uses another one, and viewers who
 * aren't told so by the media server see the picture too bright.
 */
export class FrameConverter {
  private pixels = new Int32Array(0);
  private planes = new Uint8Array(0);

  /** Closes the given canvas frame and returns a converted one. */
  async convert(drawn: VideoFrame): Promise<VideoFrame> {
    const { format, timestamp, codedWidth: rowLength } = drawn;
    // Four pixels share a colour value, so an odd last row or column is cut off.
    const size = { codedWidth: drawn.codedWidth & ~1, codedHeight: drawn.codedHeight & ~1 };
    const bytes = drawn.allocationSize();
    if (this.pixels.byteLength !== bytes) {
      this.pixels = new Int32Array(bytes / 4);
      this.planes = new Uint8Array(size.codedWidth * size.codedHeight * 1.5);
    }
    await drawn.copyTo(this.pixels);
    drawn.close();
    convertPixels(this.pixels, rowLength, format!.startsWith('RGB'), this.planes, size);
    const colorSpace = { primaries: 'bt709', transfer: 'iec61966-2-1', matrix: 'smpte170m', fullRange: false } as const;
    return new VideoFrame(this.planes, { format: 'I420', ...size, timestamp, colorSpace });
  }
}

/**
 * Converts RGB to I420 with the weights of BT.601: a plane with the brightness of each pixel, then two with the colour
 * of each group of four. `redFirst` tells whether red is the lowest byte of a pixel, or blue.
 */
function convertPixels(
  pixels: Int32Array,
  rowLength: number,
  redFirst: boolean,
  planes: Uint8Array,
  { codedWidth: width, codedHeight: height }: { codedWidth: number; codedHeight: number },
): void {
  const firstInY = redFirst ? 66 : 25;
  const lastInY = redFirst ? 25 : 66;
  const firstInU = redFirst ? -38 : 112;
  const lastInU = redFirst ? 112 : -38;
  const firstInV = redFirst ? 112 : -18;
  const lastInV = redFirst ? -18 : 112;
  let u = width * height;
  let v = u + u / 4;
  for (let row = 0; row < height; row += 2) {
    let from = row * rowLength;
    let to = row * width;
    for (let column = 0; column < width; column += 2, from += 2, to += 2) {
      const a = pixels[from]!;
      const b = pixels[from + 1]!;
      const c = pixels[from + rowLength]!;
      const d = pixels[from + rowLength + 1]!;
      planes[to] = brightness(a, firstInY, lastInY);
      planes[to + 1] = brightness(b, firstInY, lastInY);
      planes[to + width] = brightness(c, firstInY, lastInY);
      planes[to + width + 1] = brightness(d, firstInY, lastInY);
      // Red and blue are added in one number. The sums are too small to overlap.
      const outer = (a & 0xff00ff) + (b & 0xff00ff) + (c & 0xff00ff) + (d & 0xff00ff);
      const first = outer & 0xffff;
      const last = outer >> 16;
      const green = ((a >> 8) & 255) + ((b >> 8) & 255) + ((c >> 8) & 255) + ((d >> 8) & 255);
      planes[u++] = (firstInU * first - 74 * green + lastInU * last + 131584) >> 10;
      planes[v++] = (firstInV * first - 94 * green + lastInV * last + 131584) >> 10;
    }
  }
}

function brightness(pixel: number, first: number, last: number): number {
  return (first * (pixel & 255) + 129 * ((pixel >> 8) & 255) + last * ((pixel >> 16) & 255) + 4224) >> 8;
}
