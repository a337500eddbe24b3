type Bytes = Uint8Array<ArrayBuffer>;

const signatureLength = 8;
/** Every picture replaces the previous one completely. */
const replacesTheLast = [0, 0];

/**
 * Joins pictures of the same size, each encoded as PNG by a canvas, to an animated PNG that loops forever. PNG, because
 * canvases encode it many times faster than any other format.
 */
export async function movingPng(pictures: readonly Blob[], framesPerSecond: number): Promise<Blob> {
  const files = await Promise.all(pictures.map(async (picture) => new Uint8Array(await picture.arrayBuffer())));
  const [first] = files;
  const header = chunksOf(first!).find(({ name }) => name === 'IHDR')!.content;
  const parts = [first!.subarray(0, signatureLength), chunk('IHDR', header), chunk('acTL', big(files.length, 0))];
  let turn = 0;
  for (const file of files) {
    const pause = Uint8Array.of(...big16(1), ...big16(framesPerSecond), ...replacesTheLast);
    parts.push(chunk('fcTL', big(turn++), header.subarray(0, 8), big(0, 0), pause));
    for (const { name, content } of chunksOf(file)) {
      if (name !== 'IDAT') continue;
      // The first picture is stored as normal PNG data, so that programs without support for animations show it.
      parts.push(file === first ? chunk('IDAT', content) : chunk('fdAT', big(turn++), content));
    }
  }
  return new Blob([...parts, chunk('IEND')], { type: 'image/png' });
}

function chunksOf(file: Bytes): Array<{ name: string; content: Bytes }> {
  const view = new DataView(file.buffer);
  const chunks = [];
  for (let at = signatureLength; at < file.length; ) {
    const length = view.getUint32(at);
    const name = String.fromCharCode(...file.subarray(at + 4, at + 8));
    chunks.push({ name, content: file.subarray(at + 8, at + 8 + length) });
    at += 12 + length;
  }
  return chunks;
}

function chunk(name: string, ...contents: readonly Bytes[]): Bytes {
  const length = contents.reduce((sum, content) => sum + content.length, 0);
  const bytes = new Uint8Array(12 + length);
  bytes.set(big(length));
  let end = 4;
  for (const part of [new TextEncoder().encode(name), ...contents]) {
    bytes.set(part, end);
    end += part.length;
  }
  bytes.set(big(checksum(bytes.subarray(4, end))), end);
  return bytes;
}

const checksums = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte;
  for (let bit = 0; bit < 8; bit++) sum = sum & 1 ? 0xedb88320 ^ (sum >>> 1) : sum >>> 1;
  return sum;
});

function checksum(bytes: Bytes): number {
  let sum = 0xffffffff;
  for (const byte of bytes) sum = checksums[(sum ^ byte) & 0xff]! ^ (sum >>> 8);
  return ~sum >>> 0;
}

function big(...values: readonly number[]): Bytes {
  const bytes = new Uint8Array(4 * values.length);
  const view = new DataView(bytes.buffer);
  for (const [index, value] of values.entries()) view.setUint32(4 * index, value);
  return bytes;
}

function big16(value: number): number[] {
  return [value >> 8, value & 0xff];
}
