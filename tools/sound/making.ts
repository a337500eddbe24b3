import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { musicCatalog, type Recording } from './collection.ts';
import { writeMp3 } from './ffmpeg_sound.ts';
import { faded, master } from './mastering.ts';
import { mix } from './mixing.ts';

export async function make({ name, file, seconds, fade, goal, kilobits, parts }: Recording): Promise<void> {
  const finished = master(faded(await mix(parts, seconds), fade), goal);
  mkdirSync(dirname(file), { recursive: true });
  await writeMp3(faded(finished, 0.01), file, kilobits);
  console.log(`${name}: ${seconds.toFixed(1)} s, ${Math.round(statSync(file).size / 1000)} KB`);
}

/** Writes the music catalog that the back-end offers to hosts of audio rooms. */
export function writeMusicCatalog(recordings: readonly Recording[]): void {
  const music = recordings.flatMap(({ name, title, seconds }) =>
    title ? [{ file: `${name}.mp3`, title, artist: 'Orvik', durationMs: Math.round(seconds * 1000) }] : [],
  );
  mkdirSync(dirname(musicCatalog), { recursive: true });
  writeFileSync(musicCatalog, `${JSON.stringify(music, null, 2)}\n`);
}
