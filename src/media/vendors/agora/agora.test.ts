import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeAgora } from '../../../testing/fake_agora.ts';
import { pauseInSafari, phoneCalls, pretendIPhone } from '../../../testing/iphone.ts';
import { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { closePausedDevices } from '../../capture/watch_device.ts';
import { LiveMediaConfig } from '../../media_config.ts';
import { AgoraAudioRoomTransport } from './agora_audio_room_transport.ts';
import { AgoraMediaTransport } from './agora_media_transport.ts';

const switches = { camera: true, microphone: true, sound: true };

const configFor = (changes: object) =>
  new LiveMediaConfig({
    provider: 'agora',
    role: 'viewer',
    roomId: 'sala',
    identity: 'me',
    hostIdentity: '1',
    appId: 'app',
    uid: 7,
    token: 'secret',
    expiresAt: '2099-01-01T00:00:00Z',
    ...changes,
  });

const turn = () => new Promise((resolve) => setTimeout(resolve));

test('a viewer receives only the host, also after switches and a reconnect', async () => {
  const agora = new FakeAgora();
  agora.enter(1, 'audio', 'video');
  agora.enter(2, 'audio');
  const transport = new AgoraMediaTransport(agora);
  onTestFinished(() => transport.close());
  await transport.connect(configFor({}), switches);
  expect(agora.asked).toEqual(['join app sala secret 7 audience', 'subscribe 1 audio', 'subscribe 1 video']);
  expect(transport.state).toBe('connected');
  expect(transport.video?.getTracks()).toHaveLength(2);
  await transport.setSound(false);
  expect(transport.video!.getAudioTracks()[0]!.enabled).toBe(false);
  agora.mute(1, 'video');
  await turn();
  expect(transport.video!.getTracks()).toEqual([expect.objectContaining({ kind: 'audio' })]);

  const renew = vi.fn();
  transport.requestRenewal = renew;
  agora.emit('token-privilege-will-expire');
  expect(renew).toHaveBeenCalledOnce();
  await transport.renew(configFor({ token: 'fresh' }));
  expect(agora.asked.at(-1)).toBe('renew fresh');

  agora.enter(3);
  const seen: string[] = [];
  transport.subscribe(() => seen.push(transport.state));
  await agora.reconnect();
  await turn();
  expect([seen[0], seen.at(-1)]).toEqual(['interrupted', 'connected']);
  expect(transport.video!.getTracks()).toEqual([expect.objectContaining({ readyState: 'live', enabled: false })]);
  agora.emit('connection-state-change', 'DISCONNECTED', 'CONNECTED', 'NETWORK_ERROR');
  expect(transport).toMatchObject({
    state: 'failed',
    message: 'A conexão com a live foi interrompida. Tente novamente.',
  });
});

test.each([
  ['no host', { hostIdentity: 'ana' }, undefined, 'Esta transmissão está indisponível no momento.'],
  ['a refused ticket', {}, 'INVALID_TOKEN', 'Esta transmissão está indisponível no momento.'],
  ['no connection to the server', {}, 'NETWORK_TIMEOUT', 'Não foi possível conectar à live. Tente novamente.'],
])('shows why connecting has failed: %s', async (_name, changes, code, message) => {
  const agora = new FakeAgora();
  if (code) agora.refusal = { code };
  const transport = new AgoraMediaTransport(agora);
  onTestFinished(() => transport.close());
  await expect(transport.connect(configFor(changes), switches)).rejects.toThrow(message);
});

test('refuses a battle with a live of another Agora app', async () => {
  const live = new AgoraMediaTransport(new FakeAgora());
  await live.connect(configFor({}), switches);
  const same = new AgoraMediaTransport(new FakeAgora());
  await same.connect(configFor({ roomId: 'outra' }), switches);
  await same.close();
  const other = configFor({ appId: 'other' });
  const refused = new AgoraMediaTransport(new FakeAgora());
  await expect(refused.connect(other, switches)).rejects.toThrow('Não foi possível conectar este PK. Tente novamente.');
  await Promise.all([live.close(), refused.close()]);
  const later = new AgoraMediaTransport(new FakeAgora());
  onTestFinished(() => later.close());
  await later.connect(other, switches);
});

test('in an audio room, the SDK opens the speaker’s microphone and plays the music', async () => {
  const capture = new AudioRoomCapture('');
  onTestFinished(() => capture.close());
  await capture.prepare();
  const agora = new FakeAgora();
  const transport = new AgoraAudioRoomTransport(capture, agora);
  const speakers = [
    { uid: 7, userId: 'eu' },
    { uid: 1, userId: 'ana' },
  ];
  const config = configFor({ role: 'publisher', captureSource: 'audio', audio: { seatIndex: 0, speakers } });
  await transport.connect(config, { ...switches, microphone: false });
  expect(capture.stream).toBeUndefined();
  const [voice] = agora.sent;
  expect(voice).toMatchObject({ source: 'microphone', volume: 0, heard: 0 });

  agora.enter(1, 'audio');
  agora.enter(2, 'audio');
  await vi.waitFor(() => expect([...transport.levels.value]).toEqual([['ana', 0.5]]));
  await transport.setMicrophone(true);
  expect(voice!.volume).toBe(100);
  await vi.waitFor(() => expect([...transport.levels.value.keys()]).toEqual(['eu', 'ana']));
  transport.updateSpeakers([{ uid: 2, userId: 'bia' }]);
  await vi.waitFor(() => expect(agora.asked.slice(-2)).toEqual(['unsubscribe 1 audio', 'subscribe 2 audio']));

  await expect(transport.startMusic('', 1, 0.5)).rejects.toMatchObject({ code: 'FETCH_AUDIO_FILE_FAILED' });
  await transport.startMusic('/one.mp3', 1, 0.125);
  expect(agora.sent.map(({ source, volume }) => [source, volume])).toEqual([
    ['microphone', 100],
    ['/one.mp3', 13],
  ]);
  await transport.startMusic('/two.mp3', 0, 0.5);
  expect(await transport.musicStatus()).toEqual({});
  agora.sent[1]!.end();
  expect(await transport.musicStatus()).toEqual({ completed: true });
  await transport.stopMusic();
  expect(agora.sent).toEqual([voice]);
  await transport.close();
  expect([voice!.closed, capture.isClosed]).toEqual([true, true]);
  await expect(transport.startMusic('/two.mp3', 1, 1)).rejects.toThrow('publisher unavailable');
});

test('replaces an unplugged microphone, and reports when there is no other one', async () => {
  const capture = new AudioRoomCapture('');
  capture.onMicrophoneLost = vi.fn();
  await capture.prepare();
  const agora = new FakeAgora();
  const transport = new AgoraAudioRoomTransport(capture, agora);
  onTestFinished(() => transport.close());
  const config = configFor({ role: 'publisher', captureSource: 'audio', audio: { seatIndex: 0 } });
  await transport.connect(config, { ...switches, microphone: false });
  const headset = agora.sent[0]!;
  headset.unplug();
  await vi.waitFor(() => expect(agora.sent).toEqual([expect.objectContaining({ closed: false, heard: 0 })]));
  expect(headset.closed).toBe(true);

  agora.hasMicrophone = false;
  agora.sent[0]!.unplug();
  await vi.waitFor(() => expect(capture.onMicrophoneLost).toHaveBeenCalledOnce());
  await expect(transport.setMicrophone(true)).rejects.toBeDefined();
  agora.hasMicrophone = true;
  await transport.setMicrophone(false);
  expect(agora.sent).toEqual([]);
  await transport.setMicrophone(true);
  expect(agora.sent).toEqual([expect.objectContaining({ closed: false, volume: 100 })]);

  // The speaker has opened the room in another window.
  agora.emit('connection-state-change', 'DISCONNECTED', 'CONNECTED', 'UID_BANNED');
  expect(transport).toMatchObject({ isReplaced: true, message: 'Você está nesta sala em outra sessão.' });
});

test('after a phone call on an iPhone, another microphone is sent, unless the user has paused it', async () => {
  pretendIPhone();
  const capture = new AudioRoomCapture('');
  capture.onMicrophoneLost = vi.fn();
  await capture.prepare();
  const agora = new FakeAgora();
  const transport = new AgoraAudioRoomTransport(capture, agora);
  onTestFinished(() => transport.close());
  await transport.connect(configFor({ role: 'publisher', captureSource: 'audio', audio: { seatIndex: 0 } }), switches);
  for (let call = 0; call < 2; call++) {
    const silent = agora.sent[0]!;
    phoneCalls['in a banner over the page'](silent.getMediaStreamTrack());
    await vi.waitFor(() => expect(agora.sent).toEqual([expect.objectContaining({ closed: false, volume: 100 })]));
    expect(silent.closed).toBe(true);
  }
  const paused = agora.sent[0]!;
  pauseInSafari(paused.getMediaStreamTrack());
  closePausedDevices();
  expect(capture.onMicrophoneLost).toHaveBeenCalledOnce();
  await transport.setMicrophone(false);
  expect([paused.closed, agora.sent]).toEqual([true, []]);
});

test('a speaker who switches off while joining is never heard', async () => {
  const agora = new FakeAgora();
  const transport = new AgoraAudioRoomTransport(undefined, agora);
  onTestFinished(() => transport.close());
  const config = configFor({ role: 'publisher', captureSource: 'audio', audio: { seatIndex: 0 } });
  const connecting = transport.connect(config, switches);
  await transport.setMicrophone(false);
  await connecting;
  expect(agora.sent).toEqual([expect.objectContaining({ volume: 0, heard: 0 })]);
});

test('leaving while the microphone is being published closes it at once', async () => {
  const agora = new FakeAgora();
  const microphone = await agora.createMicrophoneAudioTrack();
  agora.createMicrophoneAudioTrack = async () => microphone;
  // Without a network, publishing never ends.
  agora.publish = vi.fn(() => new Promise<void>(() => {}));
  const transport = new AgoraAudioRoomTransport(undefined, agora);
  void transport.connect(configFor({ role: 'publisher', captureSource: 'audio', audio: { seatIndex: 0 } }), switches);
  await vi.waitFor(() => expect(agora.publish).toHaveBeenCalled());
  await transport.close();
  expect(microphone.closed).toBe(true);
});

test('leaving while the browser asks for another microphone closes that one too', async () => {
  const agora = new FakeAgora();
  const opened = vi.spyOn(agora, 'createMicrophoneAudioTrack');
  const transport = new AgoraAudioRoomTransport(undefined, agora);
  await transport.connect(configFor({ role: 'publisher', captureSource: 'audio', audio: { seatIndex: 0 } }), switches);
  let goOn = () => {};
  agora.opening = new Promise((resolve) => (goOn = resolve));
  agora.sent[0]!.unplug();
  await vi.waitFor(() => expect(opened).toHaveBeenCalledTimes(2));
  await transport.close();
  goOn();
  const microphone = await opened.mock.results[1]!.value;
  await vi.waitFor(() => expect(microphone.closed).toBe(true));
});

test('a room that is muted while connecting stays muted', async () => {
  const transport = new AgoraAudioRoomTransport(undefined, new FakeAgora());
  onTestFinished(() => transport.close());
  const connecting = transport.connect(configFor({ captureSource: 'audio' }), switches);
  await transport.setOutput(false);
  await connecting;
  expect(transport.playback).toBe('muted');
});
