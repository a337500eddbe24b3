import sharp from 'sharp';
import { expect, test } from 'vitest';
import { publicPicture } from './public_picture.ts';

const picture = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#c36' } }).withMetadata();

test.each([
  { type: 'image/png', make: (width: number) => picture(width, 40).png().toBuffer() },
  { type: 'image/jpeg', make: (width: number) => picture(width, 40).jpeg({ progressive: true }).toBuffer() },
  { type: 'image/webp', make: (width: number) => picture(width, 40).webp().toBuffer() },
  { type: 'image/webp', make: (width: number) => picture(width, 40).webp({ lossless: true }).toBuffer() },
])('$type is accepted up to a maximum size', async ({ type, make }) => {
  const [fair, huge] = await Promise.all([make(4096), make(4097)]);
  expect(await publicPicture('ana', type, fair)).toBeDefined();
  expect(await publicPicture('ana', type, huge)).toBeUndefined();
  expect(await publicPicture('ana', 'image/svg+xml', fair)).toBeUndefined();
  const rubbish = Buffer.from('rubbish'.repeat(2_000));
  for (const broken of [
    fair.subarray(0, 12),
    fair.subarray(0, fair.length - 30),
    Buffer.concat([fair.subarray(0, fair.length / 2), rubbish]),
    Buffer.from('<html>'.repeat(20)),
  ]) {
    expect(await publicPicture('ana', type, broken)).toBeUndefined();
  }
});

test('small files that would take minutes or gigabytes to decode are refused', async () => {
  const small = await picture(8, 8).jpeg({ progressive: true }).toBuffer();
  const codes = Buffer.from(`ffc4001413${'01'.padEnd(34, '0')}`, 'hex');
  const emptyScan = Buffer.from('ffda0008010103013f007f', 'hex');
  const withScans = (count: number) =>
    Buffer.concat([small.subarray(0, -2), codes, ...Array(count).fill(emptyScan), small.subarray(-2)]);
  expect(await publicPicture('ana', 'image/jpeg', withScans(20))).toBeDefined();
  expect(await publicPicture('ana', 'image/jpeg', withScans(200))).toBeUndefined();
  const withVideo = Buffer.concat([small, Buffer.from('ffda71'.repeat(200), 'hex')]);
  expect(await publicPicture('ana', 'image/jpeg', withVideo)).toBeDefined();

  // Its first segment contains other dimensions for readers that don't skip the fill byte before it.
  const disguise = Buffer.alloc(0xfff5);
  disguise.write('ffd8ffffe1fff0', 'hex');
  disguise.write('ffc000110800280028', 0xe203, 'hex');
  const huge = await picture(16_000, 2_000).jpeg().toBuffer();
  expect(await publicPicture('ana', 'image/jpeg', Buffer.concat([disguise, huge.subarray(2)]))).toBeUndefined();
});

test('others see a single frame without the place where it was taken', async () => {
  const frames = ['#c36', '#36c'].map((background) => ({
    create: { width: 60, height: 40, channels: 3 as const, background },
  }));
  const pages = await Promise.all(frames.map((frame) => sharp(frame).png().toBuffer()));
  const moving = await sharp(pages, { join: { animated: true } })
    .withExif({ IFD3: { GPSLatitude: '23/1 33/1 0/1' } })
    .webp()
    .toBuffer();
  expect(await sharp(moving).metadata()).toMatchObject({ pages: 2, exif: expect.any(Buffer) });
  const shown = await sharp(await publicPicture('ana', 'image/webp', moving)).metadata();
  expect(shown).toMatchObject({ format: 'webp', width: 60, height: 40 });
  expect([shown.pages, shown.exif]).toEqual([undefined, undefined]);
});

test('a user with many pictures does not hold up others', async () => {
  const photo = await picture(4096, 4096).png().toBuffer();
  const finished: string[] = [];
  const send = (sender: string) => publicPicture(sender, 'image/png', photo).then(() => finished.push(sender));
  const sent = await Promise.allSettled([...Array(5).fill('rafael'), 'ana'].map(send));
  expect(sent.filter(({ status }) => status === 'rejected')).toHaveLength(3);
  expect(finished).toEqual(['rafael', 'rafael', 'ana']);
});
