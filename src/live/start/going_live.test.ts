import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import { settle } from '../../testing/fake_live.ts';
import { MediaLive } from '../../testing/media_live.ts';
import { loseConnection } from '../../testing/page_relay.ts';

let live: MediaLive;

beforeEach(() => {
  live = new MediaLive();
  live.host();
});
afterEach(() => {
  live.close();
  vi.restoreAllMocks();
});

const game = { title: ' Noite de jogo ', gameName: 'Xadrez' };

/** Replaces the browser's choice of a screen, which tests can't use. */
function shareCanvas(sound?: MediaStreamTrack) {
  const canvas = document.createElement('canvas');
  canvas.getContext('2d')!.fillRect(0, 0, 10, 10);
  const screen = canvas.captureStream(5);
  if (sound) screen.addTrack(sound);
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockResolvedValue(screen);
  return {
    screen,
    stopSharing: () => {
      const [track] = screen.getVideoTracks();
      track!.stop();
      track!.dispatchEvent(new Event('ended'));
    },
  };
}

test('a camera live shows a preview, starts, and releases the camera at the end', async () => {
  expect(await live.controller.publishing.publish('Boa noite', 'Conversa')).toBe(false);
  expect(live.backend.requests).toEqual([]);

  await Promise.all([live.controller.publishing.prepareCamera(), live.controller.publishing.prepareCamera()]);
  expect(live.controller.media.videoView(true)).toMatchObject({ mirror: true, muted: true });
  live.controller.media.showMessage('Não foi possível trocar a câmera.');
  const starting = live.controller.publishing.publish(' Boa noite ', 'Conversa');
  expect(live.controller.statusMessage).toBeUndefined();
  expect(await starting).toBe(true);
  expect(live.backend.sent('POST', '/lives')[0]!.body).toEqual({ title: 'Boa noite', category: 'Conversa' });
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'), 10_000);
  expect(live.controller.isSentFromHere).toBe(true);
  expect(live.relay.incoming.getTracks().map((track) => track.kind)).toEqual(['audio', 'video']);

  const tracks = live.controller.media.local.stream!.getTracks();
  await live.controller.ending.request();
  expect(tracks.every((track) => track.readyState === 'ended')).toBe(true);
  const room = {};
  expect(MediaCaptureLock.acquireAudioRoom(room)).toBe(true);
  MediaCaptureLock.releaseAudioRoom(room);
});

test('a failed start ends the live that it created and keeps the preview', async () => {
  await live.controller.publishing.prepareCamera();
  live.backend.on('POST', '/lives/:id/join', () => {
    throw live.backend.refuse(409, 'BUSY', 'Sala ocupada.');
  });
  expect(await live.controller.publishing.publish('Boa noite', 'Conversa')).toBe(false);
  expect(live.controller).toMatchObject({ phase: 'failed', statusMessage: 'Sala ocupada.', room: undefined });
  expect(live.controller.media.hasVideo).toBe(true);
  await settle();
  expect(live.count('POST', '/lives/minha/end')).toBe(1);
});

test("a live isn't created while the code of its page can't be loaded", async () => {
  await live.controller.publishing.prepareCamera();
  live.controller.publishing.loadPage = vi.fn(async () => true).mockResolvedValueOnce(false);
  expect(await live.controller.publishing.publish('Boa noite', 'Conversa')).toBe(false);
  expect(live.controller.phase).toBe('failed');
  expect(live.count('POST', '/lives')).toBe(0);
  expect(await live.controller.publishing.publish('Boa noite', 'Conversa')).toBe(true);
});

test.each([
  ['/lives', 'responds'],
  ['/lives/:id/join', 'responds'],
  ['/lives/:id/join', 'fails'],
])('leaving before %s %s leaves no running live', async (path, outcome) => {
  await live.controller.publishing.prepareCamera();
  const response = Promise.withResolvers<object>();
  live.backend.on('POST', path, () => response.promise);
  const started = live.controller.publishing.publish('Boa noite', 'Conversa');
  await settle();
  await live.controller.close();
  if (outcome === 'fails') response.reject(live.backend.refuse(503));
  else response.resolve({ live: { id: 'minha' }, peerId: 'peer' });
  expect(await started).toBe(false);
  await settle();
  expect(live.count('POST', '/lives/minha/end')).toBe(1);
});

test("shows why camera and microphone can't be opened, and rejects while an audio room uses the microphone", async () => {
  const room = {};
  MediaCaptureLock.acquireAudioRoom(room);
  onTestFinished(() => MediaCaptureLock.releaseAudioRoom(room));
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  await expect(live.controller.publishing.prepareCamera()).rejects.toThrow(
    'Saia do microfone da sala de áudio antes de abrir a câmera.',
  );
  expect(opened).not.toHaveBeenCalled();
  MediaCaptureLock.releaseAudioRoom(room);

  for (const [name, isAccessRefused, statusMessage] of [
    ['NotAllowedError', true, 'Permita o acesso à câmera e ao microfone para preparar sua live.'],
    ['NotReadableError', false, 'Câmera e microfone precisam estar disponíveis.'],
  ] as const) {
    opened.mockRejectedValueOnce(new DOMException('no', name));
    await live.controller.publishing.prepareCamera();
    expect(live.controller).toMatchObject({ phase: 'failed', statusMessage, publishing: { isAccessRefused } });
  }
  await live.controller.publishing.prepareCamera();
  expect(live.controller).toMatchObject({
    phase: 'preparing',
    statusMessage: undefined,
    media: { hasVideo: true },
    publishing: { isAccessRefused: false },
  });
});

test("switching between the cameras doesn't interrupt the sent video", async () => {
  await live.controller.publishing.prepareCamera();
  await live.controller.publishing.publish('Boa noite', 'Conversa');
  const before = live.controller.media.local.stream!.getVideoTracks()[0]!;
  const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
  const listed = vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices.slice(1));

  await live.controller.media.switchCamera();
  expect(live.controller.media.local.frontCamera).toBe(true);
  expect(live.controller.statusMessage).toBe('Não foi possível trocar a câmera.');
  expect(before.readyState).toBe('live');

  listed.mockResolvedValue(devices);
  const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation((wish) => {
    // The fake camera has no facing mode.
    expect((wish!.video as MediaTrackConstraints).facingMode).toEqual({ exact: 'environment' });
    expect(before.readyState).toBe('ended');
    return open({ video: true });
  });
  await live.controller.media.switchCamera();
  expect(live.controller.media.local.frontCamera).toBe(false);
  const [after] = live.controller.media.local.stream!.getVideoTracks();
  const senders = live.controller.media.link!.peer!.connection.getSenders();
  expect(senders.map((sender) => sender.track)).toContain(after);
});

test('an unplugged microphone is replaced, or shown as off', async () => {
  await live.controller.publishing.prepareCamera();
  const lose = () => {
    const [track] = live.controller.media.local.stream!.getAudioTracks();
    track!.stop();
    track!.dispatchEvent(new Event('ended'));
    return track;
  };
  const lost = lose();
  await vi.waitFor(() => expect(live.controller.media.local.stream!.getAudioTracks()[0]).not.toBe(lost));
  expect(live.controller.media.microphoneEnabled).toBe(true);

  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('none', 'NotFoundError'));
  lose();
  await vi.waitFor(() => expect(live.controller.media.microphoneEnabled).toBe(false));
  expect(live.controller.statusMessage).toBe('Câmera e microfone precisam estar disponíveis.');
});

test.each([
  { what: 'is unplugged', turned: false },
  { what: 'is switched off while changing to another camera', turned: true },
])('viewers see black instead of the last video frame when the camera $what', async ({ turned }) => {
  await live.controller.publishing.prepareCamera();
  await live.controller.publishing.publish('Boa noite', 'Conversa');
  const { media } = live.controller;
  const last = media.local.camera!;
  const getting = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  if (turned) {
    const devices = [0, 1].map((i) => ({ kind: 'videoinput', deviceId: `camera-${i}` }) as MediaDeviceInfo);
    vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockResolvedValue(devices);
    getting.mockReturnValue(new Promise(() => {}));
    void media.switchCamera();
    await vi.waitFor(() => expect(last.readyState).toBe('ended'));
    media.toggleCamera();
  } else {
    getting.mockRejectedValue(new DOMException('none', 'NotFoundError'));
    last.stop();
    last.dispatchEvent(new Event('ended'));
  }
  const sent = () => media.link!.peer!.connection.getSenders().find(({ track }) => track?.kind === 'video')!.track!;
  await vi.waitFor(() => expect(sent()).not.toBe(last));
  expect(sent()).toBeInstanceOf(CanvasCaptureMediaStreamTrack);
  expect([media.cameraEnabled, sent().readyState]).toEqual([false, 'live']);
});

test('a game live asks for the screen first, and ends when screen sharing stops', async () => {
  live.host('mobile_screen');
  const { stopSharing } = shareCanvas();
  const microphone = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  live.controller.media.toggleMicrophone();
  const started = live.controller.publishing.publishScreen(game);
  expect(navigator.mediaDevices.getDisplayMedia).toHaveBeenCalledOnce();
  expect(microphone).not.toHaveBeenCalled();
  expect(await started).toBe(true);
  const stream = live.controller.media.local.stream!;
  const voice: MediaStream = await microphone.mock.results[0]!.value;
  expect(voice.getAudioTracks()[0]!.enabled).toBe(false);
  expect(live.controller.media.videoView(true)).toMatchObject({ cover: false, mirror: false });
  expect(await live.controller.publishing.publishScreen(game)).toBe(false);
  expect(live.controller.media.local.stream).toBe(stream);

  stopSharing();
  await vi.waitFor(() => expect(live.controller.phase).toBe('ended'));
  expect(live.count('POST', '/lives/minha/end')).toBe(1);
  expect(stream.getTracks().every((track) => track.readyState === 'ended')).toBe(true);
  expect(MediaCaptureLock.screenOwner).toBeUndefined();
});

test('the sound of the game is sent, even while the microphone is muted', async () => {
  live.host('mobile_screen');
  const gameAudio = new AudioContext();
  const tone = gameAudio.createOscillator();
  const shared = gameAudio.createMediaStreamDestination();
  tone.connect(shared);
  tone.start();
  const [gameSound] = shared.stream.getAudioTracks();
  shareCanvas(gameSound);
  live.controller.media.toggleMicrophone();
  await live.controller.publishing.publishScreen(game);
  const sent = live.controller.media.local.stream!.getAudioTracks();
  expect(sent).toHaveLength(1);

  const listener = new AudioContext();
  const analyser = listener.createAnalyser();
  listener.createMediaStreamSource(new MediaStream(sent)).connect(analyser);
  const loudness = () => {
    const samples = new Float32Array(analyser.fftSize);
    analyser.getFloatTimeDomainData(samples);
    return Math.max(...samples);
  };
  await vi.waitFor(() => expect(loudness()).toBeGreaterThan(0.1), 10_000);

  const { media } = live.controller;
  for (const isOn of [true, false]) {
    media.toggleMicrophone();
    await vi.waitFor(() => expect(media.microphoneEnabled).toBe(isOn));
  }
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(loudness()).toBeGreaterThan(0.1);
  // It may include a call in another tab.
  await media.muteForPrivateCall(false);
  expect(gameSound!.enabled).toBe(false);
  await live.controller.close();
  expect(gameSound!.readyState).toBe('ended');
  await Promise.all([gameAudio.close(), listener.close()]);
});

test('a game live that has lost its video for good is ended, because its host is looking at the game', async () => {
  live.host('mobile_screen');
  shareCanvas();
  await live.controller.publishing.publishScreen(game);
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'), 10_000);
  live.backend.on('POST', '/lives/:id/media', () => {
    throw live.backend.refuse(404);
  });
  const { connection } = live.controller.media.link!.peer!;
  loseConnection(connection);
  expect(live.controller).toMatchObject({
    phase: 'interrupted',
    statusMessage: 'A conexão oscilou. Tentando recuperar o vídeo…',
  });
  await vi.waitFor(() => expect(live.controller.phase).toBe('failed'), 10_000);
  loseConnection(connection);
  await settle();
  expect(live.controller.statusMessage).toBe(
    'O envio do vídeo foi interrompido. Encerre esta sala e prepare uma nova transmissão.',
  );
  expect(live.count('POST', '/lives/minha/end')).toBe(1);
  expect(live.controller.media.local.stream).toBeUndefined();
});

test('starting a game live again after a lost response creates no second live', async () => {
  live.host('mobile_screen');
  const responses = [
    live.backend.offline(),
    live.backend.offline(),
    live.backend.refuse(400, 'TITLE', 'Título inválido.'),
  ];
  live.backend.on('POST', '/lives/mobile-screen', () => {
    throw responses.shift() ?? live.backend.offline();
  });
  for (const title of ['Um', 'Um', 'Dois', 'Dois']) {
    shareCanvas();
    expect(await live.controller.publishing.publishScreen({ ...game, title })).toBe(false);
    expect(MediaCaptureLock.screenOwner).toBeUndefined();
  }
  const keys = live.backend.sent('POST', '/lives/mobile-screen').map(({ body }) => body!.idempotencyKey);
  expect(keys[1]).toBe(keys[0]);
  expect(new Set(keys).size).toBe(3);
});

test.each([
  ['NotAllowedError', 'A captura da tela não foi autorizada.'],
  ['AbortError', 'Não foi possível compartilhar sua tela. Tente novamente.'],
])('shows why the screen can’t be captured: %s', async (name, text) => {
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockRejectedValue(new DOMException('no', name));
  expect(await live.controller.publishing.publishScreen(game)).toBe(false);
  expect(live.controller).toMatchObject({ phase: 'failed', statusMessage: text });
  expect(live.backend.requests).toEqual([]);
});
