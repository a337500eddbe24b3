import { vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import type { SocketChannel } from '../data/reconnecting_socket.ts';
import { type JoinedRoom, LiveController, type LiveSources } from '../live/room/live_controller.ts';
import { RoomMedia } from '../live/room/room_media.ts';
import { FakeBackend } from './fake_backend.ts';

/** Sets up fake timers that start at `now`. Requests and promises still run. */
export function holdTime(now: string): void {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] });
  vi.setSystemTime(now);
}

/** Waits until all responses in flight have arrived. */
export async function settle(): Promise<void> {
  const { port1, port2 } = new MessageChannel();
  for (let turn = 0; turn < 60; turn++) {
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(turn);
    });
  }
  port1.close();
}

/** Advances the fake timers in steps of a second, and lets responses arrive in between. */
export async function pass(milliseconds: number): Promise<void> {
  await settle();
  for (let left = milliseconds; left > 0; left -= 1_000) {
    await vi.advanceTimersByTimeAsync(Math.min(left, 1_000));
    await settle();
  }
}

export class FakeSocket implements SocketChannel {
  onopen: SocketChannel['onopen'] = null;
  onmessage: SocketChannel['onmessage'] = null;
  onerror: SocketChannel['onerror'] = null;
  onclose: SocketChannel['onclose'] = null;
  closed = false;

  constructor(readonly address: string) {}

  /** Simulates a message from the back-end. */
  say(message: JsonMap | string): void {
    const data = typeof message === 'string' ? message : JSON.stringify(message);
    this.onmessage?.call(this as never, new MessageEvent('message', { data }));
  }

  open(): void {
    this.onopen?.call(this as never, new Event('open'));
    this.say({ type: 'ready' });
  }

  break(): void {
    this.onclose?.call(this as never, new CloseEvent('close'));
  }

  close(): void {
    this.closed = true;
  }
}

/** Fake media that connect immediately, for tests of the room around them. */
class FakeMedia extends RoomMedia {
  /** The ids of connected peers. */
  opened: string[] = [];
  localStops = 0;

  override get hasVideo(): boolean {
    return true;
  }

  override warmUp(): void {}

  override async open({ peerId, isCurrent }: JoinedRoom): Promise<void> {
    this.opened.push(peerId);
    this.controller.changePhase('connected');
    await this.controller.startRoomSync(isCurrent);
  }

  override async drop(): Promise<void> {
    this.opened = [];
  }

  override async stopLocal(): Promise<void> {
    this.localStops++;
  }
}

export const person = (id: string, displayName = id) => ({ id, publicId: `public-${id}`, displayName });

export const chatLine = (id: number, text = `linha ${id}`, more: JsonMap = {}) => ({
  id: String(id),
  type: 'chat',
  text,
  user: person('rui'),
  createdAt: new Date().toISOString(),
  ...more,
});

/** A live room for tests: a `LiveController` with a fake back-end, fake media and fake sockets. */
export class FakeLive {
  readonly backend = new FakeBackend();
  readonly sockets: FakeSocket[] = [];
  readonly controller: LiveController;
  /** Overrides fields of every live in responses. */
  live: JsonMap = {};
  /** Overrides fields of the response to joining. */
  join: JsonMap = {};
  /** The response to the next polls and heartbeats. */
  events: JsonMap = {};
  private peers = 0;

  constructor(userId = 'me', sources: Partial<LiveSources> = {}) {
    const room = (id?: string) => ({
      id,
      title: 'Boa noite',
      status: 'live',
      source: 'camera',
      host: person('bia', 'Bia'),
      viewerCount: 3,
      ...this.live,
    });
    const serverTime = () => new Date().toISOString();
    this.backend
      .on('GET', '/lives/:id', ({ params }) => ({ live: room(params.id) }))
      .on('POST', '/lives/:id/join', ({ params }) => ({
        peerId: `peer-${++this.peers}`,
        role: 'viewer',
        live: room(params.id),
        serverTime: serverTime(),
        chatAfter: 100,
        likeAfter: '500',
        arrival: null,
        ...this.join,
      }))
      .on('GET', '/lives/:id/events', () => ({ serverTime: serverTime(), ...this.events }))
      .on('POST', '/lives/:id/heartbeat', () => ({ serverTime: serverTime(), ...this.events }))
      .on('GET', '/lives/:id/social', () => ({ supporters: [], hostFollowing: false }))
      .on('POST', '/lives/:id/socket-ticket', () => ({ ticket: 'ti cket' }))
      .on('POST', '/lives/:id/leave', () => ({}))
      .on('POST', '/lives/:id/end', () => ({ summary: { uniqueViewers: 7 }, live: { status: 'ended' } }));
    const { api } = this.backend.session({ id: userId });
    this.controller = new LiveController(api, userId, {
      createMedia: (controller) => new FakeMedia(controller),
      openSocket: (address) => {
        const socket = new FakeSocket(address);
        this.sockets.push(socket);
        return socket;
      },
      ...sources,
    });
    this.controller.publishing.loadPage = async () => true;
  }

  get media(): FakeMedia {
    return this.controller.media as FakeMedia;
  }

  get socket(): FakeSocket {
    return this.sockets.at(-1)!;
  }

  /** Joins a live and opens the socket. */
  async watch(id = 'sala'): Promise<void> {
    await this.controller.watch(id);
    await settle();
    this.socket.open();
    await settle();
    this.backend.requests.length = 0;
  }

  /** Starts a duo with another live. */
  joinDuo(partner: JsonMap): void {
    const { battles } = this.controller.features;
    const duo = { id: 'dupla', status: 'active', challenger: { id: this.controller.room?.id }, opponent: partner };
    battles.apply({ serverTime: new Date().toISOString(), pk: null, duo });
    this.controller.notify();
  }

  /** The number of requests to an address. */
  count(method: string, path: string): number {
    return this.backend.sent(method, path).length;
  }

  get texts(): string[] {
    return this.controller.chat.messages.map((message) => message.displayText);
  }
}
