import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { fromRaw } from './ffmpeg_sound.ts';
import { midiFile } from './midi.ts';
import type { Note } from './notes.ts';
import { type Stereo, sampleRate } from './stereo.ts';

export const soundFont = '/usr/share/sounds/sf3/MuseScore_General_Full.sf3';

/** Bank and program in the sound font. */
const instruments = {
  piano: [8, 0],
  electricPiano: [0, 4],
  celesta: [0, 8],
  glockenspiel: [0, 9],
  musicBox: [0, 10],
  vibraphone: [0, 11],
  marimba: [0, 12],
  tubularBells: [0, 14],
  churchBell: [8, 14],
  nylonGuitar: [0, 24],
  steelGuitar: [0, 25],
  jazzGuitar: [0, 26],
  doubleBass: [0, 32],
  electricBass: [0, 33],
  cello: [0, 42],
  tremoloStrings: [0, 44],
  pizzicato: [0, 45],
  harp: [0, 46],
  timpani: [0, 47],
  quickStrings: [0, 48],
  strings: [0, 49],
  choir: [0, 52],
  humming: [0, 53],
  trumpet: [0, 56],
  trombone: [0, 57],
  mutedTrumpet: [0, 59],
  horns: [0, 60],
  saxophone: [0, 66],
  clarinet: [0, 71],
  flute: [0, 73],
  kalimba: [0, 108],
  taiko: [0, 116],
  applause: [0, 126],
  bassDrum: [8, 116],
  drums: [128, 8],
  jazzDrums: [128, 32],
  brushes: [128, 40],
  orchestraDrums: [128, 48],
  marchingSnare: [128, 56],
} as const satisfies Record<string, readonly [bank: number, program: number]>;

export type Instrument = keyof typeof instruments;

const cache = fileURLToPath(new URL('../../node_modules/.cache/sound/', import.meta.url));
/** Seconds in which the last note fades. */
const ringing = 4;
const run = promisify(execFile);

/** Renders the notes. The result is cached, because most parts stay the same while a sound is edited. */
export async function playNotes(instrument: Instrument, notes: readonly Note[]): Promise<Stereo> {
  const [bank, program] = instruments[instrument];
  const midi = midiFile(notes, bank, program);
  const file = join(cache, createHash('sha256').update(midi).digest('hex'));
  if (!existsSync(file)) {
    mkdirSync(cache, { recursive: true });
    writeFileSync(`${file}.mid`, midi);
    // Turns off the synthesiser's own reverb and chorus, because all sounds share the one in `hall.ts`.
    const quiet = ['-ni', '-q', '-R0', '-C0', '-g0.6', `-r${sampleRate}`, '-o', 'synth.dynamic-sample-loading=1'];
    const raw = ['-T', 'raw', '-O', 'float', '-F', `${file}.part`];
    await run('fluidsynth', [...quiet, ...raw, soundFont, `${file}.mid`]);
    rmSync(`${file}.mid`);
    renameSync(`${file}.part`, file);
  }
  // Cuts the end, because some drums are rendered much longer than they sound.
  const end = Math.max(...notes.map((note) => note.start + note.seconds));
  const bytesOfMoment = 8;
  return fromRaw((await readFile(file)).subarray(0, Math.round((end + ringing) * sampleRate) * bytesOfMoment));
}
