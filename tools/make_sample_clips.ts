/**
 * Renders the films of the back-end's sample lives: `npx tsx tools/make_sample_clips.ts [name…]`. Pictures are drawn on
 * a canvas in headless Chromium, the music is synthesised here, and ffmpeg encodes both.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { withDrawingPage } from './drawing_page.ts';
import { ffmpeg } from './ffmpeg.ts';
import { opusFile, opusPackets, opusPacketsPerSecond } from './opus_file.ts';
import { height, width } from './sample_clips/brush.ts';
import { films } from './sample_clips/films.ts';
import { beatSeconds, playTune, soundRate } from './sample_clips/music.ts';

const target = fileURLToPath(new URL('../backend/lives/clips/', import.meta.url));
const picturesPerSecond = 25;
/**
 * A clip lasts 8 beats, rounded to whole pictures. Beats of 0.5 seconds, for example, would give 4
 * seconds or 100 pictures.
 */
const pictureCount = Math.round(8 * beatSeconds * picturesPerSecond);
const videoBytes = 400_000;
/**
 * The position of the cover in the clip, as a share of its length, for films that don't set their
 * own.
 */
const usualCover = 0.3;

/**
 * The films share one temporary folder, so they are made strictly one after the other. The
 * pictures must be drawn first, because both the film and the cover are encoded from them, and the
 * next film overwrites them.
 */
async function main(): Promise<void> {
  const wanted = process.argv.slice(2);
  mkdirSync(target, { recursive: true });
  const folder = mkdtempSync(join(tmpdir(), 'sample-clips-'));
  try {
    await withDrawingPage(async (page) => {
      for (const { name, scene, tune, cover = usualCover } of films) {
        if (wanted.length > 0 && !wanted.includes(name)) continue;
        await drawPictures(page, scene, folder);
        await encodePictures(folder, name);
        await encodeCover(folder, name, cover);
        await encodeSound(name, playTune(tune));
        console.log(name, readFileSync(join(target, `${name}.ivf`)).length, 'bytes');
      }
    });
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/**
 * The phase rises in even steps and stays below 1. A scene that repeats at 1 therefore loops
 * without showing its first picture twice.
 */
async function drawPictures(page: Page, scene: string, folder: string): Promise<void> {
  for (let picture = 0; picture < pictureCount; picture++) {
    const jpeg = await page.evaluate(
      async ({ path, scene, phase, width, height }) => {
        const { scenes } = await import(path);
        const canvas = document.createElement('canvas');
        canvas.width = width;
        canvas.height = height;
        scenes[scene](canvas.getContext('2d'), phase);
        return canvas.toDataURL('image/jpeg', 0.97).split(',')[1]!;
      },
      { path: '/tools/sample_clips/scenes.ts', scene, phase: picture / pictureCount, width, height },
    );
    writeFileSync(join(folder, pictureName(picture)), Buffer.from(jpeg, 'base64'));
  }
}

async function encodePictures(folder: string, name: string): Promise<void> {
  // Spreads the 3.2 million bits of `videoBytes` over the length of the clip. With 100 pictures,
  // or 4 seconds, that gives 800,000 bits per second.
  const bitrate = Math.round((videoBytes * 8 * picturesPerSecond) / pictureCount);
  const input = ['-framerate', `${picturesPerSecond}`, '-i', join(folder, '%04d.jpg')];
  // No hidden reference frames, because the relay sends every frame as a visible one.
  const format = ['-c:v', 'libvpx', '-b:v', `${bitrate}`, '-crf', '16', '-pix_fmt', 'yuv420p', '-auto-alt-ref', '0'];
  const effort = ['-g', '80', '-quality', 'good', '-cpu-used', '1', '-threads', '4', '-qmin', '4', '-qmax', '56'];
  // The first pass writes its measurements to the log, and the second uses them to distribute the
  // bits. Only the second one creates a file.
  for (const pass of ['1', '2']) {
    const log = join(folder, 'pass');
    const output = pass === '1' ? ['-f', 'null', '-'] : [join(target, `${name}.ivf`)];
    await ffmpeg([...input, ...format, ...effort, '-pass', pass, '-passlogfile', log, ...output]);
  }
}

/**
 * Reuses a picture that `drawPictures` left in the folder: with 100 pictures, a phase of 0.3 takes
 * `0030.jpg`. The phase must not round up to `pictureCount`, as the last picture has the number
 * before it.
 */
async function encodeCover(folder: string, name: string, phase: number): Promise<void> {
  const picture = join(folder, pictureName(Math.round(phase * pictureCount)));
  await ffmpeg(['-i', picture, '-c:v', 'libwebp', '-quality', '82', join(target, `${name}.webp`)]);
}

/**
 * The four digits must match `%04d` in `encodePictures`.
 */
function pictureName(picture: number): string {
  return `${String(picture).padStart(4, '0')}.jpg`;
}

/** Encodes the music three times in a row and keeps the middle, so that the loop has no audible start. */
async function encodeSound(name: string, samples: Buffer): Promise<void> {
  // Raw samples have no header, so ffmpeg must be told their format, rate and channels.
  const input = ['-f', 's16le', '-ar', `${soundRate}`, '-ac', '2'];
  const packets = await opusPackets(Buffer.concat([samples, samples, samples]), input, 40);
  // Two channels of 16 bits take 4 bytes per sample, so the first part is the length in seconds.
  // For 4 seconds at 50 packets per second, `count` would be 200, and the middle round would be
  // the packets 200 to 399.
  const count = Math.round((samples.length / 4 / soundRate) * opusPacketsPerSecond);
  writeFileSync(join(target, `${name}.opus.ivf`), opusFile(packets.slice(count, count * 2)));
}

await main();
