import { join } from './webp_file.ts';

type Bytes = Uint8Array<ArrayBuffer>;

export interface SvgaTestFrame {
  alpha?: number;
  /** Width and height. */
  layout?: [number, number];
  transform?: [a: number, b: number, c: number, d: number, tx: number, ty: number];
  clipPath?: string;
  shapes?: Bytes[];
  /** An unknown field, which readers must ignore. */
  extra?: Bytes;
}

export interface SvgaTestFile {
  version?: string;
  width?: number;
  height?: number;
  fps?: number;
  frames?: number;
  files?: Record<string, Bytes>;
  sprites?: Array<{ imageKey?: string; matteKey?: string; frames: SvgaTestFrame[] }>;
  audios?: Array<{ key: string; startFrame?: number; startTime?: number }>;
}

/** Builds an SVGA file. The defaults make a small, valid one. */
export async function svgaFile(file: SvgaTestFile): Promise<Bytes> {
  const { version = '2.0', width = 8, height = 4, fps = 10, frames = 1, files = {}, sprites = [], audios = [] } = file;
  return deflate(
    join([
      sized(1, version),
      sized(2, float(1, width), float(2, height), int(3, fps), int(4, frames)),
      ...Object.entries(files).map(([key, bytes]) => sized(3, sized(1, key), sized(2, bytes))),
      ...sprites.map(({ imageKey = '', matteKey = '', frames }) =>
        sized(4, sized(1, imageKey), ...frames.map(svgaFrame), sized(3, matteKey)),
      ),
      ...audios.map(({ key, startFrame = 0, startTime = 0 }) =>
        sized(5, sized(1, key), int(2, startFrame), int(4, startTime)),
      ),
    ]),
  );
}

export async function deflate(content: Bytes): Promise<Bytes> {
  const packed = new Blob([content]).stream().pipeThrough(new CompressionStream('deflate'));
  return new Uint8Array(await new Response(packed).arrayBuffer());
}

export function rectShape(x: number, y: number, width: number, height: number, [r, g, b]: number[]): Bytes {
  const rect = sized(3, float(1, x), float(2, y), float(3, width), float(4, height));
  return join([int(1, 1), rect, sized(10, sized(1, float(1, r!), float(2, g!), float(3, b!), float(4, 1)))]);
}

/** The shapes of the previous frame stay. */
export const keepShape: Bytes = int(1, 3);

function svgaFrame({ alpha, layout, transform, clipPath, shapes = [], extra }: SvgaTestFrame): Bytes {
  return sized(
    2,
    ...(alpha === undefined ? [] : [float(1, alpha)]),
    ...(layout ? [sized(2, float(3, layout[0]), float(4, layout[1]))] : []),
    ...(transform ? [sized(3, ...transform.map((value, index) => float(index + 1, value)))] : []),
    ...(clipPath ? [sized(4, clipPath)] : []),
    ...shapes.map((shape) => sized(5, shape)),
    ...(extra ? [extra] : []),
  );
}

export function sized(id: number, ...content: Array<Bytes | string>): Bytes {
  const bytes = join(content.map((part) => (typeof part === 'string' ? new TextEncoder().encode(part) : part)));
  return join([varint((id << 3) | 2), varint(bytes.length), bytes]);
}

function int(id: number, value: number): Bytes {
  return join([varint(id << 3), varint(value)]);
}

function float(id: number, value: number): Bytes {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setFloat32(0, value, true);
  return join([varint((id << 3) | 5), bytes]);
}

function varint(value: number): Bytes {
  const bytes: number[] = [];
  for (; value > 0x7f; value = Math.floor(value / 128)) bytes.push((value % 128) | 0x80);
  return Uint8Array.from([...bytes, value]);
}
