/*
 * Runs sound through `MobileScreenCapture` and measures the mixed track in its stream. One test
 * loses the microphone twice and follows the state up into `LocalMedia`; the other silences the
 * game sound around a call. The screen is mocked, while `getUserMedia` is only observed, apart
 * from one forced failure. Each test has to close its capture at the end, because captures share
 * `MediaCaptureLock`, which refuses a second screen.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { runningCall } from '../../device/running_call.ts';
import { madeTrack } from '../../testing/fake_livekit.ts';
import { LocalMedia } from './local_media.ts';
import { MobileScreenCapture } from './screen_capture.ts';

/** The largest volume of the track within a second. */
async function volumeOf(track: MediaStreamTrack): Promise<number> {
  const context = new AudioContext();
  const meter = context.createAnalyser();
  context.createMediaStreamSource(new MediaStream([track])).connect(meter);
  const wave = new Float32Array(meter.fftSize);
  let loudest = 0;
  // 50 waits of 20 ms make up the second. A result of 0 means that no reading in that time held a
  // sample above zero.
  for (let time = 0; time < 50; time++) {
    await new Promise((resolve) => setTimeout(resolve, 20));
    meter.getFloatTimeDomainData(wave);
    loudest = Math.max(loudest, ...wave);
  }
  await context.close();
  return loudest;
}

test('another microphone replaces a lost one, at once or when the host switches on', async () => {
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(new MediaStream([madeTrack('video')]));
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const local = new LocalMedia();
  const capture = new MobileScreenCapture();
  local.screen = capture;
  onTestFinished(async () => {
    vi.restoreAllMocks();
    await local.stop();
  });
  await capture.prepare(true);
  local.showScreen(capture);
  const [sent] = capture.stream!.getAudioTracks();
  const unplug = async () => {
    const headset = (await open.mock.results.at(-1)!.value).getAudioTracks()[0];
    // `stop()` fires no `ended` event, so the next line sends it by hand.
    headset.stop();
    headset.dispatchEvent(new Event('ended'));
  };
  await unplug();
  await vi.waitFor(() => expect(open).toHaveBeenCalledTimes(2));
  // `sent` is still the track of the mix. Only the voice that feeds it was exchanged.
  expect(await volumeOf(sent!)).toBeGreaterThan(0);

  open.mockRejectedValueOnce(new Error('none'));
  await unplug();
  await vi.waitFor(() => expect(local.microphoneEnabled).toBe(false));
  await expect.poll(() => volumeOf(sent!)).toBe(0);
  // The failed attempt left the stopped track in place. Its `readyState` of `ended` makes this
  // call open a device again.
  await local.setMicrophone(true);
  expect(local.microphoneEnabled).toBe(true);
  expect(await volumeOf(sent!)).toBeGreaterThan(0);
  await local.setMicrophone(false);
  // Some sound is still on its way at first.
  await expect.poll(() => volumeOf(sent!)).toBe(0);
});

test('the shared sound is silent during a call, which it may include', async () => {
  const context = new AudioContext();
  const tone = context.createOscillator();
  const speaker = context.createMediaStreamDestination();
  tone.connect(speaker);
  tone.start();
  const shared = [madeTrack('video'), ...speaker.stream.getTracks()];
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(new MediaStream(shared));
  const capture = new MobileScreenCapture();
  onTestFinished(async () => {
    vi.restoreAllMocks();
    runningCall.value = false;
    await Promise.all([capture.close(), context.close()]);
  });
  // With the microphone off, the tone is the only sound in the mix, so the volume below is that of
  // the game sound.
  await capture.prepare(false);
  const [sent] = capture.stream!.getAudioTracks();
  expect(await volumeOf(sent!)).toBeGreaterThan(0);
  capture.silenceForCall();
  runningCall.value = true;
  await expect.poll(() => volumeOf(sent!)).toBe(0);
  runningCall.value = false;
  await expect.poll(() => volumeOf(sent!)).toBeGreaterThan(0);
});
