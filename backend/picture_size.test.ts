import sharp from 'sharp';
import { expect, test } from 'vitest';
import { isShowable } from './picture_size.ts';

const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#c36' } }).withMetadata();

test.each([
  { type: 'image/png', make: (width: number) => picture(width, 40).png().toBuffer() },
  { type: 'image/jpeg', make: (width: number) => picture(width, 40).jpeg({ progressive: true }).toBuffer() },
  { type: 'image/webp', make: (width: number) => picture(width, 40).webp().toBuffer() },
  { type: 'image/webp', make: (width: number) => picture(width, 40).webp({ lossless: true }).toBuffer() },
])('$type is taken up to a size that pages can show', async ({ type, make }) => {
  const [fair, huge] = await Promise.all([make(4096), make(4097)]);
  expect([isShowable(type, fair), isShowable(type, huge)]).toEqual([true, false]);
  expect(isShowable('image/svg+xml', fair)).toBe(false);
  expect(isShowable(type, fair.subarray(0, 12))).toBe(false);
  expect(isShowable(type, Buffer.from('<html>'.repeat(20)))).toBe(false);
});
