import { randomNumbers } from '../sample_clips/brush.ts';
import { type Chord, chordsOf, voicingsOf } from './chords.ts';
import type { Part } from './mixing.ts';
import { type Note, pitchOf } from './notes.ts';
import type { Player, Section, Song } from './song.ts';

const beatsOfBar = 4;
/** The tempo slows down over the last beats. */
const slowingBeats = 8;
const forces: Record<string, number> = { X: 1, x: 0.78, o: 0.55, R: 1, r: 0.75, F: 0.9, f: 0.7, O: 0.85, A: 0.75 };

/** A note before its timing and force are humanised. */
interface Written {
  beat: number;
  beats: number;
  pitch: number;
  force: number;
  /** Seconds after the beat, because the strings of a chord are played one after another. */
  after?: number;
}

/** Returns the parts of all players with humanised notes. */
export function perform(song: Song): (Part & { notes: Note[] })[] {
  return Object.entries(song.players).map(([name, player], index) => {
    let start = 0;
    const written = song.sections.flatMap((section) => {
      const notes = writtenNotes(player, section, section.plays[name]);
      const moved = notes.map((note) => ({ ...note, beat: note.beat + start }));
      start += beatsOf(section);
      return moved;
    });
    const { instrument, level, side, hall, tone } = player;
    return { instrument, level, side, hall, tone, notes: played(written, player, song, song.seed + index) };
  });
}

/** The length in seconds, including the time in which the last chord fades. */
export function secondsOfSong(song: Song): number {
  return Math.ceil(secondsAt(beatsOfSong(song), song) + 2.5);
}

function beatsOfSong({ sections }: Song): number {
  return sections.reduce((sum, section) => sum + beatsOf(section), 0);
}

function beatsOf({ chords }: Section): number {
  return chords.split('|').length * beatsOfBar;
}

/** Converts a beat to seconds, with the swing of short notes and the slower end. */
function secondsAt(beat: number, song: Song): number {
  const { beatsPerMinute, swing, shortNote } = song;
  const pair = 2 * shortNote;
  const inside = (beat / pair) % 1;
  const swung = inside < 0.5 ? inside * 2 * swing : swing + (inside - 0.5) * 2 * (1 - swing);
  const slowing = Math.max(0, beat - (beatsOfSong(song) - slowingBeats)) / slowingBeats;
  return (((Math.floor(beat / pair) + swung) * pair + 1.4 * slowing ** 2) * 60) / beatsPerMinute;
}

function writtenNotes(player: Player, section: Section, plays: string | undefined): Written[] {
  if (!plays) return [];
  if (player.role === 'tune') return tune(plays, beatsOf(section));
  const chords = chordsOf(section.chords);
  const [lowest, highest] = (player.range ?? ['E3', 'B4']).map(pitchOf) as [number, number];
  const voicings = player.role === 'chords' ? voicingsOf(chords, lowest, highest) : [];
  return strokes(plays, beatsOf(section)).flatMap(({ sign, beat, beats, step }) => {
    const force = forces[sign] ?? 0.8;
    if (typeof player.role === 'number') return [{ beat, beats: beatsOfBar, pitch: player.role, force }];
    const place = chords.findLastIndex((chord) => chord.beat <= beat + 1e-6);
    const chord = chords[place]!;
    const inChord = Math.min(beats, Math.max(step, chord.beat + chord.beats - beat));
    if (player.role === 'bass') {
      const next = chords[(place + 1) % chords.length]!;
      return [{ beat, beats: inChord, pitch: bassNote(sign, chord, next, lowest), force }];
    }
    // A note just before a chord change already uses the new chord.
    const early = chord.beat + chord.beats - beat <= step && beats > step ? 1 : 0;
    const voicing = voicings[Math.min(place + early, voicings.length - 1)]!;
    if (/\d/.test(sign)) return [{ beat, beats: inChord, pitch: voicing[Number(sign) - 1]!, force }];
    const gap = (player.strum ?? 6) / 1000;
    const length = early ? beats : inChord;
    return voicing.map((pitch, voice) => ({ beat, beats: length, pitch, force, after: voice * gap }));
  });
}

function tune(text: string, beats: number): Written[] {
  let beat = 0;
  const notes = text.split(/[\s|]+/).flatMap((word) => {
    const [name, length] = word.split(':');
    const start = beat;
    beat += Number(length);
    return name === '-'
      ? []
      : [{ beat: start, beats: Number(length), pitch: pitchOf(name!), force: isOffBeat(start) ? 0.85 : 0.95 }];
  });
  if (beat !== beats) throw new Error(`A tune of ${beat} beats for ${beats}: ${text.slice(0, 40)}…`);
  return notes;
}

/** Notes between the beats are softer. */
const isOffBeat = (beat: number) => beat % 1 !== 0;

/** Parses a pattern, which is repeated for each bar. Each sign has the time until the next one. */
function strokes(text: string, beats: number) {
  const bars = text.split('|').map((bar) => bar.replaceAll(' ', ''));
  const step = beatsOfBar / bars[0]!.length;
  const signs = Array.from({ length: beats / beatsOfBar }, (_, bar) => bars[bar % bars.length]).join('');
  return [...signs].flatMap((sign, index) => {
    if (sign === '-' || sign === '.') return [];
    const ringing = /^-*/.exec(signs.slice(index + 1))![0].length;
    return [{ sign, beat: index * step, beats: (1 + ringing) * step, step }];
  });
}

function bassNote(sign: string, chord: Chord, next: Chord, lowest: number): number {
  const inRange = (tone: number) => lowest + ((((tone - lowest) % 12) + 12) % 12);
  const root = inRange(chord.bass);
  if (sign === 'O') return root + 12;
  if (/f/i.test(sign)) return inRange(chord.root + 7);
  if (sign !== 'A') return root;
  const goal = inRange(next.bass);
  const side = goal > root ? -1 : 1;
  return [2, 1].map((step) => goal + side * step).find((pitch) => chord.tones.includes(pitch % 12)) ?? goal + side * 2;
}

/** Humanises the notes: small variations of tempo, timing and force, and dynamics over eight bars. */
function played(written: Written[], { force, late = 0 }: Player, song: Song, seed: number): Note[] {
  const random = randomNumbers(seed);
  const spread = (width: number) => width * (random() + random() - 1);
  let drift = 0;
  return written.map((note) => {
    drift = 0.9 * drift + spread(0.003);
    const start = secondsAt(note.beat, song) + late / 1000 + drift + spread(0.005) + (note.after ?? 0);
    const phrase = 1 + 0.07 * Math.sin(Math.PI * ((note.beat / 32) % 1)) - (isOffBeat(note.beat) ? 0.05 : 0);
    const end = secondsAt(note.beat + note.beats, song) + late / 1000;
    return {
      start: Math.max(0, start + 0.05),
      seconds: Math.max(0.06, end - start + 0.03),
      pitch: note.pitch,
      force: Math.min(1, force * note.force * phrase * (1 + spread(0.1))),
    };
  });
}
