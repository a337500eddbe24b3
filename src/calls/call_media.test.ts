import { afterEach, expect, test, vi } from 'vitest';
import { RelayPeer } from '../media/relay/relay_peer.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { WebRtcCallMedia } from './call_media.ts';

afterEach(() => vi.restoreAllMocks());

test("switching to a computer's second camera keeps the picture off if the user turns it off meanwhile", async () => {
  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  const asked: unknown[] = [];
  const capture = vi.fn(async ({ audio, video }: MediaStreamConstraints) => {
    const { facingMode, deviceId } = video as MediaTrackConstraints;
    asked.push(deviceId ?? facingMode);
    // Webcams have no `facingMode`.
    if (typeof facingMode === 'object') throw new DOMException('', 'OverconstrainedError');
    return navigator.mediaDevices.getUserMedia({ audio, video: true });
  });
  const backend = new FakeBackend();
  backend.on('POST', '/chat/calls/:id/media/offer', () => new Promise(() => {}));
  const media = new WebRtcCallMedia(backend.api(), 'k1', true, {
    capture,
    play: async () => true,
    silence() {},
  });
  await media.prepare();
  media.connect().catch(() => {});
  const sent = vi.spyOn(RelayPeer.prototype, 'replaceTrack');
  await vi.waitFor(() => expect(backend.sent('POST', '/chat/calls/:id/media/offer')).toHaveLength(2));
  const [front] = media.localStream!.getVideoTracks();
  const switching = media.switchCamera();
  await vi.waitFor(() => expect(front!.readyState).toBe('ended'));
  // Black replaces the last video frame at once, even if opening the next camera takes long.
  media.toggleCamera();
  expect(sent).toHaveBeenCalledOnce();
  await switching;
  expect(asked).toEqual(['user', { exact: 'environment' }, { exact: 'camera-0' }]);
  expect(media.localStream!.getVideoTracks().map(({ enabled }) => enabled)).toEqual([false]);
  media.close();
});

test('a resumed call keeps the microphone and camera off if the user had turned them off', async () => {
  const open = (id: string) => new WebRtcCallMedia(new FakeBackend().api(), id, true);
  const before = open('k3');
  await before.prepare();
  before.toggleMicrophone();
  before.toggleCamera();
  before.close();
  for (const [id, isOn] of [
    ['k3', false],
    ['k4', true],
  ] as const) {
    const media = open(id);
    await media.prepare();
    expect([media.microphoneOn, media.cameraOn]).toEqual([isOn, isOn]);
    expect(media.localStream!.getTracks().map(({ enabled }) => enabled)).toEqual([isOn, isOn]);
    media.close();
  }
});
