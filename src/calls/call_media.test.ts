/*
 * Runs `WebRtcCallMedia` on the browser's own media tracks, with a fake back-end and a `capture`
 * function that each test can delay, refuse or count. The tests interrupt a call at awkward
 * moments, such as while a camera opens or after the network changes, and then look at the tracks.
 * Two properties matter there: `readyState` tells whether the device is still held, and `enabled`
 * whether its sound or picture is let through.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { jsonMap } from '../data/json.ts';
import { RelayLink } from '../media/relay/relay_link.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { phoneCalls, pretendIPhone } from '../testing/iphone.ts';
import { PageRelay } from '../testing/page_relay.ts';
import { WebRtcCallMedia } from './call_media.ts';

// Many tests use the same call id, and a call that is opened again takes over its earlier
// switches. Stored ones must not reach the next test.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

test("switching to a computer's second camera keeps the picture off if the user turns it off meanwhile", async () => {
  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  const asked: unknown[] = [];
  // Notes which camera was asked for, then opens whatever camera the browser has, because the
  // device ids listed above are made up.
  const capture = vi.fn(async ({ audio, video }: MediaStreamConstraints) => {
    const { facingMode, deviceId } = video as MediaTrackConstraints;
    asked.push(deviceId ?? facingMode);
    // Webcams have no `facingMode`.
    if (typeof facingMode === 'object') throw new DOMException('', 'OverconstrainedError');
    return navigator.mediaDevices.getUserMedia({ audio, video: true });
  });
  const backend = new FakeBackend();
  // The offer is never answered, so the call stays in the connecting state for the whole test.
  backend.on('POST', '/chat/calls/:id/media/offer', () => new Promise(() => {}));
  const media = new WebRtcCallMedia(backend.api(), 'k1', true, {
    capture,
    play: async () => true,
    silence() {},
  });
  await media.prepare();
  media.connect().catch(() => {});
  const sent = vi.spyOn(RelayLink.prototype, 'replaceTrack');
  await vi.waitFor(() => expect(backend.sent('POST', '/chat/calls/:id/media/offer')).toHaveLength(2));
  const [front] = media.localStream!.getVideoTracks();
  const switching = media.switchCamera();
  // The old camera is closed before the next one is open. The test uses this gap to turn the
  // picture off.
  await vi.waitFor(() => expect(front!.readyState).toBe('ended'));
  // Black replaces the last video frame at once, even if opening the next camera takes long.
  media.toggleCamera();
  // Checked before `switching` is awaited, so this one replacement can't be the track of the new
  // camera.
  expect(sent).toHaveBeenCalledOnce();
  await switching;
  // The first entry comes from `prepare()`. The switch then asks for a rear camera, is refused,
  // and falls back to a device from the list.
  expect(asked).toEqual(['user', { exact: 'environment' }, { exact: 'camera-0' }]);
  expect(media.localStream!.getVideoTracks().map(({ enabled }) => enabled)).toEqual([false]);
  media.close();
});

test.each(['available', 'full'])('a resumed call keeps microphone and camera off, with storage %s', async (storage) => {
  if (storage === 'full') {
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('', 'QuotaExceededError');
    });
  }
  // Each call gets a new back-end, so the switches can only be carried over within the browser.
  // With full storage, `setItem` throws and they must survive without it.
  const open = (id: string) => new WebRtcCallMedia(new FakeBackend().api(), id, true);
  const before = open('k3');
  await before.prepare();
  before.toggleMicrophone();
  before.toggleCamera();
  before.close();
  // The second id was never muted. It shows that the switches belong to one call and aren't simply
  // the last ones used.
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

const openDevices = (constraints: MediaStreamConstraints) => navigator.mediaDevices.getUserMedia(constraints);

/** The media of a video call, and its current track of each kind. */
function begin(capture = vi.fn(openDevices), play = async () => true) {
  const media = new WebRtcCallMedia(new FakeBackend().api(), 'k5', true, { capture, play, silence() {} });
  onTestFinished(() => media.close());
  // Looks the track up on each use, because a reopened device brings a new track and the old one
  // stays ended.
  const track = (kind: string) => media.localStream!.getTracks().find((each) => each.kind === kind)!;
  return { media, capture, track };
}

/**
 * `stop()` fires no `ended` event by itself, so the event that a real unplugging causes is sent by
 * hand.
 */
const unplug = (track: MediaStreamTrack) => {
  track.stop();
  track.dispatchEvent(new Event('ended'));
};

test('after a phone call on an iPhone, the other user is heard again', async () => {
  pretendIPhone();
  const play = vi.fn(async () => true);
  const { media, track } = begin(undefined, play);
  await media.prepare();
  // Nothing is connected in this test, so the other user's stream is put in by hand. `play` must
  // receive this very object after the phone call.
  media.remoteStream = new MediaStream();
  phoneCalls['in a banner over the page'](track('audio'));
  await vi.waitFor(() => expect(play).toHaveBeenCalledWith(media.remoteStream));
});

test('a device that was unplugged is off until the user turns it on, or switches to another camera', async () => {
  const { media, capture, track } = begin();
  await media.prepare();
  const missing = async () => {
    throw new DOMException('', 'NotFoundError');
  };
  // Must be in place before the tracks end, because the media then asks for a replacement at once.
  // Only when that is refused do the switches go off.
  capture.mockImplementation(missing);
  for (const kind of ['audio', 'video']) unplug(track(kind));
  await vi.waitFor(() => expect([media.microphoneOn, media.cameraOn]).toEqual([false, false]));
  // Also if the call is resumed meanwhile.
  expect(begin().media).toMatchObject({ microphoneOn: false, cameraOn: false });
  capture.mockImplementation(openDevices);
  await media.toggleMicrophone();
  await media.toggleCamera();
  expect(media.localStream!.getTracks().map(({ readyState }) => readyState)).toEqual(['live', 'live']);

  capture.mockImplementation(missing);
  unplug(track('video'));
  await vi.waitFor(() => expect(media.cameraOn).toBe(false));
  capture.mockImplementation(openDevices);
  await media.switchCamera();
  // Switching opens the new camera but leaves its track disabled: the user sends no picture before
  // turning the camera on.
  expect([track('video').readyState, track('video').enabled]).toEqual(['live', false]);
});

test('hanging up while the devices are being opened closes them', async () => {
  const opened = Promise.withResolvers<MediaStream>();
  const { media, capture } = begin(vi.fn(() => opened.promise));
  const preparing = media.prepare();
  await vi.waitFor(() => expect(capture).toHaveBeenCalled());
  media.close();
  // Opened outside `capture`, so the test holds the stream and can hand it over after the call has
  // been closed.
  const stream = await openDevices({ audio: true, video: true });
  opened.resolve(stream);
  await preparing;
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended', 'ended']);
});

test('after a change of network, a call goes on with the same devices, unless another device has it now', async () => {
  const relay = new PageRelay();
  onTestFinished(() => relay.close());
  const backend = new FakeBackend();
  const offers = () => backend.sent('POST', '/chat/calls/:id/media/offer').map(({ body }) => body!);
  backend.on('POST', '/chat/calls/:id/media/offer', async ({ body }) => {
    const { sdp } = jsonMap(body?.description);
    return { description: { type: 'answer', sdp: await relay.answer(String(sdp)) } };
  });
  const capture = vi.fn(openDevices);
  const media = new WebRtcCallMedia(backend.api(), 'k6', false, { capture, play: async () => true, silence() {} });
  onTestFinished(() => media.close());
  await media.connect();
  await vi.waitFor(() => expect(media.connected).toBe(true), 10_000);
  await media.toggleMicrophone();
  // The microphone is muted at this point, so its replacement has to start muted as well. The last
  // check of the reconnection relies on that.
  unplug(media.localStream!.getTracks()[0]!);
  await vi.waitFor(() => expect(capture).toHaveBeenCalledTimes(2));

  // Installed only now, so that it records just the connections made after the change of network.
  const sections = vi.spyOn(RTCPeerConnection.prototype, 'addTransceiver');
  dispatchEvent(new Event('online'));
  // The old connection may still count as connected. Waiting for new ones at the relay keeps the
  // next check of `connected` from passing too early.
  await vi.waitFor(() => expect(relay.connections).toHaveLength(4), 10_000);
  expect(new Set(offers().map(({ connection }) => connection)).size).toBe(1);
  await vi.waitFor(() => expect(media.connected).toBe(true), 10_000);
  // Still two: one capture from the start and one after the unplugging. Reconnecting reuses the
  // open device.
  expect(capture).toHaveBeenCalledTimes(2);
  // `addTransceiver` also accepts a kind such as "audio" in place of a track, so entries without a
  // track are dropped.
  const [sent] = sections.mock.calls.map(([track]) => track).filter((track) => track instanceof MediaStreamTrack);
  expect([sent?.readyState, sent?.enabled]).toEqual(['live', false]);

  backend.on('POST', '/chat/calls/:id/media/offer', () => {
    throw backend.refuse(409, 'CALL_ELSEWHERE');
  });
  for (const connection of relay.connections) connection.close();
  dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(media.error).toBeDefined(), 20_000);
  // `ChatCallController` relies on this flag to release the media here without ending the call on
  // the other device.
  expect(media.isElsewhere).toBe(true);
}, 60_000);

test('a camera that is allowed only after the call has given up is closed again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const allowed = Promise.withResolvers<MediaStream>();
  const { media, capture } = begin(vi.fn(() => allowed.promise));
  // The expectation is attached before the clock moves, because a rejection that nobody handles
  // yet would fail the run.
  const preparing = expect(media.prepare()).rejects.toMatchObject({ code: 'capture_timeout' });
  await vi.waitUntil(() => capture.mock.calls.length > 0);
  await vi.advanceTimersByTimeAsync(30_000);
  await preparing;
  const stream = await openDevices({ audio: true, video: true });
  allowed.resolve(stream);
  // Lets the handlers that already wait for this promise run first, so that the late stream has
  // been dealt with when its tracks are checked.
  await allowed.promise;
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended', 'ended']);
  expect(media.localStream).toBeUndefined();
});
