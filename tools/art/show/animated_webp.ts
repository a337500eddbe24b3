/** One frame of a film as a separate WebP picture, and the area that it covers. */
export interface WebpFrame {
  x: number;
  y: number;
  width: number;
  height: number;
  file: Buffer;
}

const clearAndReplace = 0b11;

/**
 * Creates an animated WebP with a transparent background that plays once. It contains no other chunks, because players
 * refuse them.
 */
export function animatedWebp(
  width: number,
  height: number,
  milliseconds: number,
  frames: readonly WebpFrame[],
): Buffer {
  const header = Buffer.concat([Buffer.from([0x12, 0, 0, 0]), threeBytes(width - 1), threeBytes(height - 1)]);
  const playOnce = Buffer.from([0, 0, 0, 0, 1, 0]);
  const body = Buffer.concat([
    Buffer.from('WEBP'),
    chunk('VP8X', header),
    chunk('ANIM', playOnce),
    ...frames.map((frame) =>
      chunk(
        'ANMF',
        Buffer.concat([
          ...[frame.x / 2, frame.y / 2, frame.width - 1, frame.height - 1, milliseconds].map(threeBytes),
          Buffer.from([clearAndReplace]),
          ...pictureChunks(frame.file),
        ]),
      ),
    ),
  ]);
  return chunk('RIFF', body);
}

function chunk(code: string, data: Buffer): Buffer {
  const header = Buffer.alloc(8);
  header.write(code, 'latin1');
  header.writeUInt32LE(data.length, 4);
  return Buffer.concat([header, data, Buffer.alloc(data.length % 2)]);
}

function threeBytes(value: number): Buffer {
  const bytes = Buffer.alloc(3);
  bytes.writeUIntLE(value, 0, 3);
  return bytes;
}

/** Returns the colour and alpha chunks of a still WebP. */
function pictureChunks(file: Buffer): Buffer[] {
  const chunks: Buffer[] = [];
  for (let at = 12; at < file.length; ) {
    const size = file.readUInt32LE(at + 4);
    const end = at + 8 + size + (size % 2);
    if (['ALPH', 'VP8 ', 'VP8L'].includes(file.toString('latin1', at, at + 4))) chunks.push(file.subarray(at, end));
    at = end;
  }
  return chunks;
}
