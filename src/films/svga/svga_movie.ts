import { refuse } from '../gifts/gift_refusal.ts';
import { float, int, message, ProtoSchema, part, parts, text } from './proto_message.ts';

const limits = {
  width: 720,
  height: 1_280,
  fps: 30,
  frames: 450,
  seconds: 30,
  files: 361,
  sprites: 360,
  framesTogether: 129_600,
  shapes: 256,
};

const paramsSchema = new ProtoSchema({ width: float(1), height: float(2), fps: int(3), frames: int(4) });
const movieSchema = new ProtoSchema({
  version: text(1),
  params: message(2, paramsSchema),
  files: parts(3, limits.files, 'parameters'),
  sprites: parts(4, limits.sprites, 'parameters'),
  audios: parts(5, limits.files, 'parameters'),
});
const fileSchema = new ProtoSchema({ key: text(1), bytes: part(2) });
const audioSchema = new ProtoSchema({ key: text(1), startFrame: int(2), startTime: int(4) });
const spriteSchema = new ProtoSchema({
  imageKey: text(1),
  frames: parts(2, limits.frames, 'frames'),
  matteKey: text(3),
});
const layoutSchema = new ProtoSchema({ x: float(1), y: float(2), width: float(3), height: float(4) });
export const transformSchema = new ProtoSchema({
  a: float(1),
  b: float(2),
  c: float(3),
  d: float(4),
  tx: float(5),
  ty: float(6),
});
export const shapesField = parts(5, limits.shapes, 'shapes');
const frameSchema = new ProtoSchema({
  alpha: float(1),
  layout: message(2, layoutSchema),
  transform: message(3, transformSchema),
  clipPath: text(4),
  shapes: shapesField,
});
const shapeKindSchema = new ProtoSchema({ kind: int(1) });

/** The shape type that repeats the shapes of an earlier frame. */
const keptShapes = 3;

type SvgaSound = ReturnType<typeof audioSchema.read>;
export type SvgaLayout = ReturnType<typeof layoutSchema.read>;
export type SvgaTransform = ReturnType<typeof transformSchema.read>;

export interface SvgaFrame {
  readonly alpha: number | undefined;
  readonly layout: SvgaLayout | undefined;
  readonly transform: SvgaTransform | undefined;
  readonly clipPath: string;
  /**
   * The message that contains the frame's shapes. They are parsed when the frame is painted, because a file can have
   * millions.
   */
  readonly drawing: Uint8Array<ArrayBuffer> | undefined;
  readonly hasUnknownFields: boolean;
}

/** Shared by all frames in which a sprite isn't visible, which are most frames of a complex movie. */
const emptyFrame: SvgaFrame = {
  alpha: undefined,
  layout: undefined,
  transform: undefined,
  clipPath: '',
  drawing: undefined,
  hasUnknownFields: false,
};

/** The image key of a sprite that only masks others ends with this. */
export const matteEnding = '.matte';

export interface SvgaSprite {
  readonly imageKey: string;
  readonly matteKey: string;
  readonly frames: readonly SvgaFrame[];
  readonly hasUnknownFields: boolean;
}

export interface SvgaMovie {
  readonly width: number;
  readonly height: number;
  readonly fps: number;
  readonly frameCount: number;
  /** Pictures and sounds. */
  readonly files: ReadonlyMap<string, Uint8Array<ArrayBuffer>>;
  /** By the key of their file. If a key is used twice, the first sound counts. */
  readonly sounds: ReadonlyMap<string, SvgaSound>;
  readonly sprites: readonly SvgaSprite[];
  readonly hasUnknownFields: boolean;
}

/** Parses a decompressed file. Throws if it would take too much memory or time. */
export function readMovie(bytes: Uint8Array<ArrayBuffer>): SvgaMovie {
  const movie = movieSchema.read(bytes);
  const { width = 0, height = 0, fps = 0, frames: frameCount = 0 } = movie.params ?? {};
  const fits =
    /^2(\.\d+)*$/.test(movie.version ?? '') &&
    isWithin(width, Number.MIN_VALUE, limits.width) &&
    isWithin(height, Number.MIN_VALUE, limits.height) &&
    isWithin(fps, 1, limits.fps) &&
    isWithin(frameCount, 1, limits.frames) &&
    frameCount / fps <= limits.seconds;
  if (!fits) refuse('parameters');

  let framesTogether = 0;
  const sprites = (movie.sprites ?? []).map((part) => {
    const sprite = readSprite(part, frameCount);
    framesTogether += sprite.frames.length;
    if (framesTogether > limits.framesTogether) refuse('frames');
    return sprite;
  });
  const files = (movie.files ?? []).map((part) => fileSchema.read(part));
  const sounds = (movie.audios ?? []).map((part) => audioSchema.read(part)).reverse();
  return {
    width,
    height,
    fps,
    frameCount,
    files: new Map(files.map(({ key = '', bytes = new Uint8Array() }) => [key, bytes])),
    sounds: new Map(sounds.map((sound) => [sound.key ?? '', sound])),
    sprites,
    hasUnknownFields: movie.hasUnknownFields || movie.params?.hasUnknownFields === true,
  };
}

function readSprite(bytes: Uint8Array<ArrayBuffer>, frameCount: number): SvgaSprite {
  const { imageKey = '', matteKey = '', frames = [], hasUnknownFields } = spriteSchema.read(bytes);
  if (frames.length > frameCount) refuse('frames');
  let drawing: Uint8Array<ArrayBuffer> | undefined;
  const readFrame = (part: Uint8Array<ArrayBuffer>): SvgaFrame => {
    if (part.length === 0) return emptyFrame;
    const { shapes, clipPath = '', ...frame } = frameSchema.read(part);
    const keeps = shapes && drawing && shapeKindSchema.read(shapes[0]).kind === keptShapes;
    // A copy, so that the whole decompressed file can be freed.
    if (shapes && !keeps) drawing = part.slice();
    const { alpha, layout, transform } = frame;
    const hasUnknownFields = [frame, layout, transform].some((part) => part?.hasUnknownFields);
    return { alpha, layout, transform, clipPath, drawing: shapes && drawing, hasUnknownFields };
  };
  return { imageKey, matteKey, frames: frames.map(readFrame), hasUnknownFields };
}

function isWithin(value: number, min: number, max: number): boolean {
  return value >= min && value <= max;
}
