import type { Curve } from './curve.ts';
import { type Band, equalised } from './equaliser.ts';
import { inHall } from './hall.ts';
import { type Instrument, playNotes } from './instruments.ts';
import { loudness } from './loudness.ts';
import type { Note } from './notes.ts';
import { fromDecibels, reshape, type Stereo, sampleRate, silence } from './stereo.ts';

interface Place {
  /** Seconds until the part starts. */
  at?: number;
  /** Decibels relative to the leading part. All parts are normalised to the same loudness first. */
  level?: number;
  /** Decibels of the part's reverb. */
  hall?: number;
  /** The stereo position: -1 is left, 1 is right. */
  side?: number;
  /** The volume over time, like breath or bowing. */
  swell?: Curve;
  tone?: readonly Band[];
}

interface PlayedPart extends Place {
  instrument: Instrument;
  notes: readonly Note[];
  /** The playback speed: a cymbal at a third of its speed sounds like a gong. */
  speed?: number;
}

interface MadePart extends Place {
  /** Generated sounds that aren't instruments: air, engines, flames. */
  noise: () => Stereo;
}

export type Part = PlayedPart | MadePart;

const usualHall = -12;
/** The loudness of a mix's leading part, in LUFS. */
const deskLevel = -20;
const silent = -80;

export async function mix(parts: readonly Part[], seconds: number): Promise<Stereo> {
  const dry = silence(seconds);
  const heardByHall = silence(seconds);
  for (const part of parts) {
    const sound = await soundOf(part);
    const own = loudness(sound).loudest;
    if (own < silent) throw new Error(`Nothing is heard of a part: ${JSON.stringify(part)}`);
    const volume = fromDecibels((part.level ?? 0) + deskLevel - own);
    const start = Math.round((part.at ?? 0) * sampleRate);
    add(dry, sound, start, volume);
    add(heardByHall, sound, start, volume * fromDecibels(part.hall ?? usualHall));
  }
  add(dry, inHall(heardByHall), 0, 1);
  return dry;
}

async function soundOf(part: Part): Promise<Stereo> {
  let sound = 'noise' in part ? part.noise() : await playNotes(part.instrument, part.notes);
  if ('speed' in part && part.speed) sound = slowed(sound, part.speed);
  if (part.tone) sound = equalised(sound, part.tone);
  const angle = (((part.side ?? 0) + 1) * Math.PI) / 4;
  const balance = [Math.cos(angle) * Math.SQRT2, Math.sin(angle) * Math.SQRT2];
  return reshape(sound, (sample, time, side) => sample * balance[side]! * (part.swell?.(time) ?? 1));
}

function slowed(sound: Stereo, speed: number): Stereo {
  const side = (samples: Float32Array) =>
    new Float32Array(samples.length / speed).map((_, index) => {
      const place = Math.floor(index * speed);
      const [one, next] = [samples[place]!, samples[place + 1] ?? 0];
      return one + (index * speed - place) * (next - one);
    });
  return [side(sound[0]), side(sound[1])];
}

function add(target: Stereo, sound: Stereo, start: number, volume: number): void {
  for (const side of [0, 1] as const) {
    const end = Math.min(sound[side].length, target[side].length - start);
    for (let place = 0; place < end; place++) target[side][start + place]! += sound[side][place]! * volume;
  }
}
