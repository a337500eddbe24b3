import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { LiveKitMediaTransport } from '../../media/vendors/livekit/livekit_media_transport.ts';
import { FaceCamera } from '../../testing/face_camera.ts';
import { FakeLiveKit } from '../../testing/fake_livekit.ts';
import { MediaLive } from '../../testing/media_live.ts';

const patience = { timeout: 20_000, interval: 100 };

let live: MediaLive;
let cameras: FaceCamera[];
let workers: Worker[];

beforeEach(() => {
  live = new MediaLive();
  live.host();
  const effects = ['none', 'crown', 'later'].map((id) => ({ id, name: id }));
  const engine = { enabled: true, ready: true, effects };
  const deepar = {
    ...engine,
    provider: 'deepar',
    effects: [
      ...effects,
      { id: 'mask', name: 'mask', file: '../mask' },
      { id: 'hat', name: 'hat', file: 'hat.deepar' },
    ],
  };
  live.backend.on('GET', '/live-effects', () => ({
    provider: 'open',
    availableProviders: [{ ...engine, provider: 'open' }, deepar],
  }));
  cameras = [];
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async ({ audio, video } = {}) => {
    const tracks = audio ? new AudioContext().createMediaStreamDestination().stream.getTracks() : [];
    if (!video) return new MediaStream(tracks);
    const camera = new FaceCamera();
    cameras.push(camera);
    return new MediaStream([...tracks, ...camera.stream.getTracks()]);
  });
  workers = [];
  const { Worker } = window;
  vi.stubGlobal(
    'Worker',
    class extends Worker {
      constructor(...given: ConstructorParameters<typeof Worker>) {
        super(...given);
        workers.push(this);
      }
    },
  );
});

afterEach(() => {
  live.close();
  for (const camera of cameras) camera.close();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  window.orvikHost = undefined;
});

async function openCamera() {
  const { effects } = live.controller.features;
  await live.controller.publishing.prepareCamera();
  await vi.waitFor(() => expect(effects.available).toBe(true), patience);
  return { effects, local: live.controller.media.local };
}

async function pictureOf(stream: MediaStream): Promise<OffscreenCanvasRenderingContext2D> {
  const video = document.createElement('video');
  Object.assign(video, { muted: true, srcObject: stream });
  await video.play();
  const context = new OffscreenCanvas(640, 480).getContext('2d')!;
  context.drawImage(video, 0, 0, 640, 480);
  video.srcObject = null;
  return context;
}

/**
 * Returns on which side of the picture something other than the wall is drawn above the head: left, right, both or
 * nowhere.
 */
async function whereItIsWorn(stream: MediaStream): Promise<string> {
  const context = await pictureOf(stream);
  const isWorn = (x: number) => {
    const { data } = context.getImageData(x - 60, 60, 120, 100);
    let other = 0;
    for (let i = 0; i < data.length; i += 4) if (data[i]! > data[i + 2]! + 20) other++;
    return other > 1_000;
  };
  return [isWorn(200) && 'left', isWorn(440) && 'right'].filter(Boolean).join(' ');
}

test('a crown follows the head, for viewers too, and stays after a change of camera', async () => {
  const { effects, local } = await openCamera();
  expect(workers).toEqual([]);
  const [camera] = cameras;
  camera!.x = 200;
  await effects.setEffect('crown');
  expect(effects).toMatchObject({ id: 'crown', isChanging: false, message: undefined });
  await vi.waitFor(async () => expect(await whereItIsWorn(local.stream!)).toBe('left'), patience);

  await live.controller.publishing.publish('Boa noite', 'Conversa');
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'), patience);
  camera!.x = 440;
  await vi.waitFor(async () => expect(await whereItIsWorn(live.relay.incoming)).toBe('right'), patience);
  const wall = async () => (await pictureOf(live.relay.incoming)).getImageData(20, 20, 1, 1).data;
  const colourError = async () => {
    const [red, green, blue] = await wall();
    return Math.max(Math.abs(red! - 0x99), Math.abs(green! - 0xbb), Math.abs(blue! - 0xcc));
  };
  // The wall is #9bc. With the browser's own colour conversion, every frame would be off by 12 or more. With ours, only
  // the first frames are on a busy machine, because the encoder begins with a low quality.
  await vi.waitFor(async () => expect(await colourError()).toBeLessThan(7), patience);

  for (const isVisible of [false, true, false, true]) {
    live.controller.media.toggleCamera();
    await vi.waitFor(async () => expect((await wall())[2]! > 100).toBe(isVisible), patience);
  }

  const sent = local.stream!.getVideoTracks()[0];
  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  await live.controller.media.switchCamera();
  expect(camera!.stream.getTracks()[0]!.readyState).toBe('ended');
  expect(local.stream!.getVideoTracks()).toEqual([sent]);
  cameras[1]!.x = 200;
  await vi.waitFor(async () => expect(await whereItIsWorn(live.relay.incoming)).toBe('left'), patience);

  await effects.setEffect('none');
  expect(local.stream!.getVideoTracks()).toEqual(cameras[1]!.stream.getVideoTracks());
  await vi.waitFor(async () => expect(await whereItIsWorn(live.relay.incoming)).toBe(''), patience);
  await effects.setEffect('crown');
  const tracks = [...local.stream!.getTracks(), ...cameras[1]!.stream.getTracks()];
  await live.controller.close();
  expect(tracks.every(({ readyState }) => readyState === 'ended')).toBe(true);
});

test('effects from the preview are also sent over a vendor', async () => {
  const { effects, local } = await openCamera();
  const camera = local.stream!.getVideoTracks()[0];
  const room = new FakeLiveKit();
  live.controller.media.createTransport = async () => new LiveKitMediaTransport(room);
  const session = { provider: 'livekit', role: 'publisher', roomId: 'minha', identity: 'me', url: 'wss://media.test' };
  live.join = { role: 'publisher', media: { ...session, token: 'secret', expiresAt: '2099-01-01T00:00:00Z' } };
  expect(await live.controller.publishing.publish('Boa noite', 'Conversa')).toBe(true);
  const sent = () => room.sent.get('camera')?.mediaStreamTrack;
  expect(sent()).toBe(camera);
  await effects.setEffect('crown');
  expect(sent()).toBe(local.stream!.getVideoTracks()[0]);
  expect(sent()).not.toBe(camera);
  await effects.setEffect('none');
  expect(sent()).toBe(camera);
});

test('keeps the current effect and shows a message when another one can’t be applied', async () => {
  const { effects, local } = await openCamera();
  await effects.setEffect('other');
  expect(effects).toMatchObject({ id: 'none', message: 'Efeito indisponível.' });
  await effects.setEffect('crown');
  const sent = local.stream!.getVideoTracks();
  // The back-end offers this effect, but this version of the app doesn't know it yet.
  await effects.setEffect('later');
  const failed = 'Não foi possível aplicar o efeito. Tente novamente.';
  expect(effects).toMatchObject({ id: 'crown', message: failed, isChanging: false });
  expect(local.stream!.getVideoTracks()).toEqual(sent);

  await effects.setEffectProvider('deepar');
  expect(effects).toMatchObject({ id: 'none', provider: { provider: 'deepar' }, message: undefined });
  await effects.setEffect('mask');
  expect(effects).toMatchObject({ id: 'none', message: failed });
});

test('a native app’s engine follows a change of camera, and is told when its effect is removed', async () => {
  const told: unknown[] = [];
  window.orvikHost = {
    invoke: async (channel, method, { trackId, effect, file }) => {
      if (channel !== 'orvik/live_effects') throw Object.assign(new Error(), { code: 'unimplemented' });
      const camera = cameras.findIndex(({ stream }) => stream.getVideoTracks()[0]!.id === trackId);
      told.push([method, camera, effect, file instanceof Blob]);
    },
  };
  vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('hat'));
  const { effects, local } = await openCamera();
  await effects.setEffectProvider('deepar');
  await effects.setEffect('hat');
  expect(told.splice(0)).toEqual([['set', 0, 'hat', true]]);

  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  await local.switchCamera();
  await vi.waitFor(() => expect(effects).toMatchObject({ id: 'hat', isChanging: false }));
  await effects.setEffect('none');
  await effects.setEffect('hat');
  await live.controller.close();
  expect(told).toEqual([
    ['close', 0, undefined, false],
    ['set', 1, 'hat', true],
    ['set', 1, 'none', false],
    ['set', 1, 'hat', true],
    ['close', 1, undefined, false],
  ]);
});

test('a camera that is off sends nothing, even if an effect is applied', async () => {
  const { effects, local } = await openCamera();
  await local.setCamera(false);
  await effects.setEffect('crown');
  expect(effects).toMatchObject({ id: 'crown', message: undefined });
  expect(local.stream!.getVideoTracks().map(({ enabled }) => enabled)).toEqual([false]);
  await local.setCamera(true);
  await vi.waitFor(async () => expect(await whereItIsWorn(local.stream!)).not.toBe(''), patience);
  await local.setCamera(false);
  await effects.setEffect('none');
  expect(local.stream!.getVideoTracks().map(({ enabled }) => enabled)).toEqual([false]);
});

test('browsers without streams of frames send a canvas, also while the page is hidden', async () => {
  vi.stubGlobal('MediaStreamTrackGenerator', undefined);
  const { effects, local } = await openCamera();
  cameras[0]!.x = 200;
  await effects.setEffect('crown');
  expect(local.stream!.getVideoTracks()[0]).toBeInstanceOf(CanvasCaptureMediaStreamTrack);
  await vi.waitFor(async () => expect(await whereItIsWorn(local.stream!)).toBe('left'), patience);
  // Hidden pages get hardly any of these callbacks.
  vi.spyOn(HTMLVideoElement.prototype, 'requestVideoFrameCallback').mockReturnValue(0);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  cameras[0]!.x = 440;
  await vi.waitFor(async () => expect(await whereItIsWorn(local.stream!)).toBe('right'), patience);
  await live.controller.close();
});

test('changes the camera under an effect on phones that open one at a time, and keeps the effect when none opens', async () => {
  const copies: MediaStreamTrack[] = [];
  const { clone } = MediaStreamTrack.prototype;
  vi.spyOn(MediaStreamTrack.prototype, 'clone').mockImplementation(function (this: MediaStreamTrack) {
    copies.push(clone.call(this));
    return copies.at(-1)!;
  });
  const { effects, local } = await openCamera();
  await effects.setEffect('crown');
  const open = vi.mocked(navigator.mediaDevices.getUserMedia).getMockImplementation()!;
  let isThere = true;
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (wanted) => {
    if (!isThere || copies.some(({ readyState }) => readyState === 'live'))
      throw new DOMException('', 'NotReadableError');
    return open(wanted);
  });
  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  await local.switchCamera();
  expect([cameras.length, effects.id]).toEqual([2, 'crown']);

  isThere = false;
  for (const track of [...copies, local.camera!]) track.stop();
  local.camera!.dispatchEvent(new Event('ended'));
  await vi.waitFor(() => expect(local.stream!.getVideoTracks()).toEqual([expect.any(CanvasCaptureMediaStreamTrack)]));
  expect(local.cameraEnabled).toBe(false);
  isThere = true;
  await local.setCamera(true);
  expect(effects.id).toBe('crown');
  for (const [x, side] of [
    [200, 'left'],
    [440, 'right'],
  ] as const) {
    cameras.at(-1)!.x = x;
    await vi.waitFor(async () => expect(await whereItIsWorn(local.stream!)).toBe(side), patience);
  }
});

test('loads the model once, however often effects are applied and removed', async () => {
  const { effects } = await openCamera();
  for (let pause = 0; pause < 120; pause += 15) {
    await effects.setEffect('crown');
    await new Promise((resolve) => setTimeout(resolve, pause));
    await effects.setEffect('none');
  }
  expect([workers.length, effects.message]).toEqual([1, undefined]);
});

test('sends the camera without effects when no frames come any more', async () => {
  const { effects, local } = await openCamera();
  await effects.setEffect('crown');
  expect(local.stream!.getVideoTracks()).not.toEqual(cameras[0]!.stream.getVideoTracks());
  for (const worker of workers) worker.terminate();
  await vi.waitFor(() => expect(effects.id).toBe('none'), patience);
  expect(local.stream!.getVideoTracks()).toEqual(cameras[0]!.stream.getVideoTracks());
  await effects.setEffect('crown');
  await vi.waitFor(async () => expect(await whereItIsWorn(local.stream!)).not.toBe(''), patience);
  // If the worker dies during a change, the previous effect is applied again and shown in the sheet.
  for (const worker of workers) worker.terminate();
  await effects.setEffect('later');
  expect(effects.id).toBe('crown');
  expect(local.stream!.getVideoTracks()).not.toEqual(cameras[0]!.stream.getVideoTracks());
});

test('replaces a worker that died while no effect was on', async () => {
  const { effects } = await openCamera();
  await effects.setEffect('crown');
  await effects.setEffect('none');
  workers[0]!.terminate();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const change = effects.setEffect('crown');
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  await change;
  expect(effects.id).toBe('none');
  await effects.setEffect('crown');
  expect([effects.id, workers.length]).toEqual(['crown', 2]);
});
