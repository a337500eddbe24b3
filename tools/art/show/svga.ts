/*
 * Packs an animation into nested protobuf messages and compresses them with zlib. The header comes
 * first, then the pictures that sprites use, then one message per sprite with a message for each
 * of its frames. Transforms are enlarged before they are rounded, so the rounding steps apply to
 * the output size.
 */
import { deflateSync } from 'node:zlib';
import { Color } from 'three';
import { Message } from './protobuf.ts';
import type { Drawn, Frame, Show, Size, Sprite, Transform } from './show.ts';

const kept = 3;

interface Picture extends Size {
  /** A PNG file. */
  file: Uint8Array;
}

/** Encodes the animation as an SVGA 2.0 file, enlarged by `scale`. */
export function svga(show: Show, pictures: Readonly<Record<string, Picture>>, scale = 1): Buffer {
  const movie = new Message().bytes(1, '2.0');
  movie.bytes(
    2,
    new Message()
      .float(1, show.width * scale)
      .float(2, show.height * scale)
      .integer(3, show.rate)
      .integer(4, show.length),
  );
  // A set, so that a picture shared by several sprites is stored once.
  const used = new Set(show.sprites.flatMap(({ picture }) => picture ?? []));
  for (const name of used) movie.bytes(3, new Message().bytes(1, name).bytes(2, pictures[name]!.file));
  // Mattes must come first, because players ignore them elsewhere.
  const inOrder = [...show.sprites.filter(({ matte }) => matte), ...show.sprites.filter(({ matte }) => !matte)];
  for (const [i, sprite] of inOrder.entries()) {
    const size = sprite.picture ? pictures[sprite.picture]! : sprite;
    movie.bytes(4, spriteMessage(sprite, `drawn${i}.vector`, size, scale));
  }
  return deflateSync(movie.finish(), { level: 9 });
}

function spriteMessage(sprite: Sprite, ownName: string, size: Size, scale: number): Message {
  const name = sprite.picture ?? ownName;
  const message = new Message().bytes(1, sprite.matte ? `${name}.matte` : name);
  let last: Frame['shapes'];
  for (const frame of sprite.frames) {
    const placed = frame && { ...frame, transform: enlarged(frame.transform, scale, sprite.width / size.width) };
    // A hidden frame still gets an empty message, because players find frames by their position in
    // the list.
    message.bytes(2, placed ? frameMessage(size, placed, placed.shapes === last) : new Message());
    // Shapes are compared by reference, so an equal copy is written out again. Frames without
    // shapes leave `last` unchanged.
    last = frame?.shapes ?? last;
  }
  // Must match the name that the matte got above: `coin` finds the matte whose picture is `coin`.
  if (sprite.through) message.bytes(3, `${sprite.through}.matte`);
  return message;
}

/** `own` is the scale of the picture relative to its file. */
function enlarged([a, b, c, d, x, y]: Transform, scale: number, own: number): Transform {
  const size = scale * own;
  // With a sprite 100 wide, a file 200 wide and `scale` 3, `own` is 0.5: a = 1 becomes 1.5, but x
  // = 10 becomes 30, because offsets don't depend on the file's size.
  return [a * size, b * size, c * size, d * size, x * scale, y * scale];
}

function frameMessage({ width, height }: Size, { alpha, transform, shapes }: Frame, same: boolean): Message {
  const [a, b, c, d, x, y] = transform;
  const message = new Message()
    .float(1, rounded(alpha, 128))
    .bytes(2, new Message().floats([0, 0, width, height]))
    .bytes(
      3,
      new Message().floats([...[a, b, c, d].map((value) => rounded(value, 1024)), rounded(x, 16), rounded(y, 16)]),
    );
  if (!shapes) return message;
  if (same) return message.bytes(5, new Message().integer(1, kept));
  for (const shape of shapes) message.bytes(5, shapeMessage(shape));
  return message;
}

/** Rounds numbers, which halves the file without a visible difference. */
const rounded = (value: number, steps: number) => Math.round(value * steps) / steps;

function shapeMessage(shape: Drawn): Message {
  const message = new Message();
  if ('path' in shape) message.integer(1, 0).bytes(2, new Message().bytes(1, shape.path));
  if ('box' in shape) {
    const [width, height, corner] = shape.box;
    // Boxes are centred on the origin: [40, 20, 4] gives -20, -10, 40, 20, 4.
    message.integer(1, 1).bytes(3, new Message().floats([-width / 2, -height / 2, width, height, corner]));
  }
  if ('ellipse' in shape) message.integer(1, 2).bytes(4, new Message().floats([0, 0, ...shape.ellipse]));
  const styles = new Message();
  if (shape.fill) styles.bytes(1, colorMessage(shape.fill));
  if (shape.stroke) styles.bytes(2, colorMessage(shape.stroke)).float(3, shape.width ?? 1);
  return message.bytes(10, styles);
}

function colorMessage(color: string): Message {
  // `Color` stores linear values, so they are converted back: the 80 in #ff8000 must give 0.5, not
  // 0.22.
  const { r, g, b } = new Color(color).convertLinearToSRGB();
  return new Message().floats([r, g, b, 1]);
}
