import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { gifts } from '../gifts/gift_catalog.ts';

const folderOf = (name: string) => fileURLToPath(new URL(`./${name}/`, import.meta.url));
const soundsIn = (folder: string) => readdirSync(folder).filter((name) => name.endsWith('.mp3'));

/** MP3 bitrates in kbit/s, by their index in the frame header. The files have a constant bitrate. */
const rates = [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320];

function secondsOf(file: Buffer): number {
  expect(file.readUInt16BE(0), 'the header of an MP3 frame').toBe(0xfffb);
  return (file.length * 8) / (rates[file[2]! >> 4]! * 1000);
}

test('every gift has a sound that the app accepts', () => {
  const folder = folderOf('../gifts/art');
  expect(soundsIn(folder).sort()).toEqual(gifts.map(({ id }) => `${id}.mp3`).sort());
  for (const name of soundsIn(folder)) {
    const file = readFileSync(folder + name);
    expect(file.length, name).toBeLessThanOrEqual(3 * 1024 * 1024);
    expect(secondsOf(file), name).toBeGreaterThan(1);
  }
});

test('the music catalog has the name and length of every track', () => {
  const folder = folderOf('music');
  const catalog: { file: string; durationMs: number }[] = JSON.parse(readFileSync(`${folder}catalog.json`, 'utf8'));
  expect(catalog.map(({ file }) => file).sort()).toEqual(soundsIn(folder).sort());
  for (const { file, durationMs } of catalog) {
    expect(Math.abs(secondsOf(readFileSync(folder + file)) - durationMs / 1000), file).toBeLessThan(0.2);
  }
});
