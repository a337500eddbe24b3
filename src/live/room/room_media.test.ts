/*
 * Runs the media of a live against a fake backend, partly over real peer connections to a test
 * relay and partly with a fake vendor transport. Tests join or publish through the controller and
 * then read its phase, its message and the state of the tracks, which covers the path from the
 * join response to what the user sees. Some tests fake the timers late, after the steps that need
 * real ones. Timers and spies are restored after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { LiveMediaSession } from '../../media/media_session.ts';
import { LiveMediaTransport } from '../../media/media_transport.ts';
import { settle } from '../../testing/fake_live.ts';
import { pauseInSafari, pretendIPhone } from '../../testing/iphone.ts';
import { MediaLive } from '../../testing/media_live.ts';

let live: MediaLive;

beforeEach(() => {
  live = new MediaLive();
});
afterEach(() => {
  live.close();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Connecting takes real time, hence the long limit. While timers are faked, `vi.waitFor` also
 * advances them with each check.
 */
const reaches = (phase: string) => vi.waitFor(() => expect(live.controller.phase).toBe(phase), 10_000);

/**
 * Connects at once and records the calls. `break()` sets the state before it notifies, because the
 * state is read when the notification arrives.
 */
class VendorTransport extends LiveMediaTransport {
  connect = vi.fn(async () => {
    this.state = 'connected';
  });
  setMicrophone = vi.fn(async () => {});
  setCamera = vi.fn(async () => {});
  setSound = vi.fn(async () => {});
  renew = vi.fn(async () => {});
  close = vi.fn(async () => {});
  break() {
    this.state = 'failed';
    this.message = 'Sem vídeo.';
    this.notify();
  }
}

const vendorMap = (role: string) => ({
  provider: 'livekit',
  role,
  roomId: 'sala',
  identity: 'me',
  token: 'secret',
  expiresAt: new Date(Date.now() + 600_000).toISOString(),
});

test('a viewer gets the picture, switches the sound, and releases everything on leaving', async () => {
  await live.sendCamera();
  // Only timers are faked, so `Date` runs on. It happens before the join so that the count at the
  // end includes the timers of the whole visit.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  await live.controller.watch('sala');
  await reaches('connected');
  await vi.waitFor(() => expect(live.controller.media.videoView(true).stream?.getTracks()).toHaveLength(2), 10_000);
  expect(live.controller.media.videoView(true)).toMatchObject({ cover: true, mirror: false, muted: false });

  const stream = live.controller.media.remoteStream!;
  live.controller.media.sound.toggle();
  expect(stream.getAudioTracks()[0]!.enabled).toBe(false);
  live.controller.media.sound.toggle();
  expect(stream.getAudioTracks()[0]!.enabled).toBe(true);

  // `isMutedAutomatically` is set only when a call has silenced the live, not when the user did.
  const { sound } = live.controller.media;
  await live.controller.media.muteForPrivateCall();
  expect(sound).toMatchObject({ enabled: false, isMutedAutomatically: true });
  sound.toggle();
  expect(sound).toMatchObject({ enabled: true, isMutedAutomatically: false });
  // Here the user turns the sound off, so the call finds it silent already and must not claim the
  // silence as its own.
  sound.toggle();
  await live.controller.media.muteForPrivateCall();
  expect(sound.isMutedAutomatically).toBe(false);

  const { connection } = live.controller.media.link!.peer!;
  await live.controller.close();
  await settle();
  expect(connection.signalingState).toBe('closed');
  expect(stream.getTracks().every((track) => track.readyState === 'ended')).toBe(true);
  expect(live.controller.media.hasVideo).toBe(false);
  expect(vi.getTimerCount()).toBe(0);
});

test('a viewer whose connection is too slow for the picture is told so, and stays connected to the sound', async () => {
  await live.sendCamera();
  await live.controller.watch('sala');
  await reaches('connected');
  const { media } = live.controller;
  const peer = media.link!.peer!;
  // Rising byte counts mean that data still arrive, so what is missing is the picture and not the
  // connection.
  let bytes = 0;
  vi.spyOn(peer, 'receivedBytes').mockImplementation(async () => ++bytes);
  const lacksPicture = vi.spyOn(peer, 'lacksPicture').mockResolvedValue(true);
  await media.link!.checkFlow();
  expect(live.controller).toMatchObject({
    phase: 'connected',
    statusMessage: 'A conexão oscilou. Tentando recuperar o vídeo…',
  });
  expect(media.videoView(true).soundOnly).toBe(true);
  // After a short interruption the picture is still missing.
  bytes = 0;
  // The counter was set back, so the reading isn't higher than the last one and counts as a stall.
  // The check after it sees growth again.
  await media.link!.checkFlow();
  expect(live.controller.phase).toBe('interrupted');
  await media.link!.checkFlow();
  expect(live.controller).toMatchObject({ phase: 'connected', statusMessage: expect.stringContaining('oscilou') });
  lacksPicture.mockResolvedValue(false);
  await media.link!.checkFlow();
  expect(live.controller.statusMessage).toBeUndefined();
  expect(media.videoView(true).soundOnly).toBe(false);
});

test('an error of a device covers the state of the connection for a few seconds, or until that changes', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { controller } = live;
  controller.changePhase('connecting');
  controller.changePhase('interrupted', 'A conexão oscilou.');
  controller.media.showMessage('A câmera falhou.');
  expect(controller.statusMessage).toBe('A câmera falhou.');
  controller.changePhase('interrupted', 'A conexão oscilou.');
  expect(controller.statusMessage).toBe('A câmera falhou.');
  vi.advanceTimersByTime(6_000);
  expect(controller.statusMessage).toBe('A conexão oscilou.');

  controller.media.showMessage('A câmera falhou.');
  // The phase is the same, but a new text is enough to replace the message of the device. The
  // repetition above wasn't.
  controller.changePhase('interrupted', 'Encerrando…');
  expect(controller.statusMessage).toBe('Encerrando…');
});

test('a private call is never sent to the audience, and afterwards the host can turn the devices on again', async () => {
  live.host();
  await live.controller.publishing.prepareCamera();
  await live.controller.publishing.publish('Boa noite', 'Conversa');
  await reaches('connected');
  const { local } = live.controller.media;
  // The camera is read from `local.camera`, because a closed camera is no longer in the stream.
  const devices = () =>
    [local.stream!.getAudioTracks()[0]!, local.camera!].map(({ readyState, enabled }) => `${readyState} ${enabled}`);

  // An audio call takes the microphone alone. It is muted with `enabled`, so its track stays live,
  // and the camera goes on sending.
  await live.controller.media.muteForPrivateCall(false);
  expect(live.controller.media).toMatchObject({
    microphoneEnabled: false,
    cameraEnabled: true,
    sound: { enabled: false },
  });
  expect(devices()).toEqual(['live false', 'live true']);
  await live.controller.media.muteForPrivateCall(true);
  expect(live.controller.media.cameraEnabled).toBe(false);
  // Otherwise, many phones couldn't open a camera for the call.
  expect(devices()).toEqual(['live false', 'ended false']);
  expect(local.stream!.getVideoTracks()).not.toContain(local.camera);

  live.controller.media.toggleMicrophone();
  live.controller.media.toggleCamera();
  // The toggles don't return a promise. An ended track can't start again, so the camera comes back
  // as a new one.
  await vi.waitFor(() => expect(devices()).toEqual(['live true', 'live true']));
  expect(local.stream!.getVideoTracks()).toEqual([local.camera]);
});

test('a camera that the host has paused in Safari stays off when an audio call opens the microphone', async () => {
  pretendIPhone();
  live.host();
  await live.controller.publishing.prepareCamera();
  const { media } = live.controller;
  pauseInSafari(media.local.camera!);
  // The call asks for no camera. This one is ended by the step before the muting, which closes
  // paused devices.
  await media.muteForPrivateCall(false);
  expect([media.cameraEnabled, media.local.camera!.readyState]).toEqual([false, 'ended']);
});

// The first and third case have a media object that can't be used. The second has none, so the
// provider comes from the live and there is nothing to connect with.
test.each([
  ['a vendor without an address', { media: vendorMap('viewer') }],
  ['a vendor that only the live names', { live: { id: 'sala', status: 'live', mediaProvider: 'zego' } }],
  ['an unknown provider', { media: { provider: 'other' } }],
])('%s: the room is shown as unavailable', async (_name, join) => {
  live.join = join;
  await live.controller.watch('sala');
  expect(live.controller).toMatchObject({
    phase: 'failed',
    statusMessage: 'Esta transmissão está indisponível no momento.',
  });
  // The join succeeded on the server, so the failed visit must also be left there, once.
  expect(live.count('POST', '/lives/:id/leave')).toBe(1);
});

test('an invalid media response fails the join', async () => {
  // An offer where an answer is expected is rejected before it reaches the peer connection.
  live.backend.on('POST', '/lives/:id/media', () => ({ description: { type: 'offer', sdp: '' } }));
  await live.controller.watch('sala');
  expect(live.controller.statusMessage).toBe('Resposta do servidor de vídeo inválida.');
});

test('a vendor sends the camera of the preview, and its failure fails the room', async () => {
  const transport = new VendorTransport();
  live.controller.media.createTransport = async () => transport;
  live.host();
  live.join.media = vendorMap('publisher');
  await live.controller.publishing.prepareCamera();
  const preview = live.controller.media.local;
  const configured = vi.spyOn(transport, 'configureCamera');
  expect(await live.controller.publishing.publish('Boa noite', 'Conversa')).toBe(true);
  expect(configured).toHaveBeenCalledWith(preview);
  // No other feature may open the microphone meanwhile.
  expect(MediaCaptureLock.acquireAudioRoom({})).toBe(false);
  expect(live.controller.phase).toBe('connected');

  // Mutes at once, even if the vendor takes long to respond.
  transport.setMicrophone.mockReturnValueOnce(new Promise(() => {}));
  live.controller.media.toggleMicrophone();
  // Checked without waiting: the track has to be off before the first await, while the vendor's
  // promise never settles.
  expect(preview.stream!.getAudioTracks()[0]!.enabled).toBe(false);
  await vi.waitFor(() => expect(live.controller.media.microphoneEnabled).toBe(false));

  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new Error('gone'));
  // `stop()` fires no `ended` event, so the test dispatches it, as if the device had been
  // unplugged. Reopening fails too, so the camera is lost and the vendor must be told.
  preview.camera!.stop();
  preview.camera!.dispatchEvent(new Event('ended'));
  await vi.waitFor(() => expect(transport.setCamera).toHaveBeenLastCalledWith(false));
  open.mockRestore();
  live.controller.media.toggleCamera();
  await vi.waitFor(() => expect(live.controller.media.cameraEnabled).toBe(true));

  // A plain error has no text for the user, so the general message about devices is shown.
  transport.setCamera.mockRejectedValue(new Error('x'));
  live.controller.media.toggleCamera();
  await vi.waitFor(() =>
    expect(live.controller.statusMessage).toBe('Não foi possível alterar o dispositivo. Tente novamente.'),
  );
  // The camera is off anyway, because the app itself captures it.
  expect(live.controller.media.cameraEnabled).toBe(false);

  transport.break();
  expect(live.controller).toMatchObject({ phase: 'failed', statusMessage: 'Sem vídeo.' });
  await live.controller.close();
  expect(transport.close).toHaveBeenCalledOnce();
});

test.each([
  ['that was lost', false, 2],
  ['that goes on in another window', true, 1],
])('a live %s reconnects only if that ends no other session', async (_name, replaced, joins) => {
  const transport = new VendorTransport();
  live.controller.media.createTransport = async () => transport;
  live.join.media = vendorMap('viewer');
  await live.controller.watch('sala');
  expect(live.controller.phase).toBe('connected');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  // Set before `break()`, because the flag is read when the failure is reported.
  transport.isReplaced = replaced;
  transport.break();
  // One join is the first visit. The return of the network would add a second, unless another
  // window has taken over the session, which a new join would end.
  dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(2_000);
  await settle();
  expect(live.count('POST', '/lives/:id/join')).toBe(joins);
});

test('media that never connect fail after 20 seconds, while the clock of a battle goes on', async () => {
  await live.sendCamera();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  // Answers the offer, but closes the connection.
  live.backend.on('POST', '/lives/:id/media', async ({ body }) => {
    // A valid answer lets the opening go on, and the closed connection then keeps the live in
    // `connecting` up to the timeout.
    const sdp = await live.relay.answer((body!.description as { sdp: string }).sdp);
    live.relay.connections[0]!.close();
    return { description: { type: 'answer', sdp } };
  });
  await live.controller.watch('sala');
  await vi.advanceTimersByTimeAsync(19_000);
  expect(live.controller.phase).toBe('connecting');
  // The battle starts at 19 seconds. The media fail one second later, and the battle must go on
  // asking the server: at least five requests within six seconds.
  live.controller.features.battles.apply({ duo: null, pk: { id: 'b', status: 'active', challenger: { id: 'sala' } } });
  await vi.advanceTimersByTimeAsync(1_000);
  expect(live.controller).toMatchObject({
    phase: 'failed',
    statusMessage: 'O vídeo foi interrompido. Toque em reconectar para continuar.',
  });
  await vi.advanceTimersByTimeAsync(5_000);
  expect(live.count('GET', '/lives/:id/pk')).toBeGreaterThan(4);
});

test('an audio room has sound only when its transport confirms it, and only the latest request counts', async () => {
  // Holds the open requests, so that the test can answer them in its own order.
  const responses: Array<(plays: boolean) => void> = [];
  const transport = Object.defineProperty(new VendorTransport(), 'output', {
    value: { setOutput: () => new Promise<boolean>((resolve) => responses.push(resolve)) },
  });
  live.live = { source: 'audio' };
  vi.spyOn(live.controller.features.seats, 'open').mockImplementation(() =>
    live.controller.media.runSession(
      new LiveMediaSession(new LiveMediaConfig(vendorMap('viewer')), transport, Date.now, () =>
        Promise.reject(new Error()),
      ),
      { camera: false, microphone: false, sound: true },
    ),
  );
  await live.controller.watch('sala');
  const { sound } = live.controller.media;
  expect([live.controller.phase, sound.enabled]).toEqual(['connected', true]);

  // The first toggle asks for silence, the second for sound. Until the second is confirmed, the
  // sound counts as off and starting.
  sound.toggle();
  sound.toggle();
  expect(sound).toMatchObject({ enabled: false, starting: true });
  responses[1]!(true);
  await vi.waitFor(() => expect(sound).toMatchObject({ enabled: true, starting: false }));
  // The late answer to the first toggle is out of date and changes nothing.
  responses[0]!(true);
  await settle();
  expect(sound.enabled).toBe(true);
});
