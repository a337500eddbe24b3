import { DisconnectReason } from 'livekit-client';
import { expect, test, vi } from 'vitest';
import { FakeLiveKit } from '../../../testing/fake_livekit.ts';
import { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { MobileScreenCapture } from '../../capture/screen_capture.ts';
import { LiveMediaConfig } from '../../media_config.ts';
import { LiveKitAudioRoomTransport } from './livekit_audio_room_transport.ts';
import { LiveKitMediaTransport } from './livekit_media_transport.ts';

const switches = { camera: true, frontCamera: false, microphone: true, sound: true };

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

test('a viewer receives the host and nobody else, through switches and a lost connection', async () => {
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
  // Whoever plays it hears the host on.
  expect(transport.video).toBe(video);
  expect(video!.getTracks()).toEqual([voice]);
  room.publication('host', 'video').mute(false);
  await turn();
  expect(video!.getTracks()).toHaveLength(2);

  const seen: string[] = [];
  transport.addListener(() => seen.at(-1) !== transport.state && seen.push(transport.state));
  await room.reconnect();
  await turn();
  expect(seen).toEqual(['interrupted', 'connected']);
  expect(transport.video).toBe(video);
  expect(video!.getAudioTracks()).toEqual([expect.objectContaining({ enabled: false })]);
  expect(video!.getAudioTracks()[0]).not.toBe(voice);

  room.emit('disconnected');
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'A conexão com a live foi interrompida. Tente novamente.',
  });
  await transport.close();
  expect(room.isForgotten).toBe(true);
});

test('a host sends the camera, on the side that was chosen', async () => {
  const room = new FakeLiveKit();
  const transport = new LiveKitMediaTransport(room);
  await transport.connect(configFor({ role: 'publisher' }), switches);
  expect(transport.video?.getVideoTracks()).toHaveLength(1);
  // A webcam doesn't say where it looks, and there is no other one.
  await expect(transport.switchCamera(true)).rejects.toThrow('Não foi possível trocar a câmera.');
  vi.spyOn(MediaStreamTrack.prototype, 'getSettings').mockReturnValue({ facingMode: 'environment' });
  await transport.switchCamera(true);
  vi.restoreAllMocks();
  await transport.setCamera(false);
  expect(transport.video).toBeUndefined();
  await transport.setCamera(true);
  await transport.close();
  expect(room.asked.slice(1)).toEqual([
    ...['camera true environment', 'microphone true', 'turn user', 'camera false user', 'camera true user'],
    'disconnect true',
  ]);
});

test('a shared screen is sent as it is and goes on when the room is left', async () => {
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
  stream.getTracks()[0]!.stop();
});

test('left while it connects, it says nothing', async () => {
  const room = new FakeLiveKit();
  const transport = new LiveKitMediaTransport(room);
  const heard = vi.fn();
  transport.addListener(heard);
  const connected = transport.connect(configFor({}), switches);
  await turn;
  await transport.close();
  await connected.catch(() => {});
  expect(heard).not.toHaveBeenCalled();
  expect(transport.state).toBe('connecting');
});

test.each(['createTracks', 'publishTrack'] as const)('left during %s, the camera goes off at once', async (step) => {
  const room = new FakeLiveKit();
  const { localParticipant } = room;
  const [camera] = await localParticipant.createTracks({ video: {} });
  let goOn = () => {};
  const waiting = vi.fn(() => new Promise<void>((resolve) => (goOn = resolve)));
  localParticipant.createTracks = async () => {
    if (step === 'createTracks') await waiting();
    return [camera!];
  };
  if (step === 'publishTrack') localParticipant.publishTrack = waiting;
  const transport = new LiveKitMediaTransport(room);
  const connecting = transport.connect(configFor({ role: 'publisher' }), switches);
  await vi.waitFor(() => expect(waiting).toHaveBeenCalled());
  await transport.close();
  // An open device is let go of as soon as it is known.
  if (step === 'createTracks') goOn();
  await turn();
  expect(camera!.mediaStreamTrack.readyState).toBe('ended');
  goOn();
  await connecting;
  expect(room.asked.at(-1)).toBe('disconnect true');
});

const speakers = [
  { identity: 'me', userId: 'eu' },
  { identity: 'host', userId: 'ana' },
];

test('an audio room hears its speakers, whoever they are at the moment', async () => {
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
  expect(await transport.setOutput(true)).toBe(true);
  await transport.close();
  expect(await transport.setOutput(true)).toBe(false);
});

test('a seat’s voice is sent from the capture, and a room that lost it is told', async () => {
  const capture = new AudioRoomCapture('');
  await capture.prepare();
  const sent = capture.stream!.getAudioTracks()[0];
  const room = new FakeLiveKit();
  const transport = new LiveKitAudioRoomTransport(capture, room);
  const audio = { seatIndex: 1, speakers };
  await transport.connect(configFor({ role: 'publisher', captureSource: 'audio', audio }), switches);
  expect(room.sent.get('microphone')?.track?.mediaStreamTrack).toBe(sent);
  expect(capture.microphoneAudible).toBe(true);
  await room.reconnect();
  expect(transport.state).toBe('connected');
  room.sent.clear();
  await room.reconnect();
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'A conexão com a sala foi interrompida. Tente novamente.',
  });
  // Its person speaks from another window now.
  room.emit('disconnected', DisconnectReason.DUPLICATE_IDENTITY);
  expect(transport).toMatchObject({ replaced: true, message: 'Você está nesta sala em outra sessão.' });
  await transport.close();
  expect(capture.isClosed).toBe(true);
});
