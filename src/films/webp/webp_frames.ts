/**
 * The position of the first frame. The headers before it always have the same length in files that `inspectWebp`
 * accepts.
 */
const firstFrame = 44;
const frameHead = 16;
/** The flags of a frame: it is removed before the next one, or it isn't blended with the picture below. */
const disposes = 1;
const replaces = 2;

interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
  flags: number;
  /** The parts of the frame as a still WebP file. */
  file: Uint8Array<ArrayBuffer>[];
}

/**
 * Decodes an animated WebP frame by frame, for browsers without `ImageDecoder` (Safari before 27.3). `inspectWebp` must
 * have accepted the file.
 */
export class WebpFrameDecoder {
  private readonly frames: Frame[] = [];
  private readonly context: OffscreenCanvasRenderingContext2D;
  /** The index of the frame on the canvas; -1 before the first. */
  private drawn = -1;

  constructor(bytes: Uint8Array<ArrayBuffer>, width: number, height: number) {
    this.context = new OffscreenCanvas(width, height).getContext('2d')!;
    const view = new DataView(bytes.buffer, bytes.byteOffset);
    for (let at = firstFrame; at < bytes.length; ) {
      const size = view.getUint32(at + 4, true);
      this.frames.push(readFrame(bytes.subarray(at + 8, at + 8 + size)));
      at += 8 + size + (size % 2);
    }
  }

  /** Returns a frame. Most frames only contain what has changed, so skipped frames are decoded too. */
  async decode(index: number): Promise<ImageBitmap> {
    if (index < this.drawn) this.drawn = -1;
    while (this.drawn < index) await this.drawNext();
    return createImageBitmap(this.context.canvas);
  }

  private async drawNext(): Promise<void> {
    const { context, drawn } = this;
    const { x, y, width, height, flags, file } = this.frames[drawn + 1]!;
    const picture = await createImageBitmap(new Blob(file, { type: 'image/webp' }));
    const last = this.frames[drawn];
    if (!last) context.clearRect(0, 0, context.canvas.width, context.canvas.height);
    else if (last.flags & disposes) context.clearRect(last.x, last.y, last.width, last.height);
    if (flags & replaces) context.clearRect(x, y, width, height);
    context.drawImage(picture, x, y);
    picture.close();
    this.drawn = drawn + 1;
  }
}

function readFrame(frame: Uint8Array<ArrayBuffer>): Frame {
  const u24 = (at: number) => frame[at]! | (frame[at + 1]! << 8) | (frame[at + 2]! << 16);
  const picture = frame.subarray(frameHead);
  const hasAlphaBeside = String.fromCharCode(...picture.subarray(0, 4)) === 'ALPH';
  // A still picture with a separate alpha channel needs a header with its size.
  const header = hasAlphaBeside ? [...code('VP8X'), 10, 0, 0, 0, 0x10, 0, 0, 0, ...frame.subarray(6, 12)] : [];
  const size = new Uint8Array(Uint32Array.of(4 + header.length + picture.length).buffer);
  return {
    x: 2 * u24(0),
    y: 2 * u24(3),
    width: u24(6) + 1,
    height: u24(9) + 1,
    flags: frame[15]!,
    file: [Uint8Array.from(code('RIFF')), size, Uint8Array.from([...code('WEBP'), ...header]), picture],
  };
}

const code = (text: string) => [...text].map((letter) => letter.charCodeAt(0));
