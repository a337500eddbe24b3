// Encodes pictures as an animated PNG.

import { movingPng } from './moving_png.ts';

interface End {
  framesPerSecond: number;
}

const pictures: Promise<Blob>[] = [];

self.onmessage = async ({ data }: MessageEvent<ImageBitmap | End>) => {
  if ('framesPerSecond' in data) {
    self.postMessage(await movingPng(await Promise.all(pictures), data.framesPerSecond));
    return;
  }
  const canvas = new OffscreenCanvas(data.width, data.height);
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(data);
  pictures.push(canvas.convertToBlob());
};
