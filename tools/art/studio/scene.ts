import type { Photo } from './develop.ts';
import type { Subject } from './gift.ts';

export type Canvas = OffscreenCanvasRenderingContext2D;
export type Pictures = Readonly<Record<string, ImageBitmap>>;

/** A picture without empty places: photographs before a painted background. */
export interface Scene {
  width: number;
  height: number;
  subjects?: Readonly<Record<string, () => Subject>>;
  /** Gifts that appear in it as the catalog shows them. */
  gifts?: readonly string[];
  paint: (canvas: Canvas, pictures: Pictures) => void;
}

export async function painted({ width, height, subjects = {}, gifts = [], paint }: Scene, fine: number) {
  const pictures: Record<string, ImageBitmap> = {};
  for (const [name, subject] of Object.entries(subjects)) {
    const { stage, finish, pose } = subject();
    pictures[name] = await bitmap(stage.photograph(finish, pose?.(0.25) ?? [], fine));
  }
  for (const gift of gifts) {
    const file = await fetch(`/backend/lives/gifts/stills/${gift}.webp`);
    pictures[gift] = await createImageBitmap(await file.blob());
  }
  const canvas = new OffscreenCanvas(width, height).getContext('2d')!;
  paint(canvas, pictures);
  const { data } = canvas.getImageData(0, 0, width, height);
  return { width, height, pixels: data };
}

const bitmap = ({ width, height, pixels }: Photo): Promise<ImageBitmap> =>
  createImageBitmap(new ImageData(new Uint8ClampedArray(pixels), width, height));
