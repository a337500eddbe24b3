import { expect, test, vi } from 'vitest';
import {
  deflate,
  keepShape,
  rectShape,
  type SvgaTestFile,
  type SvgaTestFrame,
  sized,
  svgaFile,
} from '../../testing/svga_file.ts';
import { join } from '../../testing/webp_file.ts';
import type { DecodedGift } from '../gifts/decoded_gift.ts';
import { openSvga } from './svga_player.ts';

type Bytes = Uint8Array<ArrayBuffer>;

const red = [1, 0, 0];
const blue = [0, 0, 1];

async function png(width: number, height: number, colour: string): Promise<Bytes> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.fillStyle = colour;
  context.fillRect(0, 0, width, height);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

/** A PNG whose header claims this size, without pixel data. */
function emptyPng(width: number, height: number): Bytes {
  const bytes = new Uint8Array(40);
  bytes.set([137, 80, 78, 71, 13, 10, 26, 10, 0, 0, 0, 13, 73, 72, 68, 82]);
  new DataView(bytes.buffer).setUint32(16, width);
  new DataView(bytes.buffer).setUint32(20, height);
  return bytes;
}

function times<T>(count: number, entry: T): T[] {
  return Array.from({ length: count }, () => entry);
}

const files = (count: number) =>
  Object.fromEntries(times(count, new Uint8Array()).map((bytes, index) => [`${index}`, bytes]));
const sprite = (...frames: SvgaTestFrame[]) => [{ frames }];
const shapes = (count: number) => sprite({ shapes: times(count, keepShape) });

test.each<[string, SvgaTestFile, string]>([
  ['another version of the format', { version: '1.0' }, 'parameters'],
  ['a picture that is too wide', { width: 721 }, 'parameters'],
  ['no height', { height: 0 }, 'parameters'],
  ['too many frames a second', { fps: 31 }, 'parameters'],
  ['more than 30 seconds', { fps: 10, frames: 301 }, 'parameters'],
  ['too many files', { files: files(362) }, 'parameters'],
  ['too many sprites', { sprites: times(361, { frames: [] }) }, 'parameters'],
  ['more frames than the movie has', { frames: 1, sprites: sprite({}, {}) }, 'frames'],
  ['too many frames in total', { fps: 30, frames: 450, sprites: times(289, { frames: times(449, {}) }) }, 'frames'],
  ['too many shapes', { sprites: shapes(257) }, 'shapes'],
  ['a file that isn’t a picture', { files: { a: new Uint8Array(40) } }, 'notPng'],
  ['a picture that is too large', { files: { a: emptyPng(2_049, 1) } }, 'pngSize'],
  [
    'pictures that need too much memory',
    { files: Object.fromEntries(times(5, emptyPng(2_048, 2_048)).entries()) },
    'pictureMemory',
  ],
  ['a sound that is too large', { files: { a: new Uint8Array(3 * 1024 * 1024 + 1) }, audios: [{ key: 'a' }] }, 'sound'],
])('refuses %s', async (_, file, reason) => {
  await expect(openSvga(await svgaFile(file))).rejects.toMatchObject({ reason });
});

test('accepts files just within the limits', async () => {
  const file = { width: 720, height: 1_280, fps: 30, frames: 450, sprites: times(360, shapes(256)[0]!) };
  expect((await openSvga(await svgaFile({ version: '2.0.0', ...file }))).info.duration).toBe(15_000);
});

test('refuses a damaged file, and one that becomes too large when decompressed', async () => {
  const whole = await svgaFile({});
  const changed = (at: number, value: number) =>
    whole.map((byte, index) => (index === (at + whole.length) % whole.length ? value : byte));
  const bomb = await deflate(new Uint8Array(48 * 1024 * 1024 + 1));
  for (const [bytes, reason] of [
    [new Uint8Array(), 'notSvga'],
    [changed(0, 0x79), 'notSvga'],
    [changed(-1, whole.at(-1)! ^ 1), 'incomplete'],
    [join([whole.subarray(0, 20), whole.subarray(-4)]), 'incomplete'],
    [bomb, 'inflatedSize'],
    [await deflate(Uint8Array.of(0x0a, 0x7f, 0x32)), 'unreadable'],
  ] as const) {
    await expect(openSvga(bytes)).rejects.toMatchObject({ reason });
  }
});

/** Returns the first letter of every pixel's colour, row by row. */
function look(player: DecodedGift): string[] {
  const { width, height } = player.info;
  const context = new OffscreenCanvas(width, height).getContext('2d')!;
  player.paint(context);
  return Array.from({ length: height }, (_, y) =>
    Array.from({ length: width }, (_, x) => {
      const [r, , b, a] = context.getImageData(x, y, 1, 1).data;
      const letter = r! > b! ? 'r' : 'b';
      return a! < 20 ? '.' : a! > 230 ? letter.toUpperCase() : letter;
    }).join(''),
  );
}

test.each<[string, SvgaTestFile['sprites'], string[]]>([
  [
    'moves, scales and fades pictures',
    [
      { imageKey: 'red', frames: [{ alpha: 1, layout: [2, 2], transform: [1, 0, 0, 1, 1, 1] }] },
      { imageKey: 'blue', frames: [{ alpha: 0.5, layout: [2, 2], transform: [1, 0, 0, 2, 5, 0] }] },
    ],
    ['.....bb.', '.RR..bb.', '.RR..bb.', '.....bb.'],
  ],
  [
    // After a quarter turn, the scale factors of the matrix are zero.
    'turns pictures',
    [{ imageKey: 'red', frames: [{ alpha: 1, layout: [4, 1], transform: [0, 1, -1, 0, 3, 0] }] }],
    ['..R.....', '..R.....', '..R.....', '..R.....'],
  ],
  ['skips sprites without opacity', [{ imageKey: 'red', frames: [{ layout: [2, 2] }] }], times(4, '........')],
  [
    'clips pictures and shapes',
    [
      {
        imageKey: 'red',
        frames: [{ alpha: 1, layout: [2, 2], clipPath: 'M1 0L6 0L6 1L1 1Z', shapes: [rectShape(4, 0, 4, 4, blue)] }],
      },
    ],
    ['.R..BB..', ...times(3, '........')],
  ],
  [
    'masks each group of sprites with its own matte',
    [
      { imageKey: 'red.matte', frames: [{ alpha: 1, layout: [2, 2], transform: [1, 0, 0, 1, 1, 1] }] },
      { imageKey: 'half.matte', frames: [{ alpha: 0.5, shapes: [rectShape(6, 0, 1, 4, red)] }] },
      { matteKey: 'red.matte', frames: [{ alpha: 1, shapes: [rectShape(0, 0, 8, 2, blue)] }] },
      { matteKey: 'half.matte', frames: [{ alpha: 1, shapes: [rectShape(0, 0, 8, 3, red)] }] },
      { imageKey: 'empty.matte', frames: [{ alpha: 1, layout: [8, 4] }] },
      { matteKey: 'empty.matte', frames: [{ alpha: 1, shapes: [rectShape(0, 0, 8, 4, blue)] }] },
      { matteKey: 'gone.matte', frames: [{ alpha: 1, shapes: [rectShape(0, 3, 1, 1, red)] }] },
    ],
    ['......r.', '.BB...r.', '......r.', 'R.......'],
  ],
])('%s', async (_, sprites, picture) => {
  const files = { red: await png(2, 2, '#f00'), blue: await png(2, 2, '#00f') };
  expect(look(await openSvga(await svgaFile({ files, sprites })))).toEqual(picture);
});

test('shapes stay until a frame has new ones', async () => {
  const frames = [[rectShape(0, 0, 1, 4, red)], [keepShape], [], [keepShape], [rectShape(7, 0, 1, 4, blue)]];
  const sprites = sprite(...frames.map((shapes) => ({ alpha: 1, shapes })));
  const player = await openSvga(await svgaFile({ fps: 4, frames: 5, sprites }));
  // The time passes with each picture, so that a busy machine skips none.
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const seen: string[] = [];
  await player.play(() => {
    seen.push(look(player)[0]!);
    now += 250;
  });
  vi.restoreAllMocks();
  expect(seen).toEqual(['R.......', 'R.......', '........', 'R.......', '.......B']);
});

const moved = (tx: number, ty: number): SvgaTestFrame => ({
  alpha: 1,
  layout: [100, 80],
  transform: [1, 0, 0, 1, tx, ty],
});
const whole = [0, 0, 720, 1_280];

test.each<[string, SvgaTestFrame[], number[]]>([
  ['one place', [moved(300, 500)], [297, 497, 106, 86]],
  ['two places', [moved(0, 500), moved(300, 500)], [0, 488, 412, 104]],
  ['a hidden place', [moved(300, 500), { ...moved(0, 0), alpha: 0 }], [297, 497, 106, 86]],
  ['a place beyond the edge', [moved(-1, 500)], whole],
  ['a rotated picture', [{ ...moved(0, 0), transform: [0, 1, -1, 0, 300, 500] }], whole],
  ['a stretched picture', [{ ...moved(300, 500), layout: [100, 81] }], whole],
  ['a shape', [{ ...moved(300, 500), shapes: [rectShape(0, 0, 1, 1, red)] }], whole],
  ['an unknown field', [{ ...moved(300, 500), extra: sized(9, 'x') }], whole],
])('finds the visible area of a movie with %s', async (_, frames, bounds) => {
  const files = { red: await png(100, 80, '#f00'), clear: await png(1, 1, '#0000') };
  const placeholder = {
    imageKey: 'clear',
    frames: frames.map(() => ({ alpha: 1, layout: [1, 1] as [number, number] })),
  };
  const sprites = [{ imageKey: 'red', frames }, placeholder];
  const { info } = await openSvga(await svgaFile({ width: 720, height: 1_280, frames: frames.length, files, sprites }));
  const { x, y, width, height } = info.bounds;
  expect([x, y, width, height]).toEqual(bounds);
});

test('returns the first sound with its start time', async () => {
  const files = { a: Uint8Array.of(1, 2), b: Uint8Array.of(3), image: await png(1, 1, '#f00') };
  const audios = [
    { key: 'b', startFrame: 1 },
    { key: 'a', startFrame: 5, startTime: 40 },
    { key: 'a', startFrame: 9 },
  ];
  const { info } = await openSvga(await svgaFile({ fps: 10, frames: 10, files, audios }));
  expect(info.sound).toEqual({ bytes: Uint8Array.of(1, 2), mimeType: 'audio/mpeg', delay: 500, start: 40 });
});
