import { soundRate, waveOf } from './wave.ts';

/** Half a bar of a slow bossa nova, in seconds. */
const beat = 0.46;
const ringing = 2.6;

/**
 * The bass and upper strings of each bar's chord, in semitones above 55 Hz. The progression starts and ends in G major.
 */
const chords = [
  { bass: [10, 17], strings: [21, 26, 29] },
  { bass: [7, 14], strings: [22, 26, 29] },
  { bass: [12, 19], strings: [22, 27, 31] },
  { bass: [17, 12], strings: [21, 27, 31] },
  { bass: [10, 17], strings: [21, 26, 29, 36] },
];
/** When the upper strings are played in a bar, in beats. */
const strokes = [0, 0.75, 1.5, 2.5, 3.25];

export const guitarDuration = Math.round((chords.length - 1) * 4 * beat * 1000 + ringing * 1000);

/** Generates a few bars of guitar music as a sample voice note. */
export function guitarRecording(): Buffer {
  const sound = new Float32Array(Math.floor((guitarDuration / 1000) * soundRate));
  const noise = steadyNoise();
  for (const [bar, { bass, strings }] of chords.entries()) {
    const start = bar * 4 * beat;
    const isLast = bar === chords.length - 1;
    pluck(sound, noise, start, bass[0]!, 0.4);
    if (!isLast) pluck(sound, noise, start + 2 * beat, bass[1]!, 0.34);
    for (const [index, stroke] of (isLast ? [0] : strokes).entries()) {
      for (const [string, note] of strings.entries()) {
        // A player's fingers don't pluck all strings at exactly the same time.
        pluck(sound, noise, start + stroke * beat + string * (isLast ? 0.05 : 0.007), note, index % 2 ? 0.16 : 0.22);
      }
    }
  }
  return waveOf(sound);
}

/**
 * Karplus-Strong synthesis: a burst of noise circulates in a loop as long as the tone's period, and is damped on each
 * pass.
 */
function pluck(sound: Float32Array, noise: () => number, at: number, note: number, loudness: number): void {
  const wave = soundRate / (55 * 2 ** (note / 12));
  const loop = Float32Array.from({ length: Math.floor(wave - 0.6) }, noise);
  // Removes the highest frequencies, like a soft fingertip.
  for (let pass = 0; pass < 2; pass += 1) {
    for (let index = 1; index < loop.length; index += 1) loop[index] = (loop[index]! + loop[index - 1]!) / 2;
  }
  // Damping delays by half a sample. An all-pass filter adds the rest of the delay that the exact pitch needs.
  const missing = wave - 0.5 - loop.length;
  const tuning = (1 - missing) / (1 + missing);
  let last = 0;
  let softened = 0;
  let tuned = 0;
  const first = Math.floor(at * soundRate);
  const end = Math.min(sound.length, first + Math.floor(ringing * soundRate));
  for (let place = first, index = 0; place < end; place += 1, index = (index + 1) % loop.length) {
    const now = loop[index]!;
    sound[place]! += now * loudness * Math.min(1, (end - place) / 2400);
    const soft = (now + last) / 2;
    tuned = tuning * soft + softened - tuning * tuned;
    softened = soft;
    last = now;
    loop[index] = 0.996 * tuned;
  }
}

/** Seeded noise, so that the recording is the same at every start. */
function steadyNoise(): () => number {
  let state = 7;
  return () => {
    state = (state * 16_807) % 2_147_483_647;
    return (state / 2_147_483_647) * 2 - 1;
  };
}
