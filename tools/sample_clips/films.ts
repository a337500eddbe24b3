import type { Tune } from './music.ts';

/** Which scene has which music. The names are also those of the files. */
export const films: { name: string; scene: string; tune: Tune }[] = [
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
];
