import { soundRate, waveOf } from './wave.ts';

/** Half a bar of a slow bossa nova, in seconds. */
const beat = 0.46;
const ringing = 2.6;

/** Bass and upper strings of each bar's chord, in half tones above 55 Hz: round from G major and home again. */
const chords = [
  { bass: [10, 17], strings: [21, 26, 29] },
  { bass: [7, 14], strings: [22, 26, 29] },
  { bass: [12, 19], strings: [22, 27, 31] },
  { bass: [17, 12], strings: [21, 27, 31] },
  { bass: [10, 17], strings: [21, 26, 29, 36] },
];
/** Where in a bar the upper strings sound, in beats. */
const strokes = [0, 0.75, 1.5, 2.5, 3.25];

export const guitarDuration = Math.round((chords.length - 1) * 4 * beat * 1000 + ringing * 1000);

/** A few bars on a guitar, as somebody who sings would send them. */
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
        // Fingers never meet the strings at the same moment.
        pluck(sound, noise, start + stroke * beat + string * (isLast ? 0.05 : 0.007), note, index % 2 ? 0.16 : 0.22);
      }
    }
  }
  return waveOf(sound);
}

/** A plucked string: a burst of noise that runs round a loop as long as the tone's wave and grows softer on its way. */
function pluck(sound: Float32Array, noise: () => number, at: number, note: number, loudness: number): void {
  const wave = soundRate / (55 * 2 ** (note / 12));
  const loop = Float32Array.from({ length: Math.floor(wave - 0.6) }, noise);
  // A finger's soft tip leaves out the highest tones.
  for (let pass = 0; pass < 2; pass += 1) {
    for (let index = 1; index < loop.length; index += 1) loop[index] = (loop[index]! + loop[index - 1]!) / 2;
  }
  // Softening takes half a sample; an all-pass filter delays by what is still missing to the exact tone.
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

/** The same at every start, so that the recording keeps its sound. */
function steadyNoise(): () => number {
  let state = 7;
  return () => {
    state = (state * 16_807) % 2_147_483_647;
    return (state / 2_147_483_647) * 2 - 1;
  };
}
