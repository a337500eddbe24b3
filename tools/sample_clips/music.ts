/*
 * Synthesises a loop of music from chords, a melody string and a seed, and returns it as raw
 * stereo samples. playTune creates one Loop, and the voices add themselves to its shared buffers
 * through Loop.add, each passing a function from time in seconds to a sample value. Voices only
 * sum up, so their order matters just for drums and noise, which draw from one random generator in
 * turn. finished has to run last, because it scales by the peak of the whole mix.
 */
import { randomNumbers } from './brush.ts';

export const soundRate = 48_000;
export const beatSeconds = 0.8;
const beats = 16;

export interface Tune {
  seed: number;
  /** One chord for every four beats, as MIDI notes. */
  chords: number[][];
  /** The melody as steps over the chords, in eighths. A dot is a rest. */
  melody: string;
  melodyVoice: 'keys' | 'lead' | 'bell';
  drums?: 'soft' | 'driving';
  /** The sound of rain or of a sizzling pan. */
  noise?: 'rain' | 'sizzle';
}

/** An audio loop. Notes that ring beyond its end continue at its start. */
class Loop {
  /**
   * 16 beats of 0.8 seconds at 48,000 samples a second make 614,400 samples per channel. Both
   * buffers below read this field, so it must stay above them.
   */
  readonly length = Math.round(beats * beatSeconds * soundRate);
  readonly left = new Float32Array(this.length);
  readonly right = new Float32Array(this.length);

  /**
   * Pan runs from -1 for left to 1 for right, and 0 leaves both channels at the plain value. The
   * callback is called once per sample with rising times, which lets addHiss and addNoise carry
   * state from one sample to the next.
   */
  add(beat: number, seconds: number, pan: number, sample: (time: number) => number): void {
    const start = Math.round(beat * beatSeconds * soundRate);
    const count = Math.round(seconds * soundRate);
    for (let index = 0; index < count; index++) {
      const value = sample(index / soundRate);
      // A note at beat 15 starts at sample 576,000, so whatever it plays after 0.8 seconds lands
      // from index 0 on.
      const place = (start + index) % this.length;
      this.left[place]! += value * (1 - pan);
      this.right[place]! += value * (1 + pan);
    }
  }
}

/** Renders 16-bit stereo samples. */
export function playTune(tune: Tune): Buffer {
  const loop = new Loop();
  const random = randomNumbers(tune.seed);
  for (const [bar, chord] of tune.chords.entries()) {
    for (const [voice, note] of chord.entries()) {
      // Each chord note enters 0.03 beats, or 24 ms, after the one before, like a strum. Four
      // notes spread from -0.24 to 0.24 in pan.
      addKeys(loop, bar * 4 + voice * 0.03, note, 0.085, voice * 0.16 - 0.24, 3.4);
      addPad(loop, bar * 4, note, 0.02, 0.3 - voice * 0.2);
    }
    addBass(loop, bar * 4, chord[0]! - 12, 1.9);
    addBass(loop, bar * 4 + 2.5, chord[0]! - 12, 1);
  }
  addMelody(loop, tune);
  if (tune.drums) addDrums(loop, tune.drums, random);
  if (tune.noise) addNoise(loop, tune.noise, random);
  return finished(loop);
}

function frequency(note: number): number {
  // Twelve notes double the frequency: 69 gives 440 Hz and 81 gives 880 Hz.
  return 440 * 2 ** ((note - 69) / 12);
}

function addKeys(loop: Loop, beat: number, note: number, volume: number, pan: number, seconds: number): void {
  const turn = 2 * Math.PI * frequency(note);
  loop.add(beat, seconds, pan, (time) => {
    // A 6 ms attack and a fade over the last 0.2 seconds bring both ends to zero, so the note
    // neither starts nor stops with a click.
    const shape = Math.min(1, time / 0.006) * Math.exp(-time * 1.5) * Math.min(1, (seconds - time) / 0.2);
    const bell = Math.sin(turn * 4 * time) * 0.35 * Math.exp(-time * 9);
    // The extra sines bend the phase and die away faster than the note, so it starts bright and
    // ends close to a pure tone.
    return Math.sin(turn * time + bell + Math.sin(turn * time) * 0.6 * Math.exp(-time * 3)) * shape * volume;
  });
}

function addPad(loop: Loop, beat: number, note: number, volume: number, pan: number): void {
  // The fade of 1.4 seconds begins just as the next bar does, so neighbouring pads overlap while
  // the new one swells.
  const seconds = 4 * beatSeconds + 1.4;
  const turn = 2 * Math.PI * frequency(note);
  loop.add(beat, seconds, pan, (time) => {
    const shape = Math.min(1, time / 1.2) * Math.min(1, (seconds - time) / 1.4);
    let value = 0;
    for (let partial = 1; partial <= 5; partial++) {
      value += (Math.sin(turn * 1.003 * partial * time) + Math.sin(turn * 0.997 * partial * time)) / partial ** 1.6;
    }
    return value * shape * volume;
  });
}

function addBass(loop: Loop, beat: number, note: number, lengthInBeats: number): void {
  const turn = 2 * Math.PI * frequency(note);
  const seconds = lengthInBeats * beatSeconds;
  loop.add(beat, seconds, 0, (time) => {
    const shape = Math.min(1, time / 0.015) * Math.exp(-time * 1.1) * Math.min(1, (seconds - time) / 0.06);
    return (Math.sin(turn * time) + 0.25 * Math.sin(turn * 2 * time)) * shape * 0.2;
  });
}

function addMelody(loop: Loop, { melody, melodyVoice, chords }: Tune): void {
  const steps = [...melody.replaceAll(' ', '')];
  for (const [index, step] of steps.entries()) {
    if (step === '.') continue;
    const beat = (index / steps.length) * beats;
    const chord = chords[Math.floor(beat / 4)]!;
    const degree = Number(step);
    // Degrees past the end of the chord climb by octaves. With four notes, degree 5 takes chord[1]
    // and adds 24.
    const note = chord[degree % chord.length]! + 12 * (1 + Math.floor(degree / chord.length));
    if (melodyVoice === 'lead') addLead(loop, beat, note);
    else if (melodyVoice === 'bell') addKeys(loop, beat, note + 12, 0.05, index % 2 ? 0.5 : -0.5, 1.6);
    else addKeys(loop, beat, note, 0.08, 0.15, 1.8);
  }
}

/** A voice between a flute and humming. */
function addLead(loop: Loop, beat: number, note: number): void {
  const turn = 2 * Math.PI * frequency(note);
  const seconds = 1.1;
  loop.add(beat, seconds, 0.05, (time) => {
    const shape = Math.min(1, time / 0.07) * Math.min(1, (seconds - time) / 0.5);
    const vibrato = Math.sin(2 * Math.PI * 5.2 * time) * 0.35 * Math.min(1, time * 2);
    const at = turn * time + vibrato;
    return (Math.sin(at) + 0.3 * Math.sin(2 * at) + 0.12 * Math.sin(3 * at)) * shape * 0.085;
  });
}

function addDrums(loop: Loop, kind: 'soft' | 'driving', random: () => number): void {
  const kicks = kind === 'driving' ? [0, 1, 2, 3] : [0, 1.5, 2.5];
  for (let bar = 0; bar < 4; bar++) {
    for (const at of kicks) {
      loop.add(bar * 4 + at, 0.28, 0, (time) => {
        // This is the integral of a frequency that falls from 138 Hz to 48 Hz. Multiplying a
        // changing frequency by the time would give a wrong pitch.
        const pitch = 48 * time + (90 / 26) * (1 - Math.exp(-time * 26));
        return Math.sin(2 * Math.PI * pitch) * Math.exp(-time * 13) * 0.42;
      });
    }
    for (const at of [1, 3]) addHiss(loop, bar * 4 + at, 0.16, 24, 0.11, 0.1, random);
    for (let eighth = 0; eighth < 8; eighth++) {
      addHiss(loop, bar * 4 + eighth / 2 + (eighth % 2) * 0.06, 0.05, 80, 0.05, -0.3, random);
    }
  }
}

/** Bright noise. The difference of neighbouring samples has no low frequencies. */
function addHiss(
  loop: Loop,
  beat: number,
  seconds: number,
  decay: number,
  volume: number,
  pan: number,
  random: () => number,
): void {
  let last = 0;
  loop.add(beat, seconds, pan, (time) => {
    const next = random() * 2 - 1;
    const value = next - last;
    last = next;
    return value * Math.exp(-time * decay) * volume;
  });
}

function addNoise(loop: Loop, kind: 'rain' | 'sizzle', random: () => number): void {
  const seconds = loop.length / soundRate;
  let smooth = 0;
  const softness = kind === 'rain' ? 0.16 : 0.6;
  loop.add(0, seconds, 0, (time) => {
    // Moves a fraction of the way to each new random value. The smaller fraction for rain damps
    // high frequencies more.
    smooth += (random() * 2 - 1 - smooth) * softness;
    // The noise fills the whole loop, so it fades at both ends to hide the seam.
    const edge = Math.min(1, time / 0.05, (seconds - time) / 0.05);
    return smooth * (kind === 'rain' ? 0.075 : 0.028) * edge;
  });
  const drops = kind === 'rain' ? 90 : 260;
  for (let drop = 0; drop < drops; drop++) {
    addHiss(loop, random() * beats, 0.02, 260, 0.02 + random() * 0.05, random() * 1.6 - 0.8, random);
  }
}

function finished({ left, right, length }: Loop): Buffer {
  // One peak for both channels keeps the balance between left and right.
  let loudest = 0;
  for (let index = 0; index < length; index++)
    loudest = Math.max(loudest, Math.abs(left[index]!), Math.abs(right[index]!));
  const samples = Buffer.alloc(length * 4);
  for (let index = 0; index < length; index++) {
    samples.writeInt16LE(Math.round((left[index]! / loudest) * 17_000), index * 4);
    samples.writeInt16LE(Math.round((right[index]! / loudest) * 17_000), index * 4 + 2);
  }
  return samples;
}
