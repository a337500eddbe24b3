/*
 * Builds small animated WebP files in memory and checks which of them inspectWebp accepts. The
 * helpers start from a valid file of 20 × 10 pixels with two equal lossless frames and replace
 * single properties, so a refused case fails for the reason in its title. Limits are tried from
 * both sides, such as 450 and 451 frames or 1,080 and 1,081 rows.
 */
import { expect, test } from 'vitest';
import {
  chunk,
  join,
  losslessPicture,
  lossyPicture,
  type WebpFile,
  type WebpFrame,
  webpFile,
} from '../../testing/webp_file.ts';
import { inspectWebp } from './webp_profile.ts';

const frame: WebpFrame = { width: 20, height: 10, picture: losslessPicture(20, 10) };
const file = (changes: Partial<WebpFile> = {}) =>
  webpFile({ width: 20, height: 10, frames: [frame, frame], ...changes });
const frames = (...changes: Array<Partial<WebpFrame>>) =>
  file({ frames: changes.map((change) => ({ ...frame, ...change })) });
const times = (count: number, duration: number) => frames(...Array.from({ length: count }, () => ({ duration })));
const sized = (width: number, height: number) => file({ width, height });

/**
 * Two bytes are the least that checkAlpha accepts, and a first byte of 0 passes its checks of
 * compression, preprocessing and reserved bits.
 */
const alpha = chunk('ALPH', Uint8Array.of(0, 1));
const lossy = lossyPicture(20, 10);
const opaque = losslessPicture(20, 10, false);

/**
 * Overwrites one byte of a new file. At position 4 this hits the lowest byte of the length in the
 * RIFF header.
 */
function changed(at: number, value: number): Uint8Array {
  const bytes = file();
  bytes[at] = value;
  return bytes;
}

test('returns the size and the duration of every frame', () => {
  // The third frame sets no duration, so its 100 ms come from the default of the helper. It also
  // covers a lossy picture with separate alpha.
  const bytes = frames({ duration: 33 }, { duration: 120 }, { picture: join([alpha, lossy]) });
  expect(inspectWebp(bytes)).toEqual({ width: 20, height: 10, durations: [33, 120, 100] });
});

// 450 frames of 66 ms last 29,700 ms, just within the limit of 30,000 ms.
test.each<[string, Uint8Array]>([
  ['a wide canvas', sized(1_920, 1_080)],
  ['a single transparent frame', frames({ picture: lossy }, { picture: join([alpha, lossy]) })],
  ['many frames', times(450, 66)],
])('accepts %s', (_, bytes) => {
  expect(inspectWebp(bytes).durations.length).toBeGreaterThan(1);
});

// All refusals have the same message, so a case must break one rule only. 451 frames of 33 ms last
// just 14,883 ms, which leaves the count as the only reason.
test.each<[string, Uint8Array]>([
  ['a truncated file', file().subarray(0, -1)],
  ['a wrong length', changed(4, 0)],
  ['a colour profile', file({ flags: 0x32 })],
  ['no animation', file({ flags: 0x10 })],
  ['too many pixels', sized(1_920, 1_081)],
  ['too wide a canvas', sized(1_921, 10)],
  ['an endless animation', file({ loops: 0 })],
  ['a coloured background', file({ background: 0xffffffff })],
  ['a single frame', frames({})],
  ['too many frames', times(451, 33)],
  ['too short a frame', frames({}, { duration: 32 })],
  ['too long an animation', frames({ duration: 15_000 }, { duration: 15_001 })],
  ['a frame beyond the canvas', frames({}, { x: 2 })],
  ['a picture of another size than its frame', frames({}, { picture: losslessPicture(20, 9) })],
  ['no transparency', frames({ picture: lossy }, { picture: opaque })],
  ['alpha behind the picture', frames({}, { picture: join([lossy, alpha]) })],
  ['a second alpha beside a lossless picture', frames({}, { picture: join([alpha, frame.picture]) })],
  ['two pictures in a frame', frames({}, { picture: join([lossy, lossy]) })],
  ['a frame without a picture', frames({}, { picture: chunk('EXIF', new Uint8Array(12)) })],
  ['data after the last frame', file({ rest: chunk('XMP ', new Uint8Array(4)) })],
  ['an empty chunk', file({ rest: chunk('ANMF', new Uint8Array()) })],
])('refuses %s', (_, bytes) => {
  expect(() => inspectWebp(bytes)).toThrow('unreadable');
});
