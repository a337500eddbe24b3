import { expect, onTestFinished, test, vi } from 'vitest';
import { lookAway, pauseInSafari, phoneCalls, pretendIPhone } from '../../testing/iphone.ts';
import { liveCamera } from '../quality.ts';
import { CameraAndMicrophone } from './camera_and_microphone.ts';

async function openMedia() {
  const local = new CameraAndMicrophone(liveCamera);
  local.use(await local.open(true));
  onTestFinished(() => {
    vi.restoreAllMocks();
    local.stop();
  });
  const track = (kind: string) => local.stream!.getTracks().find((each) => each.kind === kind)!;
  return { local, track };
}

const kinds = ['audio', 'video'];
const losses = { 'an unplugged device': (track: MediaStreamTrack) => track.dispatchEvent(new Event('ended')) };
const phoneCallNames = Object.keys(phoneCalls) as Array<keyof typeof phoneCalls>;

test.each(
  kinds.flatMap((kind) => [
    ...Object.entries(losses).map(([name, lose]) => [kind, name, lose] as const),
    ...phoneCallNames.map((name) => [kind, `an iPhone’s call ${name}`, phoneCalls[name]] as const),
  ]),
)('%s: another device is opened after %s', async (kind, _name, lose) => {
  pretendIPhone();
  const { local, track } = await openMedia();
  const sent: MediaStreamTrack[] = [];
  local.onTrackReplaced = async (next) => void sent.push(next);
  const old = track(kind);
  lose(old);
  await vi.waitFor(() => expect(sent).toEqual([track(kind)]));
  expect([old.readyState, track(kind).readyState, track(kind).enabled]).toEqual(['ended', 'live', true]);

  // The next one is watched too, and stays off if the host has switched off.
  await (kind === 'audio' ? local.setMicrophone(false) : local.setCamera(false));
  lose(track(kind));
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(track(kind)).toMatchObject({ readyState: 'live', enabled: false });
});

test('browsers that resume a muted track keep it', async () => {
  const { track } = await openMedia();
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  phoneCalls['in a banner over the page'](track('video'));
  expect(opened).not.toHaveBeenCalled();
});

test.each([
  ['after a look at another tab', lookAway],
  ['because it was unplugged', losses['an unplugged device']],
])('a microphone that is paused in Safari stays off when the camera opens again %s', async (_, lose) => {
  pretendIPhone();
  const { local, track } = await openMedia();
  const [microphone, camera] = [track('audio'), track('video')];
  pauseInSafari(microphone);
  lose(camera);
  await vi.waitFor(() => expect(track('video')).not.toBe(camera));
  // Closed, because Safari unmutes it when the camera opens.
  expect([local.microphoneEnabled, microphone.readyState]).toEqual([false, 'ended']);
  await local.setMicrophone(true);
  expect(track('audio')).toMatchObject({ readyState: 'live', enabled: true });
});

test('a camera that is paused in Safari stays off when the host switches to another one', async () => {
  pretendIPhone();
  const { local, track } = await openMedia();
  const paused = track('video');
  pauseInSafari(paused);
  await local.switchCamera();
  expect(track('video')).not.toBe(paused);
  expect([local.cameraEnabled, track('video').enabled]).toEqual([false, false]);
});

test('after a phone call, players resume once a device is open again', async () => {
  pretendIPhone();
  const { track } = await openMedia();
  const steps: string[] = [];
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (constraints) => {
    const stream = await open(constraints);
    steps.push('opened');
    return stream;
  });
  const finished = new AbortController();
  onTestFinished(() => finished.abort());
  addEventListener('phonecallend', () => steps.push('players resume'), { signal: finished.signal });
  phoneCalls['in a banner over the page'](track('audio'));
  await vi.waitFor(() => expect(steps.slice(-2)).toEqual(['opened', 'players resume']));
});

test('a lost device is off until the host switches it on and one is found', async () => {
  const { local, track } = await openMedia();
  const onDeviceLost = vi.fn();
  local.onDeviceLost = onDeviceLost;
  const missing = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('none'));
  track('audio').stop();
  track('audio').dispatchEvent(new Event('ended'));
  await vi.waitFor(() => expect(onDeviceLost).toHaveBeenCalled());
  expect(local.microphoneEnabled).toBe(false);
  missing.mockRestore();
  await local.setMicrophone(true);
  expect(track('audio')).toMatchObject({ readyState: 'live', enabled: true });
});

test('a headset that is unplugged while the camera is being switched is replaced too', async () => {
  const { local, track } = await openMedia();
  const headset = track('audio');
  const switching = local.switchCamera().catch(() => {});
  losses['an unplugged device'](headset);
  await switching;
  await vi.waitFor(() => expect(track('audio')).not.toBe(headset));
});

test('after the camera was unplugged, another one opens only if the host switches to it', async () => {
  vi.spyOn(MediaStreamTrack.prototype, 'getSettings').mockReturnValueOnce({ deviceId: 'unplugged' });
  const { local, track } = await openMedia();
  local.onDeviceLost = vi.fn();
  losses['an unplugged device'](local.camera!);
  await vi.waitFor(() => expect(local.onDeviceLost).toHaveBeenCalled());
  expect(local.cameraEnabled).toBe(false);
  await local.setCamera(true);
  expect(local.cameraEnabled).toBe(false);
  await local.switchCamera();
  expect(track('video').readyState).toBe('live');
});

test('another camera can take the place of one that was unplugged', async () => {
  const { local, track } = await openMedia();
  const webcam = { kind: 'videoinput', deviceId: 'other' } as MediaDeviceInfo;
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue([webcam]);
  await expect(local.switchCamera()).rejects.toThrow('Não foi possível trocar a câmera.');
  local.camera!.stop();
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(() => open({ video: true }));
  await local.switchCamera();
  expect(track('video').readyState).toBe('live');
});

/**
 * Begins to switch to a camera that opens when the test calls `finish`. Webcams have no facing mode, so they open at the
 * second attempt.
 */
async function beginSwitch(local: CameraAndMicrophone, isWebcam: boolean) {
  const cameras = ['front', 'back'].map((deviceId) => ({ kind: 'videoinput', deviceId }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(cameras);
  const next = await navigator.mediaDevices.getUserMedia({ video: true });
  const first = Promise.withResolvers<MediaStream>();
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValueOnce(first.promise);
  if (isWebcam) open.mockResolvedValueOnce(next);
  const switching = local.switchCamera().catch(() => {});
  await vi.waitFor(() => expect(open).toHaveBeenCalled());
  const finish = () => {
    if (isWebcam) first.reject(new DOMException('', 'OverconstrainedError'));
    else first.resolve(next);
    return switching;
  };
  return { next: next.getTracks()[0]!, open, finish };
}

test.each([false, true])('a call that is answered while the camera opens gets it (webcam: %s)', async (isWebcam) => {
  const { local, track } = await openMedia();
  const { open, finish } = await beginSwitch(local, isWebcam);
  const freed = local.freeCamera().then(() => local.camera!.readyState);
  void local.setCamera(false);
  await finish();
  expect([await freed, local.camera!.readyState]).toEqual(['ended', 'ended']);
  expect(open).toHaveBeenCalledOnce();
  await local.setCamera(true);
  expect(track('video')).toMatchObject({ readyState: 'live', enabled: true });
});

test('no other camera opens after the host has left while the next one was opening', async () => {
  const { local } = await openMedia();
  const { open, finish } = await beginSwitch(local, true);
  local.stop();
  await finish();
  expect(open).toHaveBeenCalledOnce();
});

test.each([false, true])(
  'switching off and on while the next camera opens opens no other one beside it (webcam: %s)',
  async (isWebcam) => {
    const { local, track } = await openMedia();
    const { next, open, finish } = await beginSwitch(local, isWebcam);
    void local.setCamera(false);
    const switchedOn = local.setCamera(true);
    await finish();
    await switchedOn;
    expect(open).toHaveBeenCalledTimes(isWebcam ? 2 : 1);
    expect(track('video')).toBe(next);
    expect(next).toMatchObject({ readyState: 'live', enabled: true });
  },
);

test('a microphone that opens again isn’t opened twice, or it would be heard while a failure shows it as off', async () => {
  const { local, track } = await openMedia();
  const headset = await navigator.mediaDevices.getUserMedia({ audio: true });
  const opening = Promise.withResolvers<MediaStream>();
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValueOnce(opening.promise);
  open.mockRejectedValue(new Error('busy'));
  track('audio').stop();
  losses['an unplugged device'](track('audio'));
  void local.setMicrophone(false);
  const switchedOn = local.setMicrophone(true);
  opening.resolve(headset);
  await switchedOn;
  expect([local.microphoneEnabled, track('audio').enabled]).toEqual([true, true]);
});

/** A filter that sends no frames while the camera is off. */
function restingFilter() {
  const track = document.createElement('canvas').captureStream().getVideoTracks()[0]!;
  return { track, setCamera() {}, releaseCamera() {}, switch() {} };
}

test.each([
  ['during a call', (local: CameraAndMicrophone) => local.freeCamera()],
  ['with an effect', (local: CameraAndMicrophone) => local.filterPicture(restingFilter())],
])(
  'while the camera is off %s, black frames keep coming for viewers who join or get another size',
  async (_, begin) => {
    const { local, track } = await openMedia();
    await begin(local);
    await local.setCamera(false);
    const black = track('video');
    const frames = new MediaStreamTrackProcessor({ track: black } as object).readable.getReader();
    for (let count = 0; count < 4; count++) {
      const { value: frame } = await frames.read();
      const pixels = new Uint8Array(frame!.allocationSize({ format: 'RGBA' }));
      await frame!.copyTo(pixels, { format: 'RGBA' });
      expect([frame!.displayWidth, frame!.displayHeight, ...pixels.subarray(0, 4)]).toEqual([640, 360, 0, 0, 0, 255]);
      frame!.close();
    }
    await local.setCamera(true);
    expect(track('video')).not.toBe(black);
    expect(black.readyState).toBe('ended');
  },
);
