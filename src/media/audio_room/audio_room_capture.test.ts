import { expect, test, vi } from 'vitest';
import { AudioRoomCapture } from './audio_room_capture.ts';

test('a speaker who switches off while another microphone opens isn’t heard', async () => {
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const capture = new AudioRoomCapture('');
  await capture.prepare();
  await capture.setMicrophone(true);
  const unplugged = await open.mock.results[0]!.value;
  for (const track of unplugged.getTracks()) track.stop();
  const louder = capture.musicVolumes(1, 0.9);
  await capture.setMicrophone(false);
  await louder;
  expect([open.mock.calls.length, capture.microphoneAudible]).toEqual([2, false]);
  await capture.close();
  open.mockRestore();
});
