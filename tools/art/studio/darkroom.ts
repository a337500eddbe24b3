/*
 * Turns one picture of a gift into pixels, by two routes. A subject is built once, posed and
 * photographed by its stage, then packed into a string that `unpacked` turns back into bytes. A
 * light needs no scene, so `computed` evaluates its colour function pixel by pixel and returns the
 * same shape as `unpacked`.
 */
import type { Photo } from './develop.ts';
import type { Gift, Subject } from './gift.ts';
import type { Light } from './lights.ts';
import { setSharpness } from './stage.ts';

/**
 * Keyed by the picture's object, not its name, so equal names in two gifts don't collide.
 */
const subjects = new Map<unknown, Subject>();

/** Renders one picture of a gift in the browser. Its subject is cached for the next picture. */
export async function photograph(
  gift: Pick<Gift, 'pictures' | 'sharpness'>,
  picture: string,
  t: number,
  fine?: number,
): Promise<string> {
  const made = gift.pictures[picture]!;
  if (!('subject' in made)) throw new Error(`"${picture}" is computed, not photographed`);
  // Set on each call, also for a cached subject, because the previous picture may have belonged to
  // a gift with another sharpness.
  setSharpness(gift.sharpness ?? 1);
  const subject = subjects.get(made) ?? made.subject();
  subjects.set(made, subject);
  return photographed(subject, t, fine);
}

export function photographed({ stage, finish, pose }: Subject, t: number, fine?: number): string {
  // `pose` is an argument here, so it has prepared the scene before the stage renders it.
  return packed(stage.photograph(finish, pose?.(t) ?? [], fine));
}

/** Encodes the pixels as a string, to transfer them out of the browser. */
export function packed({ width, height, pixels }: Photo): string {
  let text = '';
  // Spreading passes each byte as an argument, and engines limit their number, hence the chunks.
  for (let at = 0; at < pixels.length; at += 32_768) text += String.fromCharCode(...pixels.subarray(at, at + 32_768));
  return `${width} ${height} ${btoa(text)}`;
}

export function unpacked(text: string): { width: number; height: number; pixels: Buffer } {
  const [width, height, pixels] = text.split(' ');
  return { width: Number(width), height: Number(height), pixels: Buffer.from(pixels!, 'base64') };
}

export function computed({ width, height, color }: Light): { width: number; height: number; pixels: Buffer } {
  const pixels = Buffer.alloc(width * height * 4);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // Samples pixel centres: a width of 4 gives -0.75, -0.25, 0.25 and 0.75. Unlike `sky` in
      // `develop`, y is negative in the first row.
      const values = color(((x + 0.5) / width) * 2 - 1, ((y + 0.5) / height) * 2 - 1);
      const clear = values[3] < 1;
      for (let c = 0; c < 4; c++) pixels[(y * width + x) * 4 + c] = clear ? 0 : Math.round(values[c]!);
    }
  }
  return { width, height, pixels };
}
