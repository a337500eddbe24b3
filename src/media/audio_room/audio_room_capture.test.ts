import { expect, onTestFinished, test, vi } from 'vitest';
import { lookAway, pauseInSafari, phoneCalls, pretendIPhone } from '../../testing/iphone.ts';
import { AudioRoomCapture } from './audio_room_capture.ts';

test('a speaker who switches off while another microphone opens isn’t heard', async () => {
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => open.mockRestore());
  const capture = new AudioRoomCapture('');
  onTestFinished(() => capture.close());
  await capture.prepare();
  await capture.setMicrophone(true);
  const unplugged = await open.mock.results[0]!.value;
  for (const track of unplugged.getTracks()) track.stop();
  const louder = capture.musicVolumes(1, 0.9);
  await capture.setMicrophone(false);
  await louder;
  expect([open.mock.calls.length, capture.microphoneAudible]).toEqual([2, false]);
});

test('a speaker is heard again after a phone call on an iPhone, or can switch on later', async () => {
  pretendIPhone();
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => open.mockRestore());
  const capture = new AudioRoomCapture('');
  onTestFinished(() => capture.close());
  capture.onMicrophoneLost = vi.fn();
  await capture.prepare();
  await capture.setMicrophone(true);
  const opened = async (call: number) => (await open.mock.results[call]!.value).getAudioTracks()[0];
  const [call] = Object.values(phoneCalls);
  call!(await opened(0));
  await vi.waitFor(() => expect(capture.level).toBeGreaterThan(0), 5_000);
  expect([(await opened(0)).readyState, (await opened(1)).readyState]).toEqual(['ended', 'live']);

  open.mockRejectedValueOnce(new Error('still in use'));
  call!(await opened(1));
  await vi.waitFor(() => expect(capture.onMicrophoneLost).toHaveBeenCalledOnce());
  await capture.setMicrophone(true);
  expect((await opened(3)).readyState).toBe('live');

  pauseInSafari(await opened(3));
  lookAway();
  await vi.waitFor(() => expect(capture.onMicrophoneLost).toHaveBeenCalledTimes(2));
  expect(open).toHaveBeenCalledTimes(4);
});

test('iPhones let a speaker talk while another app is in front, until the speaker leaves the seat', async () => {
  pretendIPhone();
  const { audioSession } = navigator as unknown as { audioSession: { type?: string } };
  const capture = new AudioRoomCapture('');
  await capture.prepare();
  // The vendor's SDK opens the microphone now.
  await capture.releaseForVendor();
  new AudioRoomCapture('').close();
  expect(audioSession.type).toBe('play-and-record');
  capture.close();
  expect(audioSession.type).toBe('auto');
});
