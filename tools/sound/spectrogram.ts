import { ffmpeg } from '../ffmpeg.ts';
import type { Recording } from './collection.ts';
import { decoded } from './ffmpeg_sound.ts';
import { energyAt } from './spectrum.ts';
import { type Stereo, sampleRate, secondsOf } from './stereo.ts';

const width = 700;
const height = 260;
const size = 4096;
const minFrequency = 50;
const maxFrequency = 16_000;
const lines = [100, 200, 1000, 3000, 6000, 10_000];

/** Draws the spectrograms of all sounds into one picture, two per row, with lines for seconds and pitches. */
export async function drawSpectrograms(sounds: readonly Recording[], file: string): Promise<void> {
  const columns = Math.min(2, sounds.length);
  const rows = Math.ceil(sounds.length / columns);
  const picture = Buffer.alloc(width * columns * height * rows * 3);
  for (const [index, sound] of sounds.entries()) {
    const [left, top] = [(index % columns) * width, Math.floor(index / columns) * height];
    draw(await decoded(sound.file), (x, y, colour) => {
      picture.set(colour, ((top + y) * width * columns + left + x) * 3);
    });
  }
  const labels = sounds.map(
    ({ name }, index) =>
      `drawtext=text=${name}:fontsize=20:fontcolor=white:x=${(index % columns) * width + 8}:y=${Math.floor(index / columns) * height + 6}`,
  );
  const raw = ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', `${width * columns}x${height * rows}`];
  await ffmpeg([...raw, '-i', '-', '-vf', labels.join(','), '-frames:v', '1', file], picture);
}

function draw(sound: Stereo, paint: (x: number, y: number, colour: number[]) => void): void {
  const middle = sound[0].map((sample, place) => sample + sound[1][place]!);
  const pitchAt = (y: number) => minFrequency * (maxFrequency / minFrequency) ** (1 - y / height);
  const secondsPerPixel = secondsOf(sound) / (width - 4);
  for (let x = 0; x < width - 4; x++) {
    const energy = energyAt(middle, x * secondsPerPixel * sampleRate, size);
    const newSecond = Math.floor(x * secondsPerPixel) !== Math.floor((x - 1) * secondsPerPixel);
    for (let y = 0; y < height - 4; y++) {
      const [from, to] = [pitchAt(y + 1), pitchAt(y)];
      const first = Math.round((from * size) / sampleRate);
      const last = Math.max(first, Math.floor((to * size) / sampleRate));
      const loudest = Math.max(...energy.subarray(first, last + 1));
      // A fixed scale, so that pictures can be compared.
      const strength = Math.min(1, Math.max(0, 1 + (10 * Math.log10(loudest + 1e-12) - 48) / 80));
      const marked = newSecond || lines.some((line) => line >= from && line < to);
      paint(x, y, colourOf(strength, marked ? 70 : 0));
    }
  }
}

/** From black through violet and orange to white. */
function colourOf(strength: number, least: number): number[] {
  const parts = [strength * 2.2 - 0.3, strength * 2 - 1, strength < 0.5 ? strength * 1.2 : 1.2 - strength * 1.6];
  return parts.map((part) => Math.max(least, Math.min(255, Math.round(part * 255))));
}
