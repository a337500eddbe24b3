/**
 * Renders the voices of the back-end's sample audio rooms: `npx tsx tools/make_sample_voices.ts`. They murmur without
 * words. Hosts speak over the music that they play.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { isHostTurn, sentences, turnSeconds } from '../backend/lives/audio/talk/turns.ts';
import { opusFile, opusPackets, opusPacketsPerSecond } from './opus_file.ts';
import { decoded } from './sound/ffmpeg_sound.ts';
import { loudness } from './sound/loudness.ts';
import { fromDecibels, type Stereo, sampleRate } from './sound/stereo.ts';
import { murmur, type Voice } from './talk/murmur.ts';

/**
 * The trailing slash matters: `write` puts the file name straight after this path.
 */
const target = fileURLToPath(new URL('../backend/lives/audio/talk/', import.meta.url));
const music = fileURLToPath(new URL('../backend/lives/music/', import.meta.url));

const guests: Record<string, Voice> = {
  deep: { seed: 1, hertz: 98, size: 0.97, pace: 5 },
  warm: { seed: 2, hertz: 126, size: 1.02, pace: 5.8 },
  soft: { seed: 3, hertz: 184, size: 1.13, pace: 5.4 },
  bright: { seed: 4, hertz: 218, size: 1.18, pace: 6.2 },
};

/** By music file: each host is recorded over the music of their room. */
const hosts: Record<string, Voice> = {
  varanda: { seed: 5, hertz: 196, size: 1.15, pace: 5.6 },
  'ultima-mesa': { seed: 6, hertz: 108, size: 1, pace: 5.2 },
  'domingo-na-praca': { seed: 7, hertz: 208, size: 1.16, pace: 6 },
};

/**
 * In LUFS too, 8 above the music, so that words stand out when both are added.
 */
const voiceLevel = -21;
/** In LUFS. The music is quieter than the voice. */
const musicLevel = -29;

async function main(): Promise<void> {
  mkdirSync(target, { recursive: true });
  for (const [name, voice] of Object.entries(guests)) {
    // One clip for each sentence, back to back in order, so a reader finds sentence n after n
    // clips.
    const said = Array.from({ length: sentences }, (_, sentence) => spoken(voice, sentence));
    await write(name, joined(said), 20);
  }
  for (const [name, voice] of Object.entries(hosts)) {
    const [left, right] = withLoudness(await decoded(`${music}${name}.mp3`), musicLevel);
    // Rounded up so that turns cover the music to its end: 100 seconds with turns of 8 would give
    // 13.
    const turns = Math.ceil(left.length / sampleRate / turnSeconds);
    // One array serves for every turn of a guest, because `joined` copies it. The silence keeps
    // later host turns in their places.
    const silence = new Float32Array(turnSeconds * sampleRate);
    const said = joined(Array.from({ length: turns }, (_, turn) => (isHostTurn(turn) ? spoken(voice, turn) : silence)));
    // The voice is added equally to both sides, so it sits in the middle. The last turn may
    // outlast the music, and then `?? 0` leaves the voice alone; without it, those samples would
    // become NaN.
    const over = (side: Float32Array) => said.map((sample, place) => sample + (side[place] ?? 0));
    await write(name, [over(left), over(right)], 40);
  }
}

function spoken(voice: Voice, sentence: number): Float32Array {
  const said = murmur(voice, sentence, turnSeconds);
  // Measured as two equal sides, like the music, so that both levels compare. The sides stay
  // equal, so one is enough.
  return withLoudness([said, said], voiceLevel)[0];
}

function withLoudness(sound: Stereo, level: number): Stereo {
  // A single factor for both sides keeps their balance. From -27 to -21, the gain is 6 dB, about
  // twice the amplitude.
  const gain = fromDecibels(level - loudness(sound).whole);
  return [sound[0].map((sample) => sample * gain), sound[1].map((sample) => sample * gain)];
}

function joined(parts: readonly Float32Array[]): Float32Array {
  const whole = new Float32Array(parts.reduce((sum, { length }) => sum + length, 0));
  // The running value is the next free place: parts of 3 and 2 samples go to 0 and 3.
  parts.reduce((place, part) => {
    whole.set(part, place);
    return place + part.length;
  }, 0);
  return whole;
}

async function write(name: string, sound: Float32Array | Stereo, kilobits: number): Promise<void> {
  const sides = sound instanceof Float32Array ? [sound] : sound;
  const samples = new Float32Array(sides[0]!.length * sides.length);
  for (const [side, from] of sides.entries()) {
    // Interleaves the sides, as ffmpeg expects raw samples: in stereo, left goes to 0, 2, 4 and
    // right to 1, 3, 5.
    for (let place = 0; place < from.length; place++) samples[place * sides.length + side] = from[place]!;
  }
  const input = ['-f', 'f32le', '-ar', `${sampleRate}`, '-ac', `${sides.length}`];
  const packets = await opusPackets(new Uint8Array(samples.buffer), input, kilobits);
  // Drops packets beyond the sound's own length, such as padding from the encoder: 10 seconds keep
  // 500 packets.
  const file = opusFile(packets.slice(0, (sides[0]!.length / sampleRate) * opusPacketsPerSecond));
  writeFileSync(`${target}${name}.opus.ivf`, file);
  console.log(name, file.length, 'bytes');
}

await main();
