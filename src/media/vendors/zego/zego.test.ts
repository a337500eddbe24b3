import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ZegoExpressEngine } from 'zego-express-engine-webrtc';
import { FakeZego } from '../../../testing/fake_zego.ts';
import { phoneCalls, pretendIPhone } from '../../../testing/iphone.ts';
import { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { LocalMedia } from '../../capture/local_media.ts';
import { MobileScreenCapture } from '../../capture/screen_capture.ts';
import { LiveMediaConfig } from '../../media_config.ts';
import { ZegoAudioRoomTransport } from './zego_audio_room_transport.ts';
import { ZegoEngineLease } from './zego_engine.ts';
import { ZegoMediaTransport } from './zego_media_transport.ts';

const switches = { camera: true, microphone: true, sound: true };

const configFor = (changes: object) =>
  new LiveMediaConfig({
    provider: 'zego',
    role: 'viewer',
    roomId: 'sala',
    identity: 'me',
    appId: '123',
    hostStreamId: 'host',
    token: 'secret',
    expiresAt: '2099-01-01T00:00:00Z',
    ...changes,
  });

let engines: FakeZego[];
let lease: ZegoEngineLease;

beforeEach(() => {
  engines = [new FakeZego()];
  lease = new ZegoEngineLease(() => {
    if (engines.at(-1)!.destroyed) engines.push(new FakeZego());
    return engines.at(-1) as unknown as ZegoExpressEngine;
  });
});

test('a viewer receives only the host, also after switches and a reconnect', async () => {
  const [zego] = engines as [FakeZego];
  zego.senders.set('sala', ['other', 'host']);
  const transport = new ZegoMediaTransport(lease);
  await transport.connect(configFor({}), switches);
  expect(zego.asked).toEqual(['login sala secret me', 'play host']);
  await vi.waitFor(() => expect(transport.state).toBe('connected'));
  expect(transport.video?.getTracks()).toHaveLength(2);
  await transport.setSound(false);
  expect(transport.video!.getAudioTracks()[0]!.enabled).toBe(false);
  zego.emit('remoteCameraStatusUpdate', 'host', 'MUTE');
  await vi.waitFor(() => expect(transport.video!.getVideoTracks()).toEqual([]));
  expect(transport.video!.getAudioTracks()).toHaveLength(1);
  zego.emit('remoteCameraStatusUpdate', 'host', 'OPEN');

  transport.requestRenewal = () => void transport.renew(configFor({ token: 'fresh' }));
  zego.emit('tokenWillExpire', 'sala');
  expect(zego.asked.at(-1)).toBe('renew fresh sala');

  zego.emit('roomStateChanged', 'outra', 'KICKOUT', 1002055);
  const seen = new Set<string>();
  transport.subscribe(() => seen.add(transport.state));
  const before = transport.video!.getTracks();
  await zego.reconnect('sala');
  await vi.waitFor(() => expect(transport.video!.getTracks().some((track) => before.includes(track))).toBe(false));
  expect([...seen]).toEqual(['interrupted', 'connected']);
  expect(transport.video!.getAudioTracks()).toEqual([expect.objectContaining({ enabled: false })]);
  zego.emit('roomStateChanged', 'sala', 'KICKOUT', 1002055);
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'A conexão com a live foi interrompida. Tente novamente.',
  });
  await transport.close();
  expect(zego.asked.slice(-2)).toEqual(['stop host', 'logout sala']);
  expect(zego.destroyed).toBe(true);
});

test('replaces an unplugged microphone, and reports when there is no other one', async () => {
  const [zego] = engines as [FakeZego];
  const capture = new AudioRoomCapture('');
  capture.onMicrophoneLost = vi.fn();
  await capture.prepare();
  const transport = new ZegoAudioRoomTransport(capture, lease);
  onTestFinished(() => transport.close());
  const config = configFor({ role: 'publisher', streamId: 'mine', captureSource: 'audio', audio: { seatIndex: 0 } });
  await transport.connect(config, { ...switches, microphone: false });
  const own = zego.sent.get('mine')!;
  const device = () => own.tracks[0]!.readyState;
  zego.unplug(own);
  await vi.waitFor(() => expect(device()).toBe('live'));

  zego.hasMoreDevices = false;
  zego.unplug(own);
  await vi.waitFor(() => expect(capture.onMicrophoneLost).toHaveBeenCalledOnce());
  await expect(transport.setMicrophone(true)).rejects.toThrow();
  expect(own.volume).toBe(0);
  zego.hasMoreDevices = true;
  await transport.setMicrophone(true);
  expect([device(), own.volume]).toEqual(['live', 100]);

  // The speaker has opened the room in another window. The stream's state is the first to change.
  const gone = { streamID: 'mine', state: 'NO_PUBLISH', errorCode: 1002050 };
  zego.emit('publisherStateUpdate', gone);
  expect(transport).toMatchObject({ isReplaced: true, message: 'Você está nesta sala em outra sessão.' });
});

test('replaces the microphone after each phone call on an iPhone', async () => {
  pretendIPhone();
  const [zego] = engines as [FakeZego];
  const transport = new ZegoAudioRoomTransport(undefined, lease);
  onTestFinished(() => transport.close());
  const config = configFor({ role: 'publisher', streamId: 'mine', captureSource: 'audio', audio: { seatIndex: 0 } });
  await transport.connect(config, switches);
  const own = zego.sent.get('mine')!;
  for (let call = 0; call < 2; call++) {
    const [silent] = own.tracks;
    phoneCalls['in a banner over the page'](silent!);
    await vi.waitFor(() => expect(own.tracks).not.toContain(silent));
    expect([silent!.readyState, own.tracks[0]!.readyState]).toEqual(['ended', 'live']);
  }
});

test('leaving while the browser asks for another microphone closes that one too', async () => {
  const [zego] = engines as [FakeZego];
  const transport = new ZegoAudioRoomTransport(undefined, lease);
  const config = configFor({ role: 'publisher', streamId: 'mine', captureSource: 'audio', audio: { seatIndex: 0 } });
  await transport.connect(config, switches);
  const own = zego.sent.get('mine')!;
  const [headset] = own.tracks;
  let goOn = () => {};
  zego.opening = new Promise((resolve) => (goOn = resolve));
  const asking = vi.spyOn(zego, 'useAudioDevice');
  const destroyed = vi.spyOn(zego, 'destroyStream');
  zego.unplug(own);
  await vi.waitFor(() => expect(asking).toHaveBeenCalled());
  await transport.close();
  // The engine would lose track of a device that opens for a destroyed stream.
  expect(destroyed).not.toHaveBeenCalled();
  goOn();
  await vi.waitFor(() => expect(own.tracks).not.toContain(headset));
  await vi.waitFor(() => expect(own.tracks[0]!.readyState).toBe('ended'));
});

test('leaves a shared screen open after the live', async () => {
  const screen = new MobileScreenCapture();
  const stream = await navigator.mediaDevices.getUserMedia({ video: true, audio: true });
  vi.spyOn(screen, 'stream', 'get').mockReturnValue(stream);
  const transport = new ZegoMediaTransport(lease);
  transport.configureScreenCapture(screen);
  const config = configFor({ role: 'publisher', streamId: 'mine', captureSource: 'screen' });
  await transport.connect(config, switches);
  expect(engines[0]!.sent.get('mine')!.tracks).toHaveLength(2);
  await transport.close();
  expect(stream.getTracks().map(({ readyState }) => readyState)).toEqual(['live', 'live']);
  for (const track of stream.getTracks()) track.stop();
});

test('leaving while the camera is being published closes it', async () => {
  const [zego] = engines as [FakeZego];
  const local = new LocalMedia();
  onTestFinished(() => local.stop());
  await local.openCamera(() => true);
  const copy = vi.spyOn(local.camera!, 'clone');
  const making = vi.spyOn(zego, 'createZegoStream');
  // A destroyed engine does nothing here.
  zego.destroyStream = () => {};
  const transport = new ZegoMediaTransport(lease);
  transport.configureCamera(local);
  const connecting = transport.connect(configFor({ role: 'publisher', streamId: 'mine' }), switches);
  await vi.waitFor(() => expect(making).toHaveBeenCalled(), { interval: 0 });
  await transport.close();
  await connecting;
  expect(copy.mock.results.map(({ value }) => value.readyState)).toEqual(['ended']);
});

test('two lives share the engine if the back-end allows it', async () => {
  const several = { multiRoomEnabled: true };
  const live = new ZegoMediaTransport(lease);
  await live.connect(configFor(several), switches);
  const refusals: Array<[object, string]> = [
    [{}, 'O PK está indisponível nesta transmissão.'],
    [{ ...several, roomId: 'outra', identity: 'you' }, 'Não foi possível conectar este PK. Tente novamente.'],
    [several, 'Esta sessão de vídeo já está conectada.'],
  ];
  for (const [changes, message] of refusals) {
    const refused = new ZegoMediaTransport(lease);
    await expect(refused.connect(configFor({ roomId: 'sala', ...changes }), switches)).rejects.toThrow(message);
    await refused.close();
  }
  const audio = new ZegoAudioRoomTransport(undefined, lease);
  const audioRoom = configFor({ roomId: 'audio', captureSource: 'audio' });
  await expect(audio.connect(audioRoom, switches)).rejects.toThrow('media engine already owned');

  const opponent = new ZegoMediaTransport(lease);
  await opponent.connect(configFor({ ...several, roomId: 'outra' }), switches);
  await live.close();
  expect(engines[0]!.destroyed).toBe(false);
  await opponent.close();
  expect(engines[0]!.destroyed).toBe(true);
  const later = new ZegoAudioRoomTransport(undefined, lease);
  onTestFinished(() => later.close());
  await later.connect(audioRoom, switches);
  expect(later.state).toBe('connected');
});

test('explains a login that is refused because of a second room', async () => {
  engines[0]!.refusal = { code: 1002036 };
  const transport = new ZegoMediaTransport(lease);
  onTestFinished(() => transport.close());
  await expect(transport.connect(configFor({}), switches)).rejects.toThrow('O PK está indisponível nesta transmissão.');
});

test('in an audio room, the SDK opens the speaker’s microphone and plays the music', async () => {
  const [zego] = engines as [FakeZego];
  zego.senders.set('sala', ['ana', 'bia']);
  const capture = new AudioRoomCapture('');
  onTestFinished(() => capture.close());
  await capture.prepare();
  const transport = new ZegoAudioRoomTransport(capture, lease);
  const speakers = [
    { streamId: 'mine', userId: 'eu' },
    { streamId: 'ana', userId: 'u1' },
  ];
  const audio = { seatIndex: 0, speakers };
  const config = configFor({ role: 'publisher', streamId: 'mine', captureSource: 'audio', audio });
  await transport.connect(config, { ...switches, microphone: false });
  expect(zego.asked).toEqual(['login sala secret me', 'play ana', 'publish mine silently']);
  await transport.setMicrophone(true);
  expect(zego.sent.get('mine')!.volume).toBe(100);

  zego.emit('capturedSoundLevelUpdate', 37.5);
  zego.emit('soundLevelUpdate', [
    { streamID: 'ana', soundLevel: 140, type: 'pull' },
    { streamID: 'bia', soundLevel: 20, type: 'pull' },
  ]);
  expect(Object.fromEntries(transport.levels.value)).toEqual({ eu: 0.375, u1: 1 });

  transport.updateSpeakers([{ streamId: 'bia', userId: 'u2' }]);
  await vi.waitFor(() => expect(zego.asked.slice(-2)).toEqual(['stop ana', 'play bia']));
  await expect(transport.startMusic('blob:gone', 1, 0.5)).rejects.toThrow();
  await transport.startMusic('/assets/orvik/sounds/message.mp3', 1, 0.5);
  expect(zego.sent.get('mine')!.music).toEqual([expect.objectContaining({ paused: false, volume: 0.5 })]);
  expect(zego.musicVolume).toBeUndefined();
  // Players on iPhones keep their volume.
  const volume = vi.spyOn(HTMLMediaElement.prototype, 'volume', 'get').mockReturnValue(1);
  await transport.musicVolumes(1, 0.25);
  expect(zego.musicVolume).toBe(25);
  volume.mockRestore();
  await transport.stopMusic();
  expect(zego.sent.get('mine')!.music).toEqual([]);
  await transport.close();
  expect([zego.destroyed, capture.isClosed]).toEqual([true, true]);
});
