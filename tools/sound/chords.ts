import { pitchOf } from './notes.ts';

/** Semitones above the root. */
const kinds: Record<string, number[]> = {
  '': [0, 4, 7],
  add9: [0, 2, 4, 7],
  maj7: [0, 4, 7, 11],
  maj9: [0, 2, 4, 7, 11],
  '6/9': [0, 2, 4, 7, 9],
  m7: [0, 3, 7, 10],
  m9: [0, 2, 3, 7, 10],
  m6: [0, 3, 7, 9],
  '13': [0, 2, 4, 9, 10],
  '9sus': [0, 2, 5, 7, 10],
};

export interface Chord {
  /** Pitch classes from 0 (C) to 11 (B). */
  root: number;
  bass: number;
  tones: number[];
  /** In beats from the start of the chords. */
  beat: number;
  beats: number;
}

/**
 * Parses chords such as 'Gmaj9 | Em9 A13': bars of four beats, divided among their chords. 'D/F#' has another bass
 * note.
 */
export function chordsOf(text: string): Chord[] {
  return text.split('|').flatMap((bar, index) => {
    const names = bar.trim().split(/\s+/);
    const beats = 4 / names.length;
    return names.map((name, place) => ({ ...chordNamed(name), beat: index * 4 + place * beats, beats }));
  });
}

function chordNamed(name: string): Pick<Chord, 'root' | 'bass' | 'tones'> {
  const [, letter, kind, bass] = /^([A-G]#?)(.*?)(?:\/([A-G]#?))?$/.exec(name) ?? [];
  const steps = kinds[kind ?? '?'];
  if (!letter || !steps) throw new Error(`No such chord: ${name}`);
  const root = pitchOf(`${letter}0`) % 12;
  return { root, bass: bass ? pitchOf(`${bass}0`) % 12 : root, tones: steps.map((step) => (root + step) % 12) };
}

/** Chooses a voicing of four notes for each chord, so that each voice moves as little as possible. */
export function voicingsOf(chords: readonly Chord[], lowest: number, highest: number): number[][] {
  const voicings: number[][] = [];
  for (const chord of chords) {
    const last = voicings.at(-1);
    const cost = (voicing: readonly number[]) => unrest(voicing, (lowest + highest) / 2) + way(last, voicing);
    const possible = spread(fourTones(chord), lowest, highest);
    voicings.push(possible.reduce((best, voicing) => (cost(voicing) < cost(best) ? voicing : best)));
  }
  return voicings;
}

/** The bass plays the root, so chords of five tones omit it. Chords of three tones repeat it. */
function fourTones({ root, tones }: Chord): number[] {
  if (tones.length === 3) return [...tones, root];
  return tones.length === 5 ? tones.filter((tone) => tone !== root) : tones;
}

function spread(tones: readonly number[], lowest: number, highest: number): number[][] {
  const pitches = Array.from({ length: highest - lowest + 1 }, (_, index) => lowest + index);
  return tones
    .reduce<number[][]>(
      (voicings, tone) =>
        voicings.flatMap((voicing) =>
          pitches
            .filter((pitch) => pitch % 12 === tone && !voicing.includes(pitch))
            .map((pitch) => [...voicing, pitch]),
        ),
      [[]],
    )
    .map((voicing) => voicing.sort((one, other) => one - other));
}

/** Rates a voicing. Semitones, gaps and distance from the middle of the range make it worse. */
function unrest(voicing: readonly number[], middle: number): number {
  const gaps = voicing.slice(1).map((pitch, index) => pitch - voicing[index]!);
  const rubbing = gaps.filter((gap) => gap === 1).length * 15 + (gaps.at(-1)! < 3 ? 2 : 0);
  const ninths = voicing.filter((pitch) => voicing.includes(pitch + 13)).length * 15;
  const holes = gaps.reduce((sum, gap) => sum + Math.max(0, gap - 8), 0);
  const centre = voicing.reduce((sum, pitch) => sum + pitch, 0) / voicing.length;
  return rubbing + ninths + holes + Math.abs(centre - middle) * 0.6;
}

function way(from: readonly number[] | undefined, to: readonly number[]): number {
  return from ? to.reduce((sum, pitch, voice) => sum + Math.abs(pitch - from[voice]!), 0) : 0;
}
