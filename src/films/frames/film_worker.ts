// Converts the animation of a frame to an animated PNG, which the browser plays without using the main thread.

import { inflate } from '../svga/inflate.ts';
import { readMovie } from '../svga/svga_movie.ts';
import { SvgaPainter } from '../svga/svga_painter.ts';
import { decodePictures } from '../svga/svga_pictures.ts';
import { movingPng } from './moving_png.ts';

export interface FilmOrder {
  readonly bytes: Uint8Array<ArrayBuffer>;
  /** The wanted length of the longer side, in device pixels. */
  readonly pixels: number;
}

/** `undefined` if the file can't be played. */
export type FilmResult = Blob | undefined;

self.onmessage = async ({ data }: MessageEvent<FilmOrder>) => {
  const film: FilmResult = await makeFilm(data).catch(() => undefined);
  self.postMessage(film);
};

async function makeFilm({ bytes, pixels }: FilmOrder): Promise<Blob> {
  const movie = readMovie(await inflate(bytes));
  const painter = new SvgaPainter(movie, await decodePictures(movie));
  const scale = Math.min(1, pixels / Math.max(movie.width, movie.height));
  const width = Math.round(movie.width * scale);
  const height = Math.round(movie.height * scale);
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  const pictures: Blob[] = [];
  for (let index = 0; index < movie.frameCount; index++) {
    context.reset();
    context.scale(width / movie.width, height / movie.height);
    painter.paint(context, index);
    pictures.push(await canvas.convertToBlob());
  }
  return movingPng(pictures, movie.fps);
}
