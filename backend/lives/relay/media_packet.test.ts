import { expect, test } from 'vitest';
import { startsHugePicture } from './media_packet.ts';

test.each([
  { width: 1280, height: 720, isHuge: false },
  { width: 2160, height: 3840, isHuge: false },
  { width: 8192, height: 8192, isHuge: true },
])('a picture of $width × $height is recognised as huge: $isHuge', ({ width, height, isHuge }) => {
  const frame = Buffer.from([0, 0, 0, 0x9d, 0x01, 0x2a, 0, 0, 0, 0]);
  frame.writeUInt16LE(width, 6);
  frame.writeUInt16LE(height, 8);
  const [plain, reservedBit, numbered] = [[0x10], [0x18], [0x90, 0x80, 0x81, 0x23]];
  for (const descriptor of [plain, reservedBit, numbered]) {
    expect(startsHugePicture(Buffer.concat([Buffer.from(descriptor), frame]))).toBe(isHuge);
  }
});
