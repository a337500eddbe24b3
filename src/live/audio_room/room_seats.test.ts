import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { AudioRoomTransport } from '../../media/audio_room/audio_room_transport.ts';
import { MediaCaptureLock } from '../../media/capture/capture_lock.ts';
import type { LiveMediaConfig } from '../../media/media_config.ts';
import type { MediaSwitches } from '../../media/media_transport.ts';
import { FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { SnackBarHost } from '../../toolkit/snack_bar.tsx';
import { RoomMedia } from '../room/room_media.ts';

/** Connects at once and records how it was called. */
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
/** What the back-end reports about the user under test. */
let mySeat: number | null;
let isHeard: boolean;

const seats = () => live.controller.features.seats;

const messages = document.createElement('div');

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  const snackBars = createRoot(messages);
  snackBars.render(createElement(SnackBarHost));
  onTestFinished(async () => {
    // The queue of messages outlives a test.
    await pass(12_000);
    snackBars.unmount();
    vi.useRealTimers();
  });
  mySeat = null;
  isHeard = true;
  await enter();
});
afterEach(() => {
  live.controller.dispose();
  localStorage.clear();
  vi.restoreAllMocks();
});

/** Opens the page of the room. */
function visit(): Promise<void> {
  seats().microphone.setVisibility('seen');
  return live.controller.watch('sala');
}

async function enter(come: () => Promise<unknown> = visit): Promise<void> {
  transports = [];
  live = new FakeLive('me', { createMedia: (controller) => new RoomMedia(controller) });
  live.live = { source: 'audio' };
  Object.defineProperty(live.join, 'media', { enumerable: true, get: () => mediaMap() });
  live.backend
    .on('GET', '/lives/:id/audio', () => ({
      audio: { seats: [{ index: 0, isHost: true, user: person('bia') }, ...ownSeat()], mySeat, speakers: [] },
    }))
    .on('POST', '/lives/:id/audio/requests', () => ({}))
    .on('POST', '/lives/:id/audio/seat/leave', leaveSeat)
    .on('POST', '/lives/:id/audio/microphone', () => ({}));
  seats().audio.createTransport = async (_, capture) => {
    const transport = new QuietTransport(capture);
    transports.push(transport);
    return transport;
  };
  await come();
  await settle();
}

/** The host gives the guest a seat, and the guest's room connects the microphone. */
async function takeSeat(): Promise<void> {
  mySeat = 2;
  await pass(3_000);
  // Waits for the browser's real (fake-device) microphone to open.
  await vi.waitFor(() => expect(seats().publishing).toBe(true));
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
  audio: mySeat === null ? {} : { seatIndex: mySeat, mySeatRequestId: 'r1', microphoneEnabled: isHeard },
});

test('a guest who gets a seat rejoins with a microphone, and as a listener after leaving it', async () => {
  expect([live.controller.phase, seats().publishing, transports.length]).toEqual(['connected', false, 1]);
  await seats().requestSeat();
  await takeSeat();
  expect(transports.map(({ isClosed }) => isClosed)).toEqual([true, false]);
  expect(messages.textContent).toBe('O microfone é seu. A sala já ouve você.');

  live.controller.media.toggleMicrophone();
  await settle();
  expect([transports[1]!.microphones, messages.textContent]).toEqual([[false], '']);
  expect(live.backend.sent('POST', '/lives/:id/audio/microphone')[0]?.body).toEqual({ enabled: false });

  // A rejoin before the back-end knows that the seat was left would put the guest back on air.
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

test('a guest who returns to the seat can mute and leave before the seats have arrived', async () => {
  live.controller.dispose();
  mySeat = 2;
  await enter(async () => {
    live.backend.on('GET', '/lives/:id/audio', () => new Promise(() => {}));
    void visit();
    await vi.waitFor(() => expect(seats().publishing).toBe(true));
  });
  expect(seats().mySeat).toBe(2);
  live.controller.media.toggleMicrophone();
  await settle();
  expect(transports[0]!.microphones).toEqual([false]);
  await seats().leaveSeat();
  expect([live.controller.phase, seats().publishing, mySeat]).toEqual(['connected', false, null]);
});

test.each([
  ['heard', true],
  ['still muted', false],
])('a guest who returns to the seat is %s once the page of the room is there', async (_, wasHeard) => {
  live.controller.dispose();
  mySeat = 2;
  isHeard = wasHeard;
  await enter(() => live.controller.watch('sala'));
  expect([seats().publishing, transports[0]!.begunWith]).toEqual([true, false]);
  seats().microphone.setVisibility('seen');
  await settle();
  expect([live.controller.media.microphoneEnabled, transports[0]!.microphones]).toEqual([
    wasHeard,
    wasHeard ? [true] : [],
  ]);
});

test('muting waits neither for a response nor for a new connection', async () => {
  await takeSeat();
  const { media } = live.controller;
  const unanswered = Promise.withResolvers<JsonMap>();
  live.backend.on('POST', '/lives/:id/audio/microphone', () => unanswered.promise);
  media.toggleMicrophone();
  await settle();
  // The back-end hasn't confirmed the mute yet, so other actions are refused meanwhile.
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

test('a muted user stays muted in a new connection, even if the old one is slow to mute', async () => {
  await takeSeat();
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

test('a response to joining that is older than the last mute unmutes nobody', async () => {
  await takeSeat();
  const muted = Promise.withResolvers<JsonMap>();
  const joined = Promise.withResolvers<JsonMap>();
  live.backend
    .on('POST', '/lives/:id/audio/microphone', () => muted.promise)
    .on('POST', '/lives/:id/join', () => joined.promise);
  live.controller.media.toggleMicrophone();
  await settle();
  void seats().rejoin();
  await settle();
  muted.resolve({});
  await settle();
  joined.resolve({ peerId: 'late', media: mediaMap() });
  await vi.waitFor(() => expect(transports).toHaveLength(3));
  expect(transports[2]!.begunWith).toBe(false);
});

test('a guest who mutes while joining on a new seat is still muted after a reload', async () => {
  mySeat = 2;
  const myRequest = { id: 'r1', status: 'accepted', user: person('me') };
  live.backend
    .on('GET', '/lives/:id/audio', () => ({ audio: { mySeat, myRequest } }))
    .on('POST', '/lives/:id/join', () => new Promise(() => {}));
  await pass(3_000);
  live.controller.media.toggleMicrophone();
  live.controller.dispose();
  await enter();
  await vi.waitFor(() => expect(transports).toHaveLength(1));
  expect(transports[0]!.begunWith).toBe(false);
});

test.each([
  ['declined the request', 'pending', 'rejected', 'Solicitação recusada.'],
  ['taken back the seat', 'accepted', 'removed', 'Você não está mais no microfone.'],
])('a guest is told that the host has %s', async (_, before, after, message) => {
  let status = before;
  live.backend.on('GET', '/lives/:id/audio', () => ({ audio: { myRequest: { id: 'r1', status } } }));
  await pass(3_000);
  expect(messages.textContent).toBe('');
  status = after;
  await pass(3_000);
  expect(messages.textContent).toBe(message);
});

test('a guest who gets a seat while not looking at the room is muted until they see it', async () => {
  seats().microphone.setVisibility('under a page');
  await takeSeat();
  const { media } = live.controller;
  expect([media.microphoneEnabled, transports[1]!.begunWith, transports[1]!.microphones]).toEqual([false, false, []]);
  expect(messages.textContent).toBe('O microfone é seu. Volte à sala para falar.');
  await pass(5_000);
  seats().microphone.setVisibility('seen');
  await vi.waitFor(() => expect(media.microphoneEnabled).toBe(true));
  expect(transports[1]!.microphones).toEqual([true]);
  await settle();
  expect(messages.textContent).toBe('O microfone é seu. A sala já ouve você.');
  // A guest who is speaking already stays unmuted.
  seats().microphone.setVisibility('under a page');
  await seats().rejoin();
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  expect([media.microphoneEnabled, transports[2]!.begunWith]).toEqual([true, true]);
});

test('a guest who sees the room stays muted as long as another window may have muted the seat', async () => {
  seats().microphone.setVisibility('unseen');
  await takeSeat();
  live.backend.on('GET', '/lives/:id/audio', () => {
    throw live.backend.offline();
  });
  seats().microphone.setVisibility('seen');
  await settle();
  expect([live.controller.media.microphoneEnabled, transports[1]!.microphones]).toEqual([false, []]);
});

test('a guest can leave the seat while the browser still asks for the microphone', async () => {
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockReturnValue(new Promise(() => {}));
  mySeat = 2;
  await pass(3_000);
  await vi.waitFor(() => expect(open).toHaveBeenCalled());
  await seats().leaveSeat();
  expect([live.controller.phase, seats().publishing, mySeat, transports.length]).toEqual(['connected', false, null, 2]);
  // A call can use the microphone at once.
  expect(MediaCaptureLock.audioRoomOwner).toBeUndefined();
});

test.each([
  ['speaks', 'seen'],
  ['was muted until they see the room', 'unseen'],
] as const)(
  "a guest who %s isn't heard after leaving, even if the back-end refuses to free the seat",
  async (_, seen) => {
    seats().microphone.setVisibility(seen);
    await takeSeat();
    live.backend.on('POST', '/lives/:id/audio/seat/leave', () => {
      throw live.backend.refuse(403);
    });
    await seats().leaveSeat();
    seats().microphone.setVisibility('seen');
    await settle();
    const { begunWith, microphones } = transports[2]!;
    expect([seats().publishing, live.controller.media.microphoneEnabled, begunWith, microphones]).toEqual([
      true,
      false,
      false,
      [],
    ]);
  },
);

test('a guest who muted while offline stays muted, and the back-end is told later', async () => {
  await takeSeat();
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

/** Joins only at the second attempt, because the network isn't back yet. */
const enterWithDelay = () =>
  enter(async () => {
    let isOnline = false;
    live.backend.on('POST', '/lives/sala/join', () => {
      if (isOnline) return { peerId: 'late', media: mediaMap() };
      isOnline = true;
      throw live.backend.offline();
    });
    await live.controller.watch('sala');
    await live.controller.reconnect();
  });

test.each([
  ['switched the microphone off', () => live.controller.media.toggleMicrophone(), 1, enter],
  ['left the seat', () => void seats().leaveSeat(), 0, enter],
  ['left the seat', () => void seats().leaveSeat(), 0, enterWithDelay],
])('a guest who %s while offline is not on air again after a reload', async (_, fallSilent, seated, comeBack) => {
  await takeSeat();
  for (const path of ['microphone', 'seat/leave']) {
    live.backend.on('POST', `/lives/:id/audio/${path}`, () => {
      throw live.backend.offline();
    });
  }
  fallSilent();
  await settle();
  expect(seats().state.seats).toHaveLength(1 + seated);
  live.controller.dispose();
  await comeBack();
  await vi.waitFor(() => expect(live.controller.phase).toBe('connected'));
  await settle();
  expect(transports[0]!.begunWith).toBe(false);
  await pass(3_000);
  // By now the back-end has been told, and a guest who left the seat isn't on it.
  const told = live.backend.sent('POST', '/lives/:id/audio/microphone').map(({ body }) => body);
  expect([told, seats().publishing, mySeat]).toEqual(seated ? [[{ enabled: false }], true, 2] : [[], false, null]);
});

test('a host who opens a room during a call in another tab starts muted', async () => {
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

test('a microphone that was muted in another window is muted here, too', async () => {
  await takeSeat();
  isHeard = false;
  await pass(3_000);
  expect([live.controller.media.microphoneEnabled, transports[1]!.microphones]).toEqual([false, [false]]);
});

test('a guest who mutes or leaves in another tab is muted here before the back-end knows', async () => {
  await takeSeat();
  live.backend.on('POST', '/lives/:id/audio/microphone', () => {
    throw live.backend.offline();
  });
  const { media } = live.controller;
  for (const isOn of [false, true]) {
    media.toggleMicrophone();
    await settle();
    expect(media.microphoneEnabled).toBe(isOn);
  }
  localStorage.setItem('orvik.live.silenced-seat.v1', 'r1');
  dispatchEvent(new StorageEvent('storage'));
  await settle();
  expect([media.microphoneEnabled, transports[1]!.microphones]).toEqual([false, [false, true, false]]);
  await seats().rejoin();
  expect([media.microphoneEnabled, transports[2]!.begunWith]).toEqual([false, false]);
});

test('an unplugged microphone is shown as off, and works again when it is switched on', async () => {
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  await takeSeat();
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
  expect(told()).toEqual([false, true]);
});

test("a seat request whose response was lost isn't reported as failed if the room lists it", async () => {
  let arrives = true;
  let myRequest: JsonMap | undefined;
  live.backend
    .on('GET', '/lives/:id/audio', () => ({ audio: { myRequest } }))
    .on('POST', '/lives/:id/audio/requests', () => {
      if (arrives) myRequest = { id: 'r1', status: 'pending', user: person('me') };
      throw live.backend.offline();
    });
  await seats().requestSeat();
  await settle();
  expect([seats().state.requestPending, messages.textContent]).toEqual([true, 'Solicitação enviada']);
  arrives = false;
  myRequest = undefined;
  await expect(seats().requestSeat()).rejects.toMatchObject({ status: 0 });
});

test("no seat is requested when the microphone can't be used", async () => {
  const ownRoom = {};
  MediaCaptureLock.acquireAudioRoom(ownRoom);
  onTestFinished(() => MediaCaptureLock.releaseAudioRoom(ownRoom));
  await expect(seats().requestSeat()).rejects.toThrow('Encerre a chamada ou a transmissão atual antes de continuar.');
  expect(live.count('POST', '/lives/:id/audio/requests')).toBe(0);
  MediaCaptureLock.releaseAudioRoom(ownRoom);
  // The web views of phones have no `navigator.permissions`.
  vi.spyOn(navigator, 'permissions', 'get').mockReturnValue(undefined as never);
  await seats().requestSeat();
  expect(live.count('POST', '/lives/:id/audio/requests')).toBe(1);
});

test("the host is told when an accepted guest couldn't take the seat", async () => {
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
  // A stale response, requested before the guest was accepted, arrives afterwards.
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
  expect(messages.textContent).toBe('');
  guests = [];
  await seats().removeFromSeat('eva');
  await settle();
  expect(messages.textContent).toBe('Rui não está mais no microfone.');
});

test("a guest whose microphone can't connect gives the seat back", async () => {
  seats().audio.createTransport = () => Promise.reject(new Error('no way'));
  mySeat = 1;
  await pass(3_000);
  await vi.waitFor(() => expect(live.controller.phase).toBe('failed'));
  expect(live.backend.sent('POST', '/lives/:id/audio/seat/leave')).toHaveLength(1);
  // Their microphone isn't connected, so the page must not show its buttons.
  expect(seats().mySeat).toBeUndefined();
});

test('a lost membership leads to a rejoin, a ban closes the room', async () => {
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

test('an authorisation with a seat but no right to speak, or the reverse, is refused', async () => {
  live.join = { media: { ...mediaMap(), role: 'publisher' } };
  await seats().rejoin();
  expect(live.controller).toMatchObject({
    phase: 'failed',
    statusMessage: 'A autorização desta sala mudou. Entre novamente.',
  });
});
