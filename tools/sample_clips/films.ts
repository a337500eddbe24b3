/*
 * Lists the sample films as plain data, with nothing computed here. An entry ties a file name to
 * the scene that is drawn and to the tune that accompanies it, so a film is added or changed
 * without touching any logic. Tunes share one shape: four chords of four rising numbers, and a
 * melody written as groups of four characters, either digits or dots. Drums, noise and the moment
 * of the cover are left out where a film doesn't set them.
 */
import type { Tune } from './music.ts';

/**
 * Not exported: other modules get the type through `films`. `name` has to stay unique, or two
 * films would share their files.
 */
interface Film {
  /** Also used for the file names. */
  name: string;
  /**
   * Any string compiles here, so a misspelt scene isn't noticed by the type checker. In this list
   * it is `name` in camel case: `living_room` goes with `livingRoom`.
   */
  scene: string;
  /** The moment for the cover, from 0 to 1. */
  cover?: number;
  /**
   * Checked against `Tune`, so an unknown field in a tune below fails to compile.
   */
  tune: Tune;
}

/**
 * Every tune has a seed of its own, from 1 to 11 in the order of the list. Melodies have 8 groups,
 * or 16 in the two films with driving drums, `neon_race` and `bubble_game`; the spaces between
 * groups make them easy to count. Only `ink_flowers` names its cover, at 0.74 of the film, so code
 * that reads `cover` must handle `undefined`.
 */
export const films: Film[] = [
  {
    name: 'living_room',
    scene: 'livingRoom',
    tune: {
      seed: 1,
      chords: [
        [53, 57, 60, 64],
        [52, 55, 59, 62],
        [50, 53, 57, 60],
        [48, 52, 55, 59],
      ],
      melody: '3... 2.1. ..2. .... 3.2. 1... ..0. ..1.',
      melodyVoice: 'keys',
      drums: 'soft',
    },
  },
  {
    name: 'study_corner',
    scene: 'studyCorner',
    tune: {
      seed: 2,
      chords: [
        [50, 54, 57, 61],
        [47, 50, 54, 57],
        [55, 59, 62, 66],
        [57, 61, 64, 67],
      ],
      melody: '..2. 3... ..4. 3.2. ..1. 2... 3... ....',
      melodyVoice: 'bell',
    },
  },
  {
    name: 'music_stage',
    scene: 'musicStage',
    tune: {
      seed: 3,
      chords: [
        [57, 60, 64, 67],
        [53, 57, 60, 64],
        [48, 52, 55, 59],
        [55, 59, 62, 65],
      ],
      melody: '2.3. 4..3 2... 3.2. 4..3 2.1. 2... 3...',
      melodyVoice: 'lead',
      drums: 'soft',
    },
  },
  {
    name: 'neon_race',
    scene: 'neonRace',
    tune: {
      seed: 4,
      chords: [
        [45, 52, 57, 60],
        [41, 48, 53, 57],
        [48, 52, 55, 60],
        [43, 50, 55, 59],
      ],
      melody: '0123 4321 0123 4321 0123 4321 0123 5432 0123 4321 0123 4321 0123 4321 0123 5432',
      melodyVoice: 'bell',
      drums: 'driving',
    },
  },
  {
    name: 'kitchen',
    scene: 'kitchen',
    tune: {
      seed: 5,
      chords: [
        [48, 52, 57, 62],
        [50, 54, 57, 60],
        [50, 53, 57, 60],
        [43, 50, 53, 59],
      ],
      melody: '4..3 ..2. 3..2 ..1. 4..3 ..4. 3... ....',
      melodyVoice: 'keys',
      noise: 'sizzle',
    },
  },
  {
    name: 'night_drive',
    scene: 'nightDrive',
    tune: {
      seed: 6,
      chords: [
        [49, 52, 56, 59],
        [45, 49, 52, 56],
        [52, 56, 59, 63],
        [47, 51, 54, 57],
      ],
      melody: '3... .... 4... 2... 3... .... ..4. 5...',
      melodyVoice: 'lead',
      drums: 'soft',
      noise: 'rain',
    },
  },
  {
    name: 'terrace',
    scene: 'terrace',
    tune: {
      seed: 7,
      chords: [
        [55, 59, 62, 66],
        [52, 55, 59, 62],
        [48, 52, 55, 59],
        [50, 54, 57, 60],
      ],
      melody: '2..3 ..4. 3... 2... 1..2 ..3. 2... ....',
      melodyVoice: 'bell',
      drums: 'soft',
    },
  },
  {
    name: 'piano_bar',
    scene: 'pianoBar',
    tune: {
      seed: 8,
      chords: [
        [50, 53, 57, 60],
        [43, 50, 53, 59],
        [48, 52, 55, 59],
        [45, 49, 52, 55],
      ],
      melody: '4.32 ..1. 3.21 ..2. 4.34 ..5. 3.2. 1...',
      melodyVoice: 'keys',
    },
  },
  {
    name: 'bubble_game',
    scene: 'bubbleGame',
    tune: {
      seed: 9,
      chords: [
        [48, 55, 60, 64],
        [53, 57, 60, 65],
        [55, 59, 62, 67],
        [48, 55, 60, 64],
      ],
      melody: '2.3. 4.3. 2.1. 2... 3.4. 5.4. 3.2. 3... 2.3. 4.3. 2.1. 2... 4.3. 2.1. 0... ....',
      melodyVoice: 'bell',
      drums: 'driving',
    },
  },
  {
    name: 'moon_sea',
    scene: 'moonSea',
    tune: {
      seed: 10,
      chords: [
        [45, 52, 57, 59],
        [41, 48, 52, 57],
        [48, 52, 55, 62],
        [43, 50, 55, 57],
      ],
      melody: '3... .... ..2. .... 3... .... ..4. ....',
      melodyVoice: 'keys',
      noise: 'rain',
    },
  },
  {
    name: 'ink_flowers',
    scene: 'inkFlowers',
    cover: 0.74,
    tune: {
      seed: 11,
      chords: [
        [52, 56, 59, 63],
        [49, 52, 56, 59],
        [45, 49, 52, 56],
        [47, 51, 54, 57],
      ],
      melody: '1.2. 3... 2.3. 4... 3.2. 1... 2... ....',
      melodyVoice: 'keys',
    },
  },
];
