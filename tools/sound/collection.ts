/*
 * Builds the list of recordings by importing the modules in three folders and adding a path,
 * length, fade and loudness goal to their parts. Gifts take their length from the animation's
 * timing, signals state their own, and songs have theirs calculated. Gifts and signals go through
 * `short`, which aims at the loudest moment, while songs aim at the loudness of the whole.
 */
import { readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { timing } from '../art/timing.ts';
import { perform, secondsOfSong } from './band.ts';
import { type GiftSound, loudnessOf } from './gift_sound.ts';
import type { Goal } from './mastering.ts';
import type { Part } from './mixing.ts';
import type { SignalSound } from './signal_sound.ts';
import type { Song } from './song.ts';
import { clearTone, roomForVoices } from './tones.ts';

/** An audio file and its parts. */
export interface Recording {
  name: string;
  file: string;
  /**
   * The intended length, which `checkSounds` compares with the finished file.
   */
  seconds: number;
  /** The length of the fade-out in seconds. */
  fade: number;
  goal: Goal;
  kilobits: number;
  parts: readonly Part[];
  /** Only for music. */
  title?: string;
}

/** Every file in the folders `gifts`, `signals` and `music` makes one recording with the same name. */
export async function recordings(): Promise<Recording[]> {
  const gifts = await modulesOf<{ sound: GiftSound }>('gifts');
  const signals = await modulesOf<{ sound: SignalSound }>('signals');
  const songs = await modulesOf<{ song: Song }>('music');
  return [
    ...gifts.map(({ name, sound: { weight, parts } }) => {
      // As long as the gift's animation, because the app stops both together.
      const seconds = secondsOf(name);
      return short(name, `backend/gifts/art/${name}.mp3`, seconds, loudnessOf[weight], parts);
    }),
    ...signals.map(({ name, sound: { seconds, loudness, parts } }) =>
      short(name, `public/assets/orvik/sounds/${name}.mp3`, seconds, loudness, parts),
    ),
    ...songs.map(({ name, song }) => ({
      name,
      title: song.title,
      file: pathOf(`${musicFolder}${name}.mp3`),
      seconds: secondsOfSong(song),
      fade: 2,
      goal: { by: 'whole', loudness: -20, tone: roomForVoices } as const,
      kilobits: 112,
      parts: perform(song),
    })),
  ];
}

/**
 * Must stay above `musicCatalog`, which reads it while this module loads.
 */
const musicFolder = 'backend/lives/music/';

export const musicCatalog = pathOf(`${musicFolder}catalog.json`);

/**
 * The fade takes a quarter of the sound, up to 0.7 s: a sound of 2 s fades for 0.5 s, and from 2.8
 * s on the fade stays at 0.7 s.
 */
function short(name: string, file: string, seconds: number, loudness: number, parts: readonly Part[]): Recording {
  const goal = { by: 'loudest', loudness, tone: clearTone } as const;
  return { name, file: pathOf(file), seconds, fade: Math.min(0.7, seconds / 4), goal, kilobits: 160, parts };
}

async function modulesOf<Module>(folder: string): Promise<(Module & { name: string })[]> {
  // Sorted, so that the order doesn't depend on the file system. `Promise.all` keeps this order
  // even if a later module loads first.
  const files = readdirSync(new URL(`${folder}/`, import.meta.url)).sort();
  // Whatever lies in the folder is imported, and the cast checks nothing at run time, so a module
  // without the expected export fails only where it is used. Underscores become hyphens: `a_b.ts`
  // is named `a-b`.
  return Promise.all(
    files.map(async (file) => ({
      name: file.replace('.ts', '').replaceAll('_', '-'),
      ...((await import(`./${folder}/${file}`)) as Module),
    })),
  );
}

/**
 * The key in `timing` must equal the name with hyphens. One gift without an entry makes
 * `recordings` fail as a whole.
 */
function secondsOf(gift: string): number {
  const found = new Map<string, { seconds: number }>(Object.entries(timing)).get(gift);
  if (!found) throw new Error(`tools/art/timing.ts doesn't know the gift ${gift}`);
  return found.seconds;
}

function pathOf(file: string): string {
  // Resolved from this module's folder, two levels below the root, so the working directory
  // doesn't matter.
  return fileURLToPath(new URL(`../../${file}`, import.meta.url));
}
