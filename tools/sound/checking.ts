/*
 * Decodes finished audio files and compares their measurements with the goals in their recordings.
 * Loudness and peak come from a second ffmpeg run over the decoded samples, while harmony is
 * judged from the notes in the parts, not from the audio. A broken rule becomes a text in the
 * returned list and throws nothing, so the caller must look at that list. An empty list means that
 * no rule was broken.
 */
import { statSync } from 'node:fs';
import type { Recording } from './collection.ts';
import { decoded, measured } from './ffmpeg_sound.ts';
import { clashes, foreignNotes } from './harmony.ts';
import { bandEdges, bandsOf, clicks, endLevel, lostInMono, lostOnPhones, silentStart } from './measuring.ts';
import type { Part } from './mixing.ts';
import { secondsOf } from './stereo.ts';

/** Instruments without a definite pitch, which can't be out of key. */
const unpitched = /applause|drum|brush|taiko|snare/i;

/** Measures the finished files, and returns what is wrong. */
export async function checkSounds(sounds: readonly Recording[]): Promise<string[]> {
  const bands = bandEdges.slice(1).map((edge) => `<${edge / 1000}k`.padStart(5));
  console.log('name           s   KB   LUFS  dBTP  start  phone  mono |', ...bands, 'dB of the whole');
  const problems: string[] = [];
  // One file after another, so that the rows of the table appear in the order of `sounds`.
  for (const sound of sounds) problems.push(...(await problemsOf(sound)).map((text) => `${sound.name}: ${text}`));
  return problems;
}

async function problemsOf({ name, file, seconds, goal, parts, title }: Recording): Promise<string[]> {
  const sound = await decoded(file);
  const { peak, ...levels } = await measured(sound);
  // Short sounds have the goal `loudest` and songs have `whole`, so the same loudness rule serves
  // both.
  const level = levels[goal.by];
  const start = silentStart(sound);
  const bands = bandsOf(sound);
  const [phone, mono] = [lostOnPhones(sound), lostInMono(sound)];
  const end = endLevel(sound);
  const row = [
    name.padEnd(11),
    secondsOf(sound).toFixed(1).padStart(4),
    `${Math.round(statSync(file).size / 1000)}`.padStart(4),
    ...[level, peak].map((value) => value.toFixed(1).padStart(5)),
    `${start} ms`.padStart(6),
    ...[phone, mono].map((value) => value.toFixed(1).padStart(5)),
    '|',
    ...bands.map((band) => band.toFixed(0).padStart(5)),
  ];
  console.log(...row);
  // Decibels can't be added directly, so both bands become powers first. Two bands of -10 dB give
  // 0.1 + 0.1 = 0.2, which is about -6.99 dB and just breaks the limit of -7.
  const harsh = 10 * Math.log10(10 ** (bands[3]! / 10) + 10 ** (bands[4]! / 10));
  // The texts are built even for rules that hold, and dropped below. The limits themselves still
  // pass: with a goal of -16.5, a level of -17 is accepted and -17.1 is not.
  const rules: [broken: boolean, text: string][] = [
    [Math.abs(level - goal.loudness) > 0.5, `${level.toFixed(1)} LUFS instead of ${goal.loudness}`],
    [peak > -1.5, `peaks reach ${peak.toFixed(1)} dBTP`],
    [Math.abs(secondsOf(sound) - seconds) > 0.06, `lasts ${secondsOf(sound).toFixed(2)} s instead of ${seconds}`],
    [start > (title ? 100 : 20), `begins ${start} ms late`],
    [end > -65, `ends at ${end.toFixed(0)} dB instead of in silence`],
    [harsh > -7, `is harsh: ${harsh.toFixed(0)} dB of it between 2.5 and 10 kHz`],
    [phone > 6, `loses ${phone.toFixed(1)} dB on a phone`],
    [mono > 2.5, `loses ${mono.toFixed(1)} dB in mono`],
  ];
  const score = parts.flatMap(scoreOf);
  return [
    ...rules.flatMap(([broken, text]) => (broken ? [text] : [])),
    ...new Set(clicks(sound).map((time) => `clicks at ${time.toFixed(2)} s`)),
    // Gifts and signals must use the same key, because they can sound together.
    ...(title ? [] : foreignNotes(score)),
    ...clashes(score),
  ];
}

function scoreOf(part: Part) {
  // Noises have no notes to check. The pattern matches anywhere and in any case, so it also covers
  // `jazzDrums` and `marchingSnare`, but not `timpani`.
  if (!('notes' in part) || unpitched.test(part.instrument)) return [];
  // Notes count from the start of their part. Adding `at` puts the parts on one clock, which
  // `clashes` needs to compare them: a note at 0.5 in a part at 2 becomes 2.5.
  return part.notes.map((note) => ({ ...note, start: note.start + (part.at ?? 0) }));
}
