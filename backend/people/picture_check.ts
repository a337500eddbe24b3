/** The app sends photos of 1024 pixels and covers of up to 1280. */
const maxSide = 4096;

const readers: Record<string, (file: Buffer) => number[] | undefined> = {
  'image/png': pngSides,
  'image/jpeg': jpegSides,
  'image/webp': webpSides,
};

/**
 * Whether a file is a valid picture of the given type. A few kilobytes can decompress to gigabytes, so the dimensions
 * are checked before the picture is decoded.
 */
export async function isValidPicture(type: string, file: Buffer): Promise<boolean> {
  const sides = file.length < 30 ? undefined : readers[type]?.(file);
  if (!sides?.every((side) => side >= 1 && side <= maxSide)) return false;
  // Loaded on demand, because it takes a while.
  const { default: sharp } = await import('sharp');
  const whole = sharp(file).resize(1, 1, { fastShrinkOnLoad: false, kernel: 'nearest' });
  return whole.toBuffer().then(
    () => true,
    () => false,
  );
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
