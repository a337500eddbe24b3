import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { AudioRoomTransport } from '../../media/audio_room/audio_room_transport.ts';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import type { LiveMediaConfig } from '../../media/media_config.ts';
import type { MediaSwitches } from '../../media/media_transport.ts';
import { FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { SnackBarHost } from '../../toolkit/snack_bar.tsx';
import { RoomMedia } from '../room/room_media.ts';

/** Connected at once, and tells what it was asked. */
class QuietTransport extends AudioRoomTransport {
  microphones: boolean[] = [];
  begunWith: boolean | undefined;
  async connect(config: LiveMediaConfig, { microphone }: MediaSwitches) {
    this.config = config;
    this.begunWith = microphone;
    this.state = 'connected';
    this.changed();
  }
  async setOutput() {
    return true;
  }
  override async setMicrophone(on: boolean) {
    this.microphones.push(on);
    await super.setMicrophone(on);
  }
  async close() {
    this.closed = true;
  }
  get isClosed() {
    return this.closed;
  }
}

let live: FakeLive;
let transports: QuietTransport[];
/** What the back-end says of the one who watches. */
let mySeat: number | null;
let isHeard: boolean;

const seats = () => live.controller.features.seats;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  mySeat = null;
  isHeard = true;
  await enter();
});
afterEach(() => {
  live.controller.dispose();
  vi.useRealTimers();
});

async function enter(come: () => Promise<unknown> = () => live.controller.watch('sala')): Promise<void> {
  transports = [];
  live = new FakeLive('me', { createMedia: (core) => new RoomMedia(core) });
  live.live = { source: 'audio' };
  Object.defineProperty(live.join, 'media', { enumerable: true, get: () => mediaMap() });
  live.backend
    .on('GET', '/lives/:id/audio', () => ({
      audio: { seats: [{ index: 0, isHost: true, user: person('bia') }, ...ownSeat()], mySeat, speakers: [] },
    }))
    .on('POST', '/lives/:id/audio/requests', () => ({}))
    .on('POST', '/lives/:id/audio/seat/leave', leaveSeat)
    .on('POST', '/lives/:id/audio/microphone', () => ({}));
  seats().createTransport = async (_, capture) => {
    const transport = new QuietTransport(capture);
    transports.push(transport);
    return transport;
  };
  await come();
  await settle();
}

const ownSeat = () => (mySeat === null ? [] : [{ index: mySeat, microphoneEnabled: isHeard, user: person('me') }]);

const leaveSeat = () => {
  mySeat = null;
  return {};
};

const mediaMap = (): JsonMap => ({
  provider: 'orvik',
  captureSource: 'audio',
  role: mySeat === null ? 'viewer' : 'publisher',
  roomId: 'sala',
  expiresAt: '2026-12-30T14:00:00Z',
  audio: mySeat === null ? {} : { seatIndex: mySeat, mySeatRequestId: 'r1', microphoneEnabled: true },
});

test('whoever is let onto a seat joins anew with a voice, and as a listener when they leave it', async () => {
  expect([live.controller.phase, seats().publishing, transports.length]).toEqual(['connected', false, 1]);
  await seats().requestSeat();
  mySeat = 2;
  await pass(3_000);
  // The microphone is a real one, and takes its time.
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  expect(transports.map(({ isClosed }) => isClosed)).toEqual([true, false]);

  live.controller.media.toggleMicrophone();
  await settle();
  expect(transports[1]!.microphones).toEqual([false]);
  expect(live.backend.sent('POST', '/lives/:id/audio/microphone')[0]?.body).toEqual({ enabled: false });

  // Joined before the back-end knows, they would be on air again.
  live.backend.on('POST', '/lives/:id/audio/seat/leave', () => {
    live.backend.on('POST', '/lives/:id/audio/seat/leave', leaveSeat);
    throw live.backend.offline();
  });
  await seats().leaveSeat();
  expect([live.controller.phase, seats().publishing, transports.length]).toEqual(['failed', false, 2]);
  await pass(1_000);
  expect(live.backend.sent('POST', '/lives/:id/audio/seat/leave')[1]?.body).toEqual({ requestId: 'r1' });
  expect([live.controller.phase, seats().publishing, transports.length]).toEqual(['connected', false, 3]);
});

test('switching the microphone off waits for nothing, be it an answer or a new connection', async () => {
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  const { media } = live.controller;
  const unanswered = Promise.withResolvers<JsonMap>();
  live.backend.on('POST', '/lives/:id/audio/microphone', () => unanswered.promise);
  media.toggleMicrophone();
  await settle();
  // Nobody knows yet that it is off: nothing else is begun meanwhile.
  media.toggleMicrophone();
  expect([media.microphoneEnabled, transports[1]!.microphones]).toEqual([false, [false]]);
  unanswered.resolve({});
  await settle();
  const again = Promise.withResolvers<JsonMap>();
  live.backend.on('POST', '/lives/:id/audio/microphone', () => again.promise);
  media.toggleMicrophone();
  await vi.waitFor(() => expect(media.microphoneEnabled).toBe(true));
  media.toggleMicrophone();
  await settle();
  expect([media.microphoneEnabled, transports[1]!.microphones]).toEqual([false, [false, true, false]]);
  again.resolve({});
  live.backend.on('POST', '/lives/:id/audio/microphone', () => ({}));
  await settle();
  media.toggleMicrophone();
  await vi.waitFor(() => expect(media.microphoneEnabled).toBe(true));
  await settle();

  const joining = seats().rejoin();
  media.toggleMicrophone();
  await joining;
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  await pass(3_000);
  expect([media.microphoneEnabled, transports[2]!.begunWith]).toEqual([false, false]);
  expect(live.backend.sent('POST', '/lives/:id/audio/microphone').at(-1)?.body).toEqual({ enabled: false });
});

test('whoever has switched off is silent in a new connection too, however long the old one takes over it', async () => {
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  const { media } = live.controller;
  const { promise, resolve } = Promise.withResolvers<void>();
  vi.spyOn(transports[1]!, 'setMicrophone').mockReturnValue(promise);
  media.toggleMicrophone();
  await settle();
  await seats().rejoin();
  resolve();
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  expect([media.microphoneEnabled, transports[2]!.begunWith]).toEqual([false, false]);
  await pass(3_000);
  expect(live.backend.sent('POST', '/lives/:id/audio/microphone').at(-1)?.body).toEqual({ enabled: false });
});

test('nobody is on the air before they see the room in which they may speak', async () => {
  seats().microphone.setSight('under a page');
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  const { media } = live.controller;
  expect([media.microphoneEnabled, transports[1]!.begunWith, transports[1]!.microphones]).toEqual([false, false, []]);
  seats().microphone.setSight('seen');
  await vi.waitFor(() => expect(media.microphoneEnabled).toBe(true));
  expect(transports[1]!.microphones).toEqual([true]);
  // Whoever speaks already knows it.
  seats().microphone.setSight('under a page');
  await seats().rejoin();
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  expect([media.microphoneEnabled, transports[2]!.begunWith]).toEqual([true, true]);
});

test('a guest can leave the seat while the room is joined anew, and is not heard on it again', async () => {
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  live.backend.on('POST', '/lives/:id/audio/seat/leave', leaveSeat);
  const { promise, resolve } = Promise.withResolvers<void>();
  const open = seats().createTransport;
  seats().createTransport = async (...way) => {
    await promise;
    return open(...way);
  };
  const joining = seats().rejoin();
  await settle();
  await seats().leaveSeat();
  resolve();
  await joining;
  await vi.waitFor(() => expect([live.controller.phase, transports.length]).toEqual(['connected', 4]));
  expect([transports[2]!.begunWith, seats().publishing, mySeat]).toEqual([false, false, null]);
});

test('a guest who went silent without a network isn’t put back on air, and the room hears of it later', async () => {
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  const told = () => live.backend.sent('POST', '/lives/:id/audio/microphone').map(({ body }) => body?.enabled);
  live.backend.on('POST', '/lives/:id/audio/microphone', () => {
    throw live.backend.offline();
  });
  live.controller.media.toggleMicrophone();
  await settle();
  expect(live.controller.statusMessage).toBe('Não foi possível ajustar o microfone. Tente novamente.');
  live.backend.on('POST', '/lives/:id/audio/microphone', () => ({}));
  await seats().rejoin();
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  expect(live.controller.media.microphoneEnabled).toBe(false);
  await pass(9_000);
  expect(told()).toEqual([false, false]);
  expect(live.controller.statusMessage).toBeUndefined();
});

test.each([
  ['switched the microphone off', () => live.controller.media.toggleMicrophone(), 1],
  ['left the seat', () => void seats().leaveSeat(), 0],
])('who %s without a network is not on air again when the page is loaded anew', async (_, fallSilent, seated) => {
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  for (const path of ['microphone', 'seat/leave']) {
    live.backend.on('POST', `/lives/:id/audio/${path}`, () => {
      throw live.backend.offline();
    });
  }
  fallSilent();
  await settle();
  expect(seats().state.seats).toHaveLength(1 + seated);
  live.controller.dispose();
  await enter();
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  await settle();
  expect(transports[0]!.begunWith).toBe(false);
  await pass(3_000);
  // The room has heard of it by now, and whoever has left the seat isn't on it any more.
  const told = live.backend.sent('POST', '/lives/:id/audio/microphone').map(({ body }) => body);
  expect([told, seats().publishing, mySeat]).toEqual(seated ? [[{ enabled: false }], true, 2] : [[], false, null]);
});

test('a room that is opened during a call in another tab doesn’t hear its host', async () => {
  live.controller.dispose();
  mySeat = 0;
  await enter(async () => {
    live.live = { source: 'audio', host: person('me') };
    live.backend.on('POST', '/lives/audio', () => ({ live: { id: 'sala', ...live.live } }));
    await live.controller.media.muteForPrivateCall();
    expect(await live.controller.publishing.publishAudio('Vozes')).toBe(true);
  });
  expect([live.controller.media.microphoneEnabled, transports[0]!.begunWith]).toEqual([false, false]);
  await pass(3_000);
  expect(live.backend.sent('POST', '/lives/:id/audio/microphone').at(-1)?.body).toEqual({ enabled: false });
});

test('a microphone that was switched off in another window is off here, too', async () => {
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  isHeard = false;
  await pass(3_000);
  expect([live.controller.media.microphoneEnabled, transports[1]!.microphones]).toEqual([false, [false]]);
});

test('a microphone that is unplugged is shown as off, and back when it is switched on again', async () => {
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
  await settle();
  const [track] = (await open.mock.results[0]!.value).getTracks() as MediaStreamTrack[];
  const { media } = live.controller;
  const told = () => live.backend.sent('POST', '/lives/:id/audio/microphone').map(({ body }) => body?.enabled);

  open.mockRejectedValue(new DOMException('', 'NotFoundError'));
  track!.stop();
  track!.dispatchEvent(new Event('ended'));
  await settle();
  expect([media.microphoneEnabled, live.controller.statusMessage]).toEqual([false, 'O microfone não está disponível.']);
  media.toggleMicrophone();
  await settle();
  expect(media.microphoneEnabled).toBe(false);

  open.mockRestore();
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  media.toggleMicrophone();
  await vi.waitFor(() => expect(media.microphoneEnabled).toBe(true));
  expect(opened).toHaveBeenCalledOnce();
  opened.mockRestore();
  expect(told()).toEqual([false, true]);
});

test('a wish to speak whose answer was lost is no failure, as long as the room knows of it', async () => {
  let arrives = true;
  let myRequest: JsonMap | undefined;
  live.backend
    .on('GET', '/lives/:id/audio', () => ({ audio: { myRequest } }))
    .on('POST', '/lives/:id/audio/requests', () => {
      if (arrives) myRequest = { id: 'r1', status: 'pending', user: person('me') };
      throw live.backend.offline();
    });
  await seats().requestSeat();
  expect(seats().state.requestPending).toBe(true);
  arrives = false;
  myRequest = undefined;
  await expect(seats().requestSeat()).rejects.toMatchObject({ status: 0 });
});

test('whoever can’t speak from here doesn’t ask for a seat', async () => {
  const ownRoom = {};
  MediaCaptureLock.acquireAudioRoom(ownRoom);
  await expect(seats().requestSeat()).rejects.toThrow('Encerre a chamada ou a transmissão atual antes de continuar.');
  expect(live.count('POST', '/lives/:id/audio/requests')).toBe(0);
  MediaCaptureLock.releaseAudioRoom(ownRoom);
  // Web views of phones can't say whether the microphone is allowed.
  const permissions = vi.spyOn(navigator, 'permissions', 'get').mockReturnValue(undefined as never);
  await seats().requestSeat();
  expect(live.count('POST', '/lives/:id/audio/requests')).toBe(1);
  permissions.mockRestore();
});

test('a host hears that somebody whom they let speak couldn’t take the seat', async () => {
  const place = document.createElement('div');
  const shown = createRoot(place);
  shown.render(createElement(SnackBarHost));
  const [rui, eva] = [person('rui', 'Rui'), person('eva', 'Eva')];
  let guests = [rui, eva];
  const state = () => ({
    audio: {
      seats: guests.map((user, index) => ({ index: index + 1, user })),
      requests: [rui, eva].map((user) => ({ id: user.id, user })),
    },
  });
  live.backend
    .on('GET', '/lives/:id/audio', state)
    .on('POST', '/lives/:id/audio/requests/:request/review', () => ({}))
    .on('POST', '/lives/:id/audio/seats/:user/remove', () => ({}));
  await pass(3_000);
  // An answer from before they were let in comes after it.
  const { promise: early, resolve: arrive } = Promise.withResolvers<JsonMap>();
  live.backend.on('GET', '/lives/:id/audio', () => early);
  await pass(4_000);
  live.backend.on('GET', '/lives/:id/audio', state);
  const accepting = seats().reviewRequest('rui', true);
  await settle();
  arrive({ audio: { requests: state().audio.requests } });
  await accepting;
  await seats().reviewRequest('eva', true);
  await settle();
  expect(place.textContent).toBe('');
  guests = [];
  await seats().removeFromSeat('eva');
  await settle();
  expect(place.textContent).toBe('Rui não está mais no microfone.');
  shown.unmount();
});

test('a guest whose voice doesn’t get through gives the seat back', async () => {
  seats().createTransport = () => Promise.reject(new Error('no way'));
  mySeat = 1;
  await pass(3_000);
  await vi.waitFor(() => expect(live.controller.phase).toBe('failed'));
  expect(live.backend.sent('POST', '/lives/:id/audio/seat/leave')).toHaveLength(1);
});

test('a lost membership is joined anew; being shut out ends the stay', async () => {
  live.backend.on('GET', '/lives/:id/audio', () => {
    live.backend.on('GET', '/lives/:id/audio', () => ({ audio: {} }));
    throw live.backend.refuse(403, 'LIVE_MEMBERSHIP_REQUIRED');
  });
  await pass(3_000);
  expect([live.controller.phase, transports.length]).toEqual(['connected', 2]);
  live.backend.on('GET', '/lives/:id/audio', () => {
    throw live.backend.refuse(403, 'LIVE_BANNED', 'Você não pode entrar nesta sala.');
  });
  await pass(4_000);
  expect([live.controller.isOpen, live.controller.statusMessage]).toEqual([false, 'Você não pode entrar nesta sala.']);
});

test('a seat and the right to speak come together', async () => {
  live.join = { media: { ...mediaMap(), role: 'publisher' } };
  await seats().rejoin();
  expect(live.controller).toMatchObject({
    phase: 'failed',
    statusMessage: 'A autorização desta sala mudou. Entre novamente.',
  });
});
