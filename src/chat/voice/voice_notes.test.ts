import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { BrowserMicrophone, type Microphone, type MicrophoneEvents } from './microphone.ts';
import { bytesPerSecond, maxRecordingSize } from './recording_length.ts';
import { ChatAudioPlayback } from './voice_playback.ts';
import { ChatRecorder } from './voice_recorder.ts';

class FakeMicrophone implements Microphone {
  events: MicrophoneEvents | undefined;
  opening: Promise<void> = Promise.resolve();

  async start(events: MicrophoneEvents): Promise<void> {
    this.events = events;
    await this.opening;
  }

  async stop(): Promise<void> {
    this.events = undefined;
  }

  hear(seconds: number, more = 0): void {
    this.events?.samples(new Uint8Array(seconds * bytesPerSecond + more));
  }
}

let microphone: FakeMicrophone;
let recorder: ChatRecorder;

beforeEach(() => {
  microphone = new FakeMicrophone();
  recorder = new ChatRecorder(microphone);
});
afterEach(() => {
  recorder.dispose();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a recording is a valid WAV file with whole samples', async () => {
  await recorder.start();
  microphone.hear(1, 1);
  await recorder.stop();
  const file = recorder.waveBytes!;
  const view = new DataView(file.buffer);
  expect([view.getUint32(4, true), view.getUint32(40, true), file.length]).toEqual([48_036, 48_000, 48_044]);
  const context = new OfflineAudioContext(1, 1, 24_000);
  expect((await context.decodeAudioData(file.slice().buffer as ArrayBuffer)).duration).toBe(1);
});

test('a recording that is too short is refused, and one that is too long is cut', async () => {
  await recorder.start();
  microphone.hear(0.4);
  await recorder.stop();
  expect([recorder.error, recorder.waveBytes]).toEqual(['Grave pelo menos meio segundo de áudio.', undefined]);
  await recorder.start();
  for (let i = 0; i < 13; i++) microphone.hear(10);
  await vi.waitFor(() => expect(recorder.waveBytes).toHaveLength(44 + maxRecordingSize));
  expect([recorder.seconds, recorder.error]).toEqual([120, undefined]);
});

test('cancelling during the permission prompt prevents the recording', async () => {
  let allow = () => {};
  microphone.opening = new Promise((resolve) => {
    allow = resolve;
  });
  const starting = recorder.start();
  const cancelling = recorder.cancel();
  allow();
  await Promise.all([starting, cancelling]);
  expect([recorder.recording, recorder.busy, recorder.error, microphone.events]).toEqual([
    false,
    false,
    undefined,
    undefined,
  ]);
});

test('a microphone that was opened is closed again if the recording can not begin', async () => {
  const stop = vi.spyOn(microphone, 'stop');
  microphone.opening = Promise.reject(new Error('no sound output'));
  await recorder.start();
  expect([recorder.recording, recorder.error, stop.mock.calls.length]).toEqual([
    false,
    'Não foi possível iniciar o microfone. Confira a permissão.',
    1,
  ]);
});

test("the browser's microphone delivers sound", async () => {
  const real = new BrowserMicrophone();
  let loudest = 0;
  await real.start({
    samples: (bytes) => {
      for (const sample of new Int16Array(bytes.slice().buffer)) loudest = Math.max(loudest, Math.abs(sample));
    },
    lost: () => {},
  });
  await vi.waitFor(() => expect(loudest).toBeGreaterThan(1_000), { timeout: 10_000 });
  await real.stop();
});

test('if the browser has no audio output, the error says so and recording can be tried again', async () => {
  const resume = vi.spyOn(AudioContext.prototype, 'resume').mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const real = new ChatRecorder();
  const starting = real.start();
  await vi.waitFor(() => expect(resume).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(5_000);
  await starting;
  expect(real.error).toContain('Conecte fones ou alto-falantes.');
  expect([real.busy, real.recording]).toEqual([false, false]);
  real.dispose();
});

test.each([
  'https://elsewhere.test/api/v1/chat/audio/a?ticket=1',
  '/media/a.wav',
  '/api/v1/chat/audio/../../../media/a.wav',
  '',
])('a voice note at %s is not played', async (url) => {
  const backend = new FakeBackend().on('POST', '/chat/audio/:id/ticket', () => ({ url }));
  const playback = new ChatAudioPlayback(backend.api());
  await playback.play('a/b');
  expect([playback.error, playback.playing, playback.loading]).toEqual(['Endereço de áudio inválido.', false, false]);
  expect(backend.requests[0]?.params).toEqual({ id: 'a/b' });
  playback.dispose();
});
