/*
 * Plays songs and a generated tone through `VoiceMixer`, and judges the outcome by the promise of
 * `play`, by `musicStatus` and by `level`. The cleanup after each test brings back real timers and
 * the real media methods, without which songs in the later tests couldn't load or be polled.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { runningCall } from '../../device/running_call.ts';
import { VoiceMixer } from './voice_mixer.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a song that was stopped while loading doesn’t start later', async () => {
  const mixer = new VoiceMixer(new AudioContext().createMediaStreamDestination().stream);
  vi.useFakeTimers();
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockReturnValue(new Promise(() => {}));
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load');
  // The expectation is attached before the clock moves. Otherwise the promise would reject without
  // a handler while the timers advance.
  const refused = expect(mixer.play('/assets/orvik/sounds/message.mp3')).rejects.toThrow('No response');
  await vi.advanceTimersByTimeAsync(15_000);
  await refused;
  // `contexts` holds the `this` of each `load()` call, which gives the test the mixer's own audio
  // element.
  const [player] = load.mock.contexts as HTMLMediaElement[];
  expect(player?.hasAttribute('src')).toBe(false);
  mixer.close();
});

test('a song that is replaced while loading doesn’t stop the next one', async () => {
  const mixer = new VoiceMixer(new AudioContext().createMediaStreamDestination().stream);
  // The `catch` is attached at once, because the next `play` makes this promise reject.
  const first = mixer.play('/assets/orvik/sounds/call-ring.mp3').catch(() => 'replaced');
  const second = mixer.play('/assets/orvik/sounds/call-waiting.mp3');
  expect([await first, await second, mixer.musicStatus]).toEqual(['replaced', undefined, {}]);
  await expect.poll(() => mixer.level).toBeGreaterThan(0);
  mixer.stop();
  await mixer.play('/assets/orvik/sounds/message.mp3');
  await expect.poll(() => mixer.musicStatus).toEqual({ completed: true });
  await expect(mixer.play('/missing.mp3')).rejects.toThrow();
  // A failed song also clears the `completed` that the song before it left behind.
  expect(mixer.musicStatus).toEqual({});
  mixer.close();
});

test('the host doesn’t hear the music during a call, but the room does', async () => {
  let speaker: AnalyserNode | undefined;
  // An analyser takes the place of the loudspeaker, so the test can measure what the host hears.
  // It is created once, on the first read, and has to be a `function` so that `this` is the
  // context being read.
  vi.spyOn(AudioContext.prototype, 'destination', 'get').mockImplementation(function (this: AudioContext) {
    speaker ??= this.createAnalyser();
    return speaker as AudioNode as AudioDestinationNode;
  });
  const mixer = new VoiceMixer(new AudioContext().createMediaStreamDestination().stream);
  const isHeard = () => {
    const wave = new Float32Array(speaker!.fftSize);
    speaker!.getFloatTimeDomainData(wave);
    return wave.some((value) => Math.abs(value) > 0.001);
  };
  await mixer.play('/assets/orvik/sounds/call-ring.mp3');
  await expect.poll(isHeard).toBe(true);
  runningCall.value = true;
  // Both values are compared in the same poll: the loudspeaker is silent while the song still
  // reaches the room.
  await expect.poll(() => [isHeard(), mixer.level > 0.01]).toEqual([false, true]);
  runningCall.value = false;
  await expect.poll(isHeard).toBe(true);
  mixer.close();
});

test('reports the volume of the voice that the room hears', async () => {
  const context = new AudioContext();
  const microphone = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context);
  tone.connect(microphone);
  tone.start();
  const mixer = new VoiceMixer(microphone.stream);
  expect(mixer.level).toBe(0);
  mixer.setVolumes(1, 0);
  // No song plays, so the level comes from the tone alone. An oscillator swings between -1 and 1
  // by default, well above this limit at full voice volume.
  await expect.poll(() => mixer.level).toBeGreaterThan(0.5);
  mixer.setVolumes(0, 0);
  await expect.poll(() => mixer.level).toBeLessThan(0.01);
  mixer.close();
  await context.close();
});
