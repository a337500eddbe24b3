import { expect, test, vi } from 'vitest';
import type { ZegoExpressEngine } from 'zego-express-engine-webrtc';
import { FakeAgora } from '../../testing/fake_agora.ts';
import { FakeLiveKit } from '../../testing/fake_livekit.ts';
import { FakeZego } from '../../testing/fake_zego.ts';
import { LocalMedia } from '../capture/local_media.ts';
import { LiveMediaConfig } from '../media_config.ts';
import { AgoraMediaTransport } from './agora/agora_media_transport.ts';
import { LiveKitMediaTransport } from './livekit/livekit_media_transport.ts';
import { ZegoEngineLease } from './zego/zego_engine.ts';
import { ZegoMediaTransport } from './zego/zego_media_transport.ts';

const picture = ({ kind }: MediaStreamTrack) => kind === 'video';

/** Calls `act` as soon as `step` of the fake SDK is called. */
function interrupt<Step extends string>(vendor: Record<Step, (given: never) => unknown>, step: Step, act: () => void) {
  const real = vendor[step].bind(vendor);
  vendor[step] = (given) => {
    vendor[step] = real;
    act();
    return real(given);
  };
}

const vendors = {
  livekit() {
    const room = new FakeLiveKit();
    return { transport: new LiveKitMediaTransport(room), sent: () => room.sent.get('camera')?.mediaStreamTrack };
  },
  agora() {
    const agora = new FakeAgora();
    const sent = () => agora.sent.map((track) => track.getMediaStreamTrack()).find(picture);
    const whenSending = (act: () => void) => interrupt(agora, 'publish', act);
    return { transport: new AgoraMediaTransport(agora), sent, whenSending };
  },
  zego() {
    const zego = new FakeZego();
    const lease = new ZegoEngineLease(() => zego as unknown as ZegoExpressEngine);
    const whenSending = (act: () => void) => interrupt(zego, 'createZegoStream', act);
    const sent = () => zego.sent.get('mine')?.tracks.find(picture);
    return { transport: new ZegoMediaTransport(lease), sent, whenSending };
  },
};

/** Starts a live with a camera. */
async function broadcast(provider: keyof typeof vendors, vendor = vendors[provider]()) {
  const local = new LocalMedia();
  await local.openCamera(() => true);
  const { transport, sent } = vendor;
  transport.configureCamera(local);
  local.onTrackReplaced = (track) => transport.replaceTrack(track);
  local.onCameraClosing = () => transport.releaseCamera();
  const config = new LiveMediaConfig({
    ...{
      provider,
      role: 'publisher',
      roomId: 'sala',
      identity: 'me',
      streamId: 'mine',
      hostStreamId: 'mine',
      appId: '123',
      uid: 7,
    },
    ...{ url: 'wss://media.test', token: 'secret', expiresAt: '2099-01-01T00:00:00Z' },
  });
  await transport.connect(config, { camera: true, microphone: true, sound: true });
  return { local, transport, sent };
}

test.each(['livekit', 'agora', 'zego'] as const)(
  '%s sends our own camera track, and the track that replaces it',
  async (provider) => {
    const { local, transport, sent } = await broadcast(provider);
    const { camera } = local;
    // Some vendors get clones, which keep the `contentHint` of their original.
    expect(sent()?.contentHint).toBe('motion');

    const changed = camera!.clone();
    changed.contentHint = 'detail';
    await local.filterPicture({ track: changed, setCamera() {}, releaseCamera() {}, switch() {} });
    expect(sent()?.contentHint).toBe('detail');
    expect(transport.video?.getVideoTracks()).toEqual([changed]);
    await local.filterPicture(undefined);
    expect(sent()?.contentHint).toBe('motion');

    await transport.close();
    expect(camera!.readyState).toBe('live');
    await local.stop();
    changed.stop();
    expect(camera!.readyState).toBe('ended');
  },
);

test.each(['agora', 'zego'] as const)(
  '%s sends the camera that replaced the first one while it was being published',
  async (provider) => {
    const vendor = vendors[provider]();
    const turned = document.createElement('canvas').captureStream().getVideoTracks()[0]!;
    turned.contentHint = 'detail';
    let turning: Promise<void> | undefined;
    vendor.whenSending(() => {
      turning = vendor.transport.replaceTrack(turned);
    });
    const { local, transport, sent } = await broadcast(provider, vendor);
    await turning;
    expect(sent()?.contentHint).toBe('detail');
    await transport.close();
    await local.stop();
  },
);

test.each(['agora', 'zego'] as const)(
  '%s never sends a camera that is switched on and off again at once',
  async (provider) => {
    const { local, transport, sent } = await broadcast(provider);
    await transport.setCamera(false);
    const switched = vi.spyOn(sent()!, 'enabled', 'set');
    await Promise.all([transport.setCamera(true), transport.setCamera(false)]);
    expect(switched).not.toHaveBeenCalledWith(true);
    await transport.setCamera(true);
    expect(switched).toHaveBeenLastCalledWith(true);
    await transport.close();
    await local.stop();
  },
);

test.each(['livekit', 'agora', 'zego'] as const)(
  '%s closes its copy of the camera before the next one opens',
  async (provider) => {
    const { local, transport, sent } = await broadcast(provider);
    const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
    vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    const before: unknown[] = [];
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(() => {
      before.push(sent()?.readyState);
      return open({ video: true });
    });
    await local.switchCamera();
    expect([before, sent()?.readyState]).toEqual([['ended'], 'live']);
    await transport.close();
    await local.stop();
    vi.restoreAllMocks();
  },
);
