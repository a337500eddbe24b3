import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { runningCall } from '../../device/running_call.ts';
import { GiftAudioSession } from './gift_sound.ts';

const sound = { bytes: silence(2), mimeType: 'audio/wav', delay: 0, start: 0 };

let session: GiftAudioSession;

// The first sound of a browser can take seconds to start while many tests run.
beforeAll(() => new Audio(URL.createObjectURL(new Blob([sound.bytes]))).play());

/** On iPhones, players load only the metadata until they are played. */
function iPhonePlayer(): HTMLAudioElement {
  const player = document.createElement('audio');
  for (const event of ['canplay', 'seeked']) {
    player.addEventListener(event, (event) => player.paused && event.stopImmediatePropagation());
  }
  return player;
}

beforeEach(() => {
  vi.spyOn(globalThis, 'Audio').mockImplementation(iPhonePlayer as unknown as typeof Audio);
  session = new GiftAudioSession();
});

afterEach(() => {
  session.dispose();
  runningCall.value = false;
  window.orvikHost = undefined;
  vi.restoreAllMocks();
});

/** Returns a silent WAV file. */
function silence(seconds: number): Uint8Array<ArrayBuffer> {
  const rate = 8_000;
  const bytes = new Uint8Array(44 + seconds * rate).fill(128, 44);
  const view = new DataView(bytes.buffer);
  const write = (at: number, text: string) => bytes.set(new TextEncoder().encode(text), at);
  write(0, 'RIFF');
  view.setUint32(4, bytes.length - 8, true);
  write(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate, true);
  view.setUint16(32, 1, true);
  view.setUint16(34, 8, true);
  write(36, 'data');
  view.setUint32(40, seconds * rate, true);
  return bytes;
}

test('a sound is prepared at its start position, plays, and is released when it is stopped', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  await session.start();
  expect(play).not.toHaveBeenCalled();
  expect(await session.prepare({ ...sound, start: 500 })).toBe(true);
  await session.start();
  expect(session.state).toBe('playing');
  const player = play.mock.contexts[0] as HTMLAudioElement;
  expect(player.currentTime).toBeGreaterThanOrEqual(0.5);
  const address = player.src;
  session.stop();
  expect(session.state).toBe('idle');
  expect(player.paused).toBe(true);
  expect(revoke).toHaveBeenCalledWith(address);
});

test.each([
  ['an unknown mode', { audioMode: 7, isSpeakerphoneOn: true }, 'unavailable'],
  ['an incomplete response', { audioMode: 0 }, 'unavailable'],
  ['a call or live in progress', { audioMode: 3, isSpeakerphoneOn: true }, 'ready'],
])('checks the audio output that the device reports: %s', async (_, response, state) => {
  window.orvikHost = { invoke: async () => response };
  expect(await session.prepare(sound)).toBe(state === 'ready');
  expect(session.state).toBe(state);
});

test("a sound that can't be loaded doesn't fail the gift", async () => {
  expect(await session.prepare({ ...sound, bytes: new Uint8Array(50) })).toBe(false);
  expect(session.state).toBe('unavailable');
});

test('a sound that is stopped while it loads never plays', async () => {
  const first = session.prepare(sound);
  const second = session.prepare(sound);
  expect(await first).toBe(false);
  expect(await second).toBe(true);
  const third = session.prepare(sound);
  session.stop({ muted: true });
  expect(await third).toBe(false);
  expect(session.state).toBe('muted');
  session.dispose();
  expect(await session.prepare(sound)).toBe(false);
});

test('gifts are silent during a call', async () => {
  await session.prepare(sound);
  await session.start();
  runningCall.value = true;
  expect(session.state).toBe('muted');
  expect(await session.prepare(sound)).toBe(false);
  runningCall.value = false;
  expect(await session.prepare(sound)).toBe(true);
});
