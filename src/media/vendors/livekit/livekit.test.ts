import { DisconnectReason } from 'livekit-client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeLiveKit, madeTrack } from '../../../testing/fake_livekit.ts';
import { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { LocalMedia } from '../../capture/local_media.ts';
import { MobileScreenCapture } from '../../capture/screen_capture.ts';
import { LiveMediaConfig } from '../../media_config.ts';
import { LiveKitAudioRoomTransport } from './livekit_audio_room_transport.ts';
import { LiveKitMediaTransport } from './livekit_media_transport.ts';
import { reconnectPolicy } from './livekit_room.ts';

const switches = { camera: true, microphone: true, sound: true };

const configFor = (changes: object) =>
  new LiveMediaConfig({
    provider: 'livekit',
    role: 'viewer',
    roomId: 'sala',
    identity: 'me',
    hostIdentity: 'host',
    url: 'wss://media.test',
    token: 'secret',
    expiresAt: '2099-01-01T00:00:00Z',
    ...changes,
  });

const turn = () => new Promise((resolve) => setTimeout(resolve));

test('a viewer receives only the host, also after switches and a reconnect', async () => {
  const room = new FakeLiveKit();
  room.enter('host', 'audio', 'video');
  room.enter('other', 'audio');
  const transport = new LiveKitMediaTransport(room);
  await transport.connect(configFor({}), switches);
  await turn();
  expect(room.asked).toEqual(['connect wss://media.test secret false']);
  expect(transport.state).toBe('connected');
  const { video } = transport;
  expect(video?.getTracks()).toHaveLength(2);
  expect(room.publication('other', 'audio').isDesired).toBe(false);

  const voice = video!.getAudioTracks()[0]!;
  await transport.setSound(false);
  room.publication('host', 'audio').mute(true);
  room.publication('host', 'audio').mute(false);
  await turn();
  expect(voice.enabled).toBe(false);
  room.publication('host', 'video').mute(true);
  await turn();
  // The stream stays the same, so the viewer's player keeps playing the voice.
  expect(transport.video).toBe(video);
  expect(video!.getTracks()).toEqual([voice]);
  room.publication('host', 'video').mute(false);
  await turn();
  expect(video!.getTracks()).toHaveLength(2);

  const seen: string[] = [];
  transport.subscribe(() => seen.at(-1) !== transport.state && seen.push(transport.state));
  await room.reconnect();
  await turn();
  expect(seen).toEqual(['interrupted', 'connected']);
  expect(transport.video).toBe(video);
  expect(video!.getAudioTracks()).toEqual([expect.objectContaining({ enabled: false })]);
  expect(video!.getAudioTracks()[0]).not.toBe(voice);

  // The host disconnects and comes back.
  room.leave('host');
  await turn();
  expect([transport.state, transport.video]).toEqual(['interrupted', undefined]);
  room.enter('host', 'audio', 'video');
  await turn();
  expect([transport.state, transport.video]).toEqual(['connected', video]);

  room.emit('disconnected');
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'A conexão com a live foi interrompida. Tente novamente.',
  });
  await transport.close();
  expect(room.isForgotten).toBe(true);
});

/** Starts a live with a camera. */
async function broadcast({ microphone = true } = {}) {
  const local = new LocalMedia();
  await local.openCamera(() => true);
  await local.setMicrophone(microphone);
  const room = new FakeLiveKit();
  const transport = new LiveKitMediaTransport(room);
  transport.configureCamera(local);
  local.onTrackReplaced = (track) => transport.replaceTrack(track);
  const connected = transport.connect(configFor({ role: 'publisher' }), { ...switches, microphone });
  onTestFinished(async () => {
    await transport.close();
    await local.stop();
  });
  const isSent = (source: string) => {
    const { isMuted, mediaStreamTrack } = room.sent.get(source)!;
    return !isMuted && mediaStreamTrack.enabled && mediaStreamTrack.readyState === 'live';
  };
  return { local, room, transport, connected, isSent };
}

test('what a host sends follows the switches, even if the client enables tracks itself', async () => {
  const { local, room, transport, connected, isSent } = await broadcast({ microphone: false });
  await connected;
  expect(room.asked.slice(1)).toEqual(['publish microphone, muted', 'publish camera']);
  expect([isSent('microphone'), isSent('camera')]).toEqual([false, true]);
  await transport.setMicrophone(true);
  await local.setMicrophone(true);
  expect(isSent('microphone')).toBe(true);

  // The headset is unplugged, and another microphone replaces it.
  const [headset] = local.stream!.getAudioTracks();
  headset!.stop();
  headset!.dispatchEvent(new Event('ended'));
  await turn();
  expect(isSent('microphone')).toBe(false);
  await vi.waitFor(() => expect(isSent('microphone')).toBe(true));
});

test('publishes the camera’s latest state when it is replaced or switched off meanwhile', async () => {
  const { local, room, connected, isSent } = await broadcast();
  let goOn = () => {};
  room.publishing = new Promise((resolve) => (goOn = resolve));
  await vi.waitFor(() => expect(room.asked.at(-1)).toBe('publish microphone'));
  await local.setMicrophone(false);
  const next = local.camera!.clone();
  await local.filterPicture({ track: next, setCamera() {}, releaseCamera() {}, switch() {} });
  goOn();
  await connected;
  expect([isSent('microphone'), isSent('camera')]).toEqual([false, true]);
  expect(room.sent.get('camera')!.mediaStreamTrack).toBe(next);
});

test.each([
  ['microphone', 'replace, mute'],
  ['camera', 'replace, mute'],
  ['camera', 'mute, replace'],
])('while the %s is being published: %s; the host isn’t heard', async (source, steps) => {
  const { local, room, connected, isSent } = await broadcast();
  const { publishTrack } = room.localParticipant;
  let goOn = () => {};
  const isHeld = new Promise<void>((resolve) => (goOn = resolve));
  room.localParticipant.publishTrack = async (track, options) => {
    if (options.source === source) room.publishing = isHeld;
    await publishTrack(track, options);
  };
  await vi.waitFor(() => expect(room.asked.at(-1)).toBe(`publish ${source}`));
  for (const step of steps.split(', ')) {
    if (step === 'mute') await local.setMicrophone(false);
    else {
      const [headset] = local.stream!.getAudioTracks();
      headset!.stop();
      headset!.dispatchEvent(new Event('ended'));
      await vi.waitFor(() => expect(local.stream!.getAudioTracks()[0]!.readyState).toBe('live'));
    }
  }
  if (source === 'camera') expect(isSent('microphone')).toBe(false);
  goOn();
  await connected;
  await turn();
  expect(isSent('microphone')).toBe(false);
});

test('a camera that is turned off while the host switches to the other one isn’t seen', async () => {
  const { local, room, connected } = await broadcast();
  await connected;
  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
  const next = madeTrack('video');
  let goOn = (_stream: MediaStream) => {};
  const opened = new Promise<MediaStream>((resolve) => (goOn = resolve));
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(opened);
  onTestFinished(() => void vi.restoreAllMocks());
  const turned = local.switchCamera();
  await vi.waitFor(() => expect(open).toHaveBeenCalled());
  // The transport is told once this has ended.
  const switchedOff = local.setCamera(false);
  const enabled = vi.spyOn(next, 'enabled', 'set');
  goOn(new MediaStream([next]));
  await Promise.all([turned, switchedOff]);
  expect(room.sent.get('camera')!.mediaStreamTrack).toBe(next);
  expect(enabled).not.toHaveBeenCalledWith(true);
});

test('keeps the camera open for a retry when the client fails to publish it', async () => {
  const { local, room, connected } = await broadcast();
  room.localParticipant.publishTrack = async (track) => {
    track.stop();
    throw new Error('not connected in time');
  };
  await expect(connected).rejects.toThrow('not connected in time');
  expect(local.stream!.getTracks().map(({ readyState }) => readyState)).toEqual(['live', 'live']);
});

test('stops sending and tells the host when the server refuses a track after a reconnect', async () => {
  const { room, transport, connected } = await broadcast();
  await connected;
  await room.reconnect();
  expect(transport.state).toBe('connected');
  room.refused = ['camera'];
  await room.reconnect();
  expect(room.asked.at(-1)).toBe('disconnect false');
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'O envio do vídeo foi interrompido. Encerre esta sala e prepare uma nova transmissão.',
  });
});

test('after a removal, reports a lost connection only if the back-end gives no reason', async () => {
  const { room, transport, connected } = await broadcast();
  await connected;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  room.emit('disconnected', DisconnectReason.PARTICIPANT_REMOVED);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(transport.state).toBe('connected');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(transport.state).toBe('failed');
});

test('retries a lost connection for as long as the back-end waits for a host', () => {
  const pauseAfter = (seconds: number) =>
    reconnectPolicy.nextRetryDelayInMs({ retryCount: 20, elapsedMs: seconds * 1_000 });
  expect(pauseAfter(80)).toBeLessThan(10_000);
  expect(pauseAfter(100)).toBeNull();
});

test('sends a shared screen unchanged, and leaves it open after the live', async () => {
  const screen = new MobileScreenCapture();
  const room = new FakeLiveKit();
  const transport = new LiveKitMediaTransport(room);
  const config = configFor({ role: 'publisher', captureSource: 'screen' });
  transport.configureScreenCapture(screen);
  await expect(transport.connect(config, switches)).rejects.toThrow('Autorize a captura da tela antes');
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  vi.spyOn(screen, 'stream', 'get').mockReturnValue(stream);
  await expect(transport.connect(configFor({ role: 'publisher' }), switches)).rejects.toThrow('não corresponde');
  await transport.connect(config, switches);
  await transport.close();
  expect(room.asked.slice(1)).toEqual(['publish screen_share', 'disconnect false']);
  expect(stream.getTracks()[0]!.readyState).toBe('live');
  stream.getTracks()[0]!.stop();
});

test('a host who mutes before a shared screen is published isn’t heard', async () => {
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(new MediaStream([madeTrack('video')]));
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  onTestFinished(() => void vi.restoreAllMocks());
  const screen = new MobileScreenCapture();
  onTestFinished(() => screen.close());
  await screen.prepare(true);
  const [voice] = (await opened.mock.results[0]!.value).getAudioTracks();
  const room = new FakeLiveKit();
  let goOn = () => {};
  room.publishing = new Promise((resolve) => (goOn = resolve));
  const transport = new LiveKitMediaTransport(room);
  onTestFinished(() => transport.close());
  transport.configureScreenCapture(screen);
  const connected = transport.connect(configFor({ role: 'publisher', captureSource: 'screen' }), switches);
  await vi.waitFor(() => expect(room.asked.at(-1)).toBe('publish microphone'));
  expect(voice.enabled).toBe(true);
  await screen.setMicrophone(false);
  goOn();
  await connected;
  expect(voice.enabled).toBe(false);
});

test('notifies nobody after it was closed while connecting', async () => {
  const room = new FakeLiveKit();
  const transport = new LiveKitMediaTransport(room);
  const heard = vi.fn();
  transport.subscribe(heard);
  const connected = transport.connect(configFor({}), switches);
  await turn;
  await transport.close();
  await connected.catch(() => {});
  expect(heard).not.toHaveBeenCalled();
  expect(transport.state).toBe('connecting');
});

const speakers = [
  { identity: 'me', userId: 'eu' },
  { identity: 'host', userId: 'ana' },
];

test('an audio room plays its current speakers', async () => {
  const room = new FakeLiveKit();
  room.enter('host', 'audio', 'video');
  room.enter('guest', 'audio');
  const transport = new LiveKitAudioRoomTransport(undefined, room);
  await transport.connect(configFor({ captureSource: 'audio', audio: { speakers } }), switches);
  const heard = () => ['host', 'guest'].filter((identity) => room.publication(identity, 'audio').track);
  await vi.waitFor(() => expect(transport.playback).toBe('playing'));
  expect(heard()).toEqual(['host']);
  expect(room.publication('host', 'video').isDesired).toBe(false);

  room.activeSpeakers = [
    { identity: 'host', audioLevel: 0.5 },
    { identity: 'guest', audioLevel: 0.9 },
  ];
  room.emit('activeSpeakersChanged');
  expect([...transport.levels.value]).toEqual([['ana', 0.5]]);

  transport.updateSpeakers([{ identity: 'guest', userId: 'bia' }]);
  await turn();
  expect(heard()).toEqual(['guest']);
  expect(await transport.setOutput(false)).toBe(true);
  expect(room.publication('guest', 'audio').track!.mediaStreamTrack.enabled).toBe(false);
  const played = vi.spyOn(HTMLMediaElement.prototype, 'play');
  expect(await transport.setOutput(true)).toBe(true);
  // An iPhone pauses the voices during a phone call.
  const [player] = played.mock.contexts as HTMLMediaElement[];
  for (const [target, type] of [[document, 'visibilitychange'] as const, [window, 'phonecallend'] as const]) {
    player!.pause();
    target.dispatchEvent(new Event(type));
    expect(player!.paused).toBe(false);
  }
  played.mockRestore();
  await transport.close();
  expect(await transport.setOutput(true)).toBe(false);
});

test('sends a speaker’s voice from the capture, and reports a lost room', async () => {
  const capture = new AudioRoomCapture('');
  onTestFinished(() => capture.close());
  await capture.prepare();
  const sent = capture.stream!.getAudioTracks()[0];
  const room = new FakeLiveKit();
  const transport = new LiveKitAudioRoomTransport(capture, room);
  const audio = { seatIndex: 1, speakers };
  await transport.connect(configFor({ role: 'publisher', captureSource: 'audio', audio }), switches);
  expect(room.sent.get('microphone')?.mediaStreamTrack).toBe(sent);
  expect(capture.microphoneAudible).toBe(true);
  await room.reconnect();
  expect(transport.state).toBe('connected');
  room.refused = ['microphone'];
  await room.reconnect();
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'A conexão com a sala foi interrompida. Tente novamente.',
  });
  // The speaker has opened the room in another window.
  room.emit('disconnected', DisconnectReason.DUPLICATE_IDENTITY);
  expect(transport).toMatchObject({ isReplaced: true, message: 'Você está nesta sala em outra sessão.' });
  await transport.close();
  expect(capture.isClosed).toBe(true);
});
