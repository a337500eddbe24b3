/*
 * Turns a scene into raw pixels. `painted` first collects a picture for each subject and gift by
 * name, then hands them to the scene's `paint`, which draws on a fresh canvas. The pixels are read
 * as soon as `paint` returns, so it has to draw synchronously.
 */
import type { Subject } from './gift.ts';

export type Canvas = OffscreenCanvasRenderingContext2D;
export type Pictures = Readonly<Record<string, ImageBitmap>>;

/** A picture without transparency: rendered subjects in front of a painted background. */
export interface Scene {
  width: number;
  height: number;
  subjects?: Readonly<Record<string, () => Subject>>;
  /** Gifts that appear with their catalog pictures. */
  gifts?: readonly string[];
  paint: (canvas: Canvas, pictures: Pictures) => void;
}

/** Caches subjects, because scenes may share them. */
const photographs = new Map<() => Subject, ImageBitmap>();

export async function painted({ width, height, subjects = {}, gifts = [], paint }: Scene, fine: number) {
  const pictures: Record<string, ImageBitmap> = {};
  for (const [name, subject] of Object.entries(subjects)) {
    // The key is the function itself, so scenes share a picture if they pass the same function,
    // not merely one that builds an equal subject.
    const picture = photographs.get(subject) ?? (await taken(subject(), fine));
    photographs.set(subject, picture);
    pictures[name] = picture;
  }
  for (const gift of gifts) {
    const file = await fetch(`/backend/gifts/art/stills/${gift}.webp`);
    pictures[gift] = await createImageBitmap(await file.blob());
  }
  const canvas = new OffscreenCanvas(width, height).getContext('2d')!;
  paint(canvas, pictures);
  const { data } = canvas.getImageData(0, 0, width, height);
  return { width, height, pixels: data };
}

function taken({ stage, finish, pose }: Subject, fine: number): Promise<ImageBitmap> {
  const { width, height, pixels } = stage.photograph(finish, pose?.(0.25) ?? [], fine);
  return createImageBitmap(new ImageData(new Uint8ClampedArray(pixels), width, height));
}
