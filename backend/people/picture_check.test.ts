import sharp from 'sharp';
import { expect, test } from 'vitest';
import { isValidPicture } from './picture_check.ts';

const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#c36' } }).withMetadata();

test.each([
  { type: 'image/png', make: (width: number) => picture(width, 40).png().toBuffer() },
  { type: 'image/jpeg', make: (width: number) => picture(width, 40).jpeg({ progressive: true }).toBuffer() },
  { type: 'image/webp', make: (width: number) => picture(width, 40).webp().toBuffer() },
  { type: 'image/webp', make: (width: number) => picture(width, 40).webp({ lossless: true }).toBuffer() },
])('$type is accepted up to a maximum size', async ({ type, make }) => {
  const [fair, huge] = await Promise.all([make(4096), make(4097)]);
  expect([await isValidPicture(type, fair), await isValidPicture(type, huge)]).toEqual([true, false]);
  expect(await isValidPicture('image/svg+xml', fair)).toBe(false);
  const rubbish = Buffer.from('rubbish'.repeat(2_000));
  for (const broken of [
    fair.subarray(0, 12),
    fair.subarray(0, fair.length - 30),
    Buffer.concat([fair.subarray(0, fair.length / 2), rubbish]),
    Buffer.from('<html>'.repeat(20)),
  ]) {
    expect(await isValidPicture(type, broken)).toBe(false);
  }
});
