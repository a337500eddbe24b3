import { refuse } from '../gifts/gift_refusal.ts';
import { maxSvgaSize } from '../gifts/max_file_sizes.ts';

const minFileSize = 6;
const maxInflatedSize = 48 * 1024 * 1024;

/** Deflate can shrink zeros a thousandfold. Small pieces limit how much one of them can expand to. */
const pieceSize = 16 * 1024;

/** Decompresses a zlib stream. Throws as soon as the result becomes too large. */
export async function inflate(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  const head = (bytes[0]! << 8) | bytes[1]!;
  const isDeflate = (head & 0x0f00) === 0x0800;
  const needsDictionary = (head & 0x20) !== 0;
  if (bytes.length < minFileSize || bytes.length > maxSvgaSize) refuse('notSvga');
  if (!isDeflate || needsDictionary || head % 31 !== 0) refuse('notSvga');

  const body = bytes.subarray(2, -4);
  const checksum = new DataView(bytes.buffer, bytes.byteOffset).getUint32(bytes.length - 4);
  const content = await inflateBody(body);
  if (adler32(content) !== checksum) refuse('incomplete');
  return content;
}

async function inflateBody(body: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  let sent = 0;
  const packed = new ReadableStream<Uint8Array<ArrayBuffer>>(
    {
      pull(controller) {
        if (sent >= body.length) return controller.close();
        controller.enqueue(body.subarray(sent, sent + pieceSize));
        sent += pieceSize;
      },
    },
    { highWaterMark: 0 },
  );
  const reader = packed.pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  const read = () => reader.read().catch(() => refuse('incomplete'));
  let content = new Uint8Array(32 * 1024);
  let length = 0;
  for (let piece = await read(); !piece.done; piece = await read()) {
    const end = length + piece.value.length;
    if (end > maxInflatedSize) refuse('inflatedSize');
    if (end > content.length) {
      const larger = new Uint8Array(Math.min(maxInflatedSize, Math.max(end, content.length * 2)));
      larger.set(content.subarray(0, length));
      content = larger;
    }
    content.set(piece.value, length);
    length = end;
  }
  return content.subarray(0, length);
}

function adler32(bytes: Uint8Array): number {
  let low = 1;
  let high = 0;
  // The sums can't overflow within this number of steps.
  const steps = 5_552;
  for (let start = 0; start < bytes.length; start += steps) {
    const end = Math.min(bytes.length, start + steps);
    for (let index = start; index < end; index++) {
      low += bytes[index]!;
      high += low;
    }
    low %= 65_521;
    high %= 65_521;
  }
  return high * 65_536 + low;
}
