import type { Note } from './notes.ts';

const ticksPerSecond = 2000;
const drumBank = 128;

interface MidiEvent {
  tick: number;
  bytes: number[];
}

/** Creates a MIDI file that plays the notes with one program. Drums use their own channel. */
export function midiFile(notes: readonly Note[], bank: number, program: number): Buffer {
  const channel = bank === drumBank ? 9 : 0;
  const events: MidiEvent[] = [
    { tick: 0, bytes: [0xb0 | channel, 0, bank % drumBank] },
    { tick: 0, bytes: [0xc0 | channel, program] },
  ];
  const ends = notes.map((note) => ({ tick: ticks(endOf(note, notes)), bytes: [0x80 | channel, note.pitch, 0] }));
  const starts = notes.map(({ start, pitch, force }) => ({
    tick: ticks(start),
    bytes: [0x90 | channel, pitch, Math.min(127, Math.max(1, Math.round(force * 127)))],
  }));
  // The sort is stable: at equal times, a note ends before the next one of the same pitch starts.
  events.push(...[...ends, ...starts].sort((one, other) => one.tick - other.tick));
  const ringing = { tick: events.at(-1)!.tick + 4 * ticksPerSecond, bytes: [0xb0 | channel, 20, 0] };
  return fileOf([...events, ringing]);
}

/** In MIDI, ending a pitch ends all of its notes, so each note ends before the next one starts. */
function endOf({ start, seconds, pitch }: Note, notes: readonly Note[]): number {
  const again = notes.filter((other) => other.pitch === pitch && other.start > start).map((other) => other.start);
  return Math.min(start + seconds, ...again.map((next) => next - 0.002));
}

function ticks(seconds: number): number {
  return Math.max(0, Math.round(seconds * ticksPerSecond));
}

function fileOf(events: readonly MidiEvent[]): Buffer {
  const quarterNoteOfOneSecond = [0, 0xff, 0x51, 3, 0x0f, 0x42, 0x40];
  const body = [...quarterNoteOfOneSecond];
  let now = 0;
  for (const { tick, bytes } of events) {
    body.push(...variableLength(tick - now), ...bytes);
    now = tick;
  }
  body.push(0, 0xff, 0x2f, 0);
  const head = Buffer.alloc(22);
  head.write('MThd', 0, 'latin1');
  head.writeUInt32BE(6, 4);
  head.writeUInt16BE(0, 8);
  head.writeUInt16BE(1, 10);
  head.writeUInt16BE(ticksPerSecond, 12);
  head.write('MTrk', 14, 'latin1');
  head.writeUInt32BE(body.length, 18);
  return Buffer.concat([head, Buffer.from(body)]);
}

function variableLength(value: number): number[] {
  const bytes = [value & 127];
  for (let rest = value >> 7; rest; rest >>= 7) bytes.unshift((rest & 127) | 128);
  return bytes;
}
