/** Builds animated WebP files from parts, so that tests can break each part. */
export interface WebpFrame {
  x?: number;
  y?: number;
  width: number;
  height: number;
  duration?: number;
  flags?: number;
  /** The chunks with the frame's picture. */
  picture: Uint8Array;
}

export interface WebpFile {
  width: number;
  height: number;
  flags?: number;
  background?: number;
  loops?: number;
  frames: readonly WebpFrame[];
  /** Chunks after the last frame. */
  rest?: Uint8Array;
}

export function webpFile({ width, height, flags = 0x12, background = 0, loops = 1, frames, rest }: WebpFile) {
  const content = join([
    text('WEBP'),
    chunk('VP8X', join([little(flags, 4), little(width - 1, 3), little(height - 1, 3)])),
    chunk('ANIM', join([little(background, 4), little(loops, 2)])),
    ...frames.map(webpFrame),
    rest ?? new Uint8Array(),
  ]);
  return join([text('RIFF'), little(content.length, 4), content]);
}

export function chunk(code: string, content: Uint8Array): Uint8Array<ArrayBuffer> {
  return join([text(code), little(content.length, 4), content, new Uint8Array(content.length % 2)]);
}

/** The header of a lossless picture. Nothing else is read before the picture is decoded. */
export function losslessPicture(width: number, height: number, hasAlpha = true): Uint8Array<ArrayBuffer> {
  const bits = (width - 1) | ((height - 1) << 14) | (hasAlpha ? 1 << 28 : 0);
  return chunk('VP8L', join([little(0x2f, 1), little(bits, 4)]));
}

export function lossyPicture(width: number, height: number): Uint8Array<ArrayBuffer> {
  return chunk('VP8 ', join([little(0, 3), little(0x2a019d, 3), little(width, 2), little(height, 2)]));
}

/** A picture of one colour, encoded by the browser. Removes the colour profile that the browser adds. */
export async function colouredPicture(width: number, height: number, colour: string): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = colour;
  context.fillRect(0, 0, width, height);
  const file = await canvas.convertToBlob({ type: 'image/webp', quality: 1 });
  const bytes = new Uint8Array(await file.arrayBuffer());
  return bytes.slice(new TextDecoder('latin1').decode(bytes).indexOf('VP8L'));
}

function webpFrame({ x = 0, y = 0, width, height, duration = 100, flags = 0, picture }: WebpFrame) {
  const head = [x / 2, y / 2, width - 1, height - 1, duration].map((value) => little(value, 3));
  return chunk('ANMF', join([...head, little(flags, 1), picture]));
}

export function join(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let end = 0;
  for (const part of parts) {
    joined.set(part, end);
    end += part.length;
  }
  return joined;
}

function text(code: string): Uint8Array {
  return new TextEncoder().encode(code);
}

function little(value: number, size: number): Uint8Array {
  return Uint8Array.from({ length: size }, (_, index) => Math.floor(value / 256 ** index) & 0xff);
}
