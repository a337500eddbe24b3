import { randomNumbers } from '../sample_clips/brush.ts';
import { hiss, resonator } from '../sound/noises/made.ts';
import { sampleRate } from '../sound/stereo.ts';

export interface Voice {
  seed: number;
  /** The usual pitch. */
  hertz: number;
  /** The size of the vocal tract relative to a man's. Smaller ones sound higher. */
  size: number;
  /** Syllables per second. */
  pace: number;
}

/** The formants of "a", "é", "i", "ó" and "u", and of a hum. */
const vowels: [number, number, number][] = [
  [700, 1220, 2500],
  [500, 1750, 2450],
  [320, 2150, 2850],
  [480, 900, 2400],
  [340, 760, 2250],
];
const hum: [number, number, number] = [260, 1050, 2200];

interface Syllable {
  start: number;
  seconds: number;
  tones: [number, number, number];
  /** The first sound: breath ("s", "f"), a closed mouth ("m", "n"), a short stop ("t", "p"), or none. */
  onset: 'breath' | 'hum' | 'stop' | 'open';
  stressed: boolean;
}

/**
 * Synthesises unintelligible speech, as if heard from the next room: the melody, pace and vowels of a sentence without
 * words. It starts and ends with silence.
 */
export function murmur(voice: Voice, sentence: number, seconds: number): Float32Array {
  const random = randomNumbers(voice.seed * 100 + sentence);
  const length = seconds * (0.58 + 0.32 * random());
  const syllables = syllablesOf(voice, length, random);
  const isQuestion = random() < 0.3;
  const sound = new Float32Array(Math.round(seconds * sampleRate));
  const mouth = [6, 9, 10].map(resonator);
  const teeth = resonator(2);
  const wall = [resonator(0.7), resonator(0.7)];
  const tones: [number, number, number] = [...syllables[0]!.tones];
  let [turn, opening, breath, accent, place] = [0, 0, 0, 0, 0];
  for (let index = 0; index < sound.length; index++) {
    const time = index / sampleRate;
    while (place < syllables.length - 1 && time >= syllables[place + 1]!.start) place += 1;
    const { start, seconds: lasts, tones: goal, onset, stressed } = syllables[place]!;
    const inside = time - start;
    const isOver = inside < 0 || inside > lasts;
    const begins = !isOver && inside < 0.055;
    const wanted =
      isOver || (begins && (onset === 'stop' || onset === 'breath')) ? 0 : begins && onset === 'hum' ? 0.45 : 1;
    const shape = begins && onset === 'hum' ? hum : goal;
    // The changes are gradual, like the movements of a mouth.
    for (const tone of [0, 1, 2]) tones[tone]! += (shape[tone]! * voice.size - tones[tone]!) * 0.0009;
    opening += (wanted * (stressed ? 1 : 0.7) - opening) * 0.0016;
    breath += ((begins && onset === 'breath' ? 1 : 0) - breath) * 0.002;
    accent += ((stressed && !isOver ? 1 : 0) - accent) * 0.00035;

    const said = Math.min(1, time / length);
    const ending = isQuestion ? 0.28 * Math.max(0, said - 0.8) * 5 : -0.12 * Math.max(0, said - 0.85) * 6;
    const wobble = 0.012 * Math.sin(time * 31) + 0.02 * Math.sin(time * 5.3 + voice.seed);
    const hertz = voice.hertz * (1.08 - 0.16 * said + 0.16 * accent + ending + wobble);
    turn = (turn + hertz / sampleRate) % 1;
    // The vocal cords open slowly and close abruptly, which makes a voice bright.
    const opened = turn / 0.62;
    const cords = opened < 1 ? 2 * opened - 3 * opened ** 2 : 0;
    const air = hiss(random);
    const throat = cords * opening + air * 0.03 * opening;
    const spoken = [1, 0.6, 0.25].reduce(
      (sum, volume, tone) => sum + mouth[tone]!(throat, tones[tone]!).round * volume * 6,
      0,
    );
    const sounded = spoken + throat * 0.25 + teeth(air, 3800).round * breath * 0.12;
    sound[index] = wall[1]!(wall[0]!(sounded, 2600).below, 3200).below;
  }
  return sound;
}

/** Words of one to four syllables with one stressed syllable, and pauses between parts of the sentence. */
function syllablesOf({ pace }: Voice, length: number, random: () => number): Syllable[] {
  const syllables: Syllable[] = [];
  const onsets = ['breath', 'hum', 'stop', 'stop', 'open'] as const;
  for (let start = 0.08; start < length - 0.2; ) {
    const count = 1 + Math.floor(random() * 3.6);
    const stress = Math.max(0, count - 2 + Math.floor(random() * 1.4));
    for (let number = 0; number < count && start < length; number++) {
      const stressed = number === stress;
      const seconds = ((stressed ? 1.25 : 0.85) * (0.85 + 0.3 * random())) / pace;
      const tones = vowels[Math.floor(random() * vowels.length)]!;
      syllables.push({ start, seconds: seconds * 0.94, tones, stressed, onset: onsets[Math.floor(random() * 5)]! });
      start += seconds;
    }
    if (random() < 0.16) start += 0.16 + 0.2 * random();
  }
  return syllables;
}
