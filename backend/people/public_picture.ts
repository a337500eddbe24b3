import { ConcurrencyLimiter } from '../limits/concurrency_limiter.ts';
import { tooFast } from '../limits/rate_limiter.ts';

const maxSide = 4096;
/** The app sends photos of 1024 pixels and covers of up to 1280. */
const shownSide = 1280;
/**
 * The parts of a JPEG or WebP that are decoded one after another, and how many of them a picture can have. Decoding a
 * few kilobytes with thousands of them would take minutes.
 */
const parts: Record<string, { mark: string; max: number }> = {
  // With the first byte of its length, which is always 0. The video that phones append to a photo contains the other two.
  'image/jpeg': { mark: '\xff\xda\0', max: 50 },
  'image/webp': { mark: 'ANMF', max: 1000 },
};
/** Those of screens and cameras are shorter. */
const maxProfileLength = 8_000;
/**
 * Pictures are decoded one at a time, because a large one takes more than 100 MB, and one of the four threads that also
 * read files and check passwords.
 */
let decoding: Promise<unknown> = Promise.resolve();
/** How many pictures of one user can wait or be decoded. With more, other users' requests would time out. */
const perSender = new ConcurrencyLimiter(2, tooFast);

const readers: Record<string, (file: Buffer) => number[] | undefined> = {
  'image/png': pngSides,
  'image/jpeg': jpegSides,
  'image/webp': webpSides,
};

/**
 * Returns a user's picture as others may see it, or undefined if it isn't a valid one of the given type. It is encoded
 * again without the place where it was taken, and as a single frame, because an animation of a few kilobytes can keep
 * every viewer's device busy. Rejects if the sender has too many pictures in the queue.
 */
export async function publicPicture(
  sender: string,
  type: string,
  file: Buffer,
  side = shownSide,
): Promise<Buffer | undefined> {
  // A few kilobytes can decompress to gigabytes, so the dimensions are checked before the picture is decoded.
  const sides = file.length < 30 ? undefined : readers[type]?.(file);
  if (!sides?.every((side) => side >= 1 && side <= maxSide) || hasTooManyParts(type, file)) return undefined;
  // Loaded on demand, because it takes a while.
  const { default: sharp } = await import('sharp');
  const encode = () =>
    // The decoder limits the pixels as well, because it can find other dimensions in a forged file.
    sharp(type === 'image/png' ? withoutTexts(file) : file, { limitInputPixels: maxSide ** 2 })
      .autoOrient()
      .resize(side, side, { fit: 'inside', withoutEnlargement: true, fastShrinkOnLoad: false })
      .jpeg({ quality: 90, force: false })
      .webp({ quality: 90, force: false })
      .toBuffer();
  return perSender.run(sender, () => {
    const shown = decoding.then(encode).catch(() => undefined);
    decoding = shown;
    return shown;
  });
}

function hasTooManyParts(type: string, file: Buffer): boolean {
  const { mark, max } = parts[type] ?? { mark: '', max: 0 };
  let count = 0;
  for (let at = 0; mark && count <= max; count++) {
    at = file.indexOf(mark, at, 'latin1') + 1;
    if (at === 0) return false;
  }
  return count > max;
}

/**
 * Returns a PNG with only those optional parts that change how it looks: transparency, orientation and colour profile. The
 * texts in others, and long profiles, can decompress to gigabytes.
 */
function withoutTexts(file: Buffer): Buffer {
  const chunks = [file.subarray(0, 8)];
  for (let at = 8; at + 12 <= file.length; ) {
    const end = at + 12 + file.readUInt32BE(at);
    const name = file.toString('latin1', at + 4, at + 8);
    const isShortProfile = name === 'iCCP' && end - at < maxProfileLength;
    if (/^[A-Z]|^(tRNS|eXIf)$/.test(name) || isShortProfile) chunks.push(file.subarray(at, end));
    at = end;
  }
  return Buffer.concat(chunks);
}

function pngSides(file: Buffer): number[] | undefined {
  if (file.toString('latin1', 0, 8) !== '\x89PNG\r\n\x1a\n' || file.toString('latin1', 12, 16) !== 'IHDR')
    return undefined;
  return [file.readUInt32BE(16), file.readUInt32BE(20)];
}

function jpegSides(file: Buffer): number[] | undefined {
  if (file.readUInt16BE(0) !== 0xffd8) return undefined;
  for (let at = 2; at + 9 <= file.length && file[at] === 0xff; at += 2 + file.readUInt16BE(at + 2)) {
    const marker = file[at + 1]!;
    // The other markers of this range define tables.
    const opensFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);
    if (opensFrame) return [file.readUInt16BE(at + 5), file.readUInt16BE(at + 7)];
  }
  return undefined;
}

function webpSides(file: Buffer): number[] | undefined {
  if (file.toString('latin1', 0, 4) !== 'RIFF' || file.toString('latin1', 8, 12) !== 'WEBP') return undefined;
  switch (file.toString('latin1', 12, 16)) {
    case 'VP8X':
      return [1 + file.readUIntLE(24, 3), 1 + file.readUIntLE(27, 3)];
    case 'VP8L': {
      const packed = file.readUInt32LE(21);
      return [1 + (packed & 0x3fff), 1 + ((packed >>> 14) & 0x3fff)];
    }
    case 'VP8 ':
      return [file.readUInt16LE(26) & 0x3fff, file.readUInt16LE(28) & 0x3fff];
    default:
      return undefined;
  }
}
