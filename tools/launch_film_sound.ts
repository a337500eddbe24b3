/** The sound of the launch film: a soft chord while the orbit opens, and a bell when it closes. */

const rate = 48_000;

interface Tone {
  start: number;
  frequency: number;
  volume: number;
  attack: number;
  /** Seconds until the volume has fallen to about a third. */
  decay: number;
  /** The stereo position: -1 is left, 1 is right. */
  side: number;
}

const chord = [110, 164.81, 220, 277.18, 329.63].map(
  (frequency, index): Tone => ({
    start: index * 0.07,
    frequency,
    volume: 0.11,
    attack: 0.35,
    decay: 0.8,
    side: index % 2 ? 0.4 : -0.4,
  }),
);
const bells = [659.26, 987.77, 1318.51].map(
  (frequency, index): Tone => ({
    start: 0.95 + index * 0.06,
    frequency,
    volume: 0.1 / (index + 1),
    attack: 0.008,
    decay: 0.42,
    side: 0.3 * (index - 1),
  }),
);

/** Encodes stereo samples as a 16-bit WAV file. */
export function launchSound(seconds: number): Buffer {
  const length = Math.round(rate * seconds);
  const wav = Buffer.alloc(44 + length * 4);
  writeHeader(wav, length * 4);
  for (let index = 0; index < length; index++) {
    const time = index / rate;
    const fade = Math.min(1, (seconds - time) / 0.5);
    let left = 0;
    let right = 0;
    for (const tone of [...chord, ...bells]) {
      const sample = voice(tone, time - tone.start) * fade;
      left += sample * (1 - tone.side);
      right += sample * (1 + tone.side);
    }
    wav.writeInt16LE(Math.round(Math.tanh(left) * 32_000), 44 + index * 4);
    wav.writeInt16LE(Math.round(Math.tanh(right) * 32_000), 46 + index * 4);
  }
  return wav;
}

function voice({ frequency, volume, attack, decay }: Tone, time: number): number {
  if (time <= 0) return 0;
  const loudness = volume * Math.min(1, time / attack) ** 2 * Math.exp(-Math.max(0, time - attack) / decay);
  const angle = 2 * Math.PI * frequency * time;
  // Slightly detuned voices, which make the sound fuller.
  return loudness * (Math.sin(angle) + 0.5 * Math.sin(angle * 1.003) + 0.18 * Math.sin(angle * 2));
}

function writeHeader(wav: Buffer, bytes: number): void {
  wav.write('RIFF', 0);
  wav.writeUInt32LE(36 + bytes, 4);
  wav.write('WAVEfmt ', 8);
  wav.writeUInt32LE(16, 16);
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(2, 22);
  wav.writeUInt32LE(rate, 24);
  wav.writeUInt32LE(rate * 4, 28);
  wav.writeUInt16LE(4, 32);
  wav.writeUInt16LE(16, 34);
  wav.write('data', 36);
  wav.writeUInt32LE(bytes, 40);
}
