import { randomUUID } from 'node:crypto';
import type { Session } from '../accounts/sessions.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { LiveKitServer } from './livekit_server.ts';
import { hostMayReturn, hostMayReturnAfterLeaving, viewerMayReturn } from './lost_connections.ts';
import type { RelayAddresses } from './relay/peer.ts';
import { Relay } from './relay/relay.ts';
import { type Peer, Room, type RoomDetails } from './room.ts';
import { type LikeEffect, likeView, lineView, type RoomLine, type SentGift } from './room_events.ts';
import type { HostBans } from './safety/moderation_rules.ts';

/** With a later report than this the host is still there, and no second live may start. */
const hostIsPresent = 25_000;
const endedRoomsKept = 60 * 60_000;
/** In so many windows somebody may watch one live: each holds a connection for its media. */
const mostVisits = 10;
const sentOut = 4403;

interface GivenGift {
  room: Room;
  person: Person;
  gift: SentGift;
  /** With diamonds that somebody real has spent. */
  paid: boolean;
  /** By the audience of a sample live. */
  invented?: boolean;
}

/** All rooms of the service, and what keeps them in order: who is in, who publishes, when a live is over. */
export class Lives {
  readonly relay: Relay;
  readonly livekit?: LiveKitServer;
  readonly service: Service;
  /** Whom each host keeps out of all their lives. */
  readonly hostBans = new Map<string, HostBans>();
  private readonly rooms = new Map<string, Room>();
  private readonly changed = new Set<Room>();
  private readonly beginnings: ((room: Room) => void)[] = [];
  private readonly endings: ((room: Room) => void)[] = [];
  private readonly arrivals: ((room: Room, person: Person) => void)[] = [];
  private readonly sendings: ((room: Room, person: Person) => void)[] = [];
  private readonly gifts: ((given: GivenGift) => void)[] = [];
  private readonly likings: ((room: Room, person: Person) => void)[] = [];

  constructor(service: Service) {
    this.service = service;
    this.relay = new Relay(relayAddresses());
    this.livekit = LiveKitServer.find(service.clock);
    service.clock.every(5_000, () => this.sweep());
    service.clock.every(1_000, () => this.announceFigures());
    service.onStop(() => this.relay.close());
    service.onDeparture((personId) => this.forget(personId));
    service.sessions.onClose((session) => this.signedOut(session));
  }

  running(): Room[] {
    return [...this.rooms.values()].filter(({ status }) => status === 'live');
  }

  /** Those that run and those whose host is about to begin. */
  unfinished(): Room[] {
    return [...this.rooms.values()].filter(({ ended }) => !ended);
  }

  find(id: string): Room | undefined {
    return this.rooms.get(id);
  }

  get(id: string): Room {
    const room = this.find(id);
    if (!room) throw new ApiError(404, 'LIVE_NOT_FOUND', 'Esta live não existe mais.');
    return room;
  }

  /** A room in which something can still happen. */
  open(id: string): Room {
    const room = this.get(id);
    if (room.ended) throw new ApiError(410, 'LIVE_ENDED', 'Esta sala já foi encerrada.');
    return room;
  }

  /**
   * A room that somebody wants to take part in: before it begins, that is its host alone, and never whoever was sent
   * out of it.
   */
  visit(id: string, person: Person): Room {
    const room = this.open(id);
    this.admit(room, person);
    if (room.status === 'preparing' && room.host.id !== person.id) {
      throw new ApiError(409, 'LIVE_NOT_STARTED', 'Esta live ainda não começou. Tente novamente em instantes.');
    }
    return room;
  }

  /** Whoever was sent out hears why, by whatever way they come. */
  admit({ moderation }: Room, person: Person): void {
    const refusal = moderation.refusalOf(person.id);
    if (refusal) throw refusal;
  }

  bansOf(hostId: string): HostBans {
    const bans = this.hostBans.get(hostId) ?? new Map();
    this.hostBans.set(hostId, bans);
    return bans;
  }

  add(details: RoomDetails): Room {
    const room = new Room(details, this.bansOf(details.host.id), () => this.now());
    this.rooms.set(room.id, room);
    return room;
  }

  /** A new live of somebody who has none. One that its host has left for good makes room. */
  create(host: Person, details: Omit<RoomDetails, 'id' | 'host'>): Room {
    for (const room of this.rooms.values()) {
      if (room.host.id !== host.id || room.ended) continue;
      if (room.publisher && this.now() - room.hostSeenAt < hostIsPresent) {
        throw new ApiError(
          409,
          'LIVE_ALREADY_ACTIVE',
          'Você já tem uma live no ar. Encerre-a antes de começar uma nova.',
        );
      }
      this.end(room);
    }
    return this.add({ ...details, id: randomUUID(), host });
  }

  begin(room: Room): void {
    if (room.status !== 'preparing') return;
    room.status = 'live';
    room.startedAt = this.now();
    const { trialSeconds } = this.service;
    if (trialSeconds && !room.crowd) {
      room.trial = { endsAt: room.startedAt + trialSeconds * 1000, maxLiveSeconds: trialSeconds };
    }
    for (const run of this.beginnings) run(room);
  }

  join(room: Room, person: Person): Peer {
    const publishes = room.host.id === person.id && this.mayPublish(room);
    if (publishes) {
      for (const peer of room.peers.values()) if (peer.publishes) this.drop(room, peer);
      this.begin(room);
      room.hostSeenAt = this.now();
    }
    const earlier = [...room.peers.values()].filter((visit) => visit.person.id === person.id && !visit.publishes);
    for (const visit of earlier.slice(0, 1 - mostVisits)) this.drop(room, visit);
    const peer = { id: randomUUID(), person, publishes, joinedAt: this.now(), seenAt: this.now() };
    room.enter(peer);
    this.figuresChanged(room);
    for (const run of this.arrivals) run(room, person);
    return peer;
  }

  /** The peer that a request speaks for. */
  peer(room: Room, person: Person, id: unknown): Peer {
    this.admit(room, person);
    const peer = room.peers.get(String(id));
    if (peer?.person.id !== person.id) {
      throw new ApiError(409, 'LIVE_PEER_EXPIRED', 'Sua conexão com a live expirou. Entre novamente.');
    }
    this.saw(room, peer);
    return peer;
  }

  /** Whoever speaks is there, even when their reports get lost. */
  heardOf(room: Room, person: Person): void {
    for (const peer of room.peers.values()) if (peer.person.id === person.id) this.saw(room, peer);
  }

  leave(room: Room, peer: Peer): void {
    this.drop(room, peer);
    if (peer.publishes)
      room.hostSeenAt = Math.min(room.hostSeenAt, this.now() - hostMayReturn + hostMayReturnAfterLeaving);
  }

  /** Ends everything that somebody has open in a room, on all their devices: sound, picture and news. */
  sendOut(room: Room, person: Person): void {
    for (const socket of this.service.sockets.labelled({ kind: 'live', live: room.id, person: person.id })) {
      // Whoever asks for the news now hears why there are none.
      socket.send(JSON.stringify({ type: 'resync' }));
      socket.close(sentOut);
    }
    for (const peer of room.peers.values()) if (peer.person.id === person.id) this.drop(room, peer);
    for (const run of this.sendings) run(room, person);
  }

  /** Somebody was sent out of a room. */
  onSendOut(run: (room: Room, person: Person) => void): void {
    this.sendings.push(run);
  }

  end(room: Room, reason?: string): void {
    if (room.ended) return;
    room.status = 'ended';
    room.endedAt = this.now();
    room.startedAt ??= room.endedAt;
    room.endReason = reason;
    this.send(room, { type: 'room', serverTime: this.service.clock.iso(), live: room.view() });
    for (const run of this.endings) run(room);
    // The news travels first, so that nobody takes the end for a broken connection.
    this.service.clock.after(2_000, () => {
      for (const peer of room.peers.values()) this.drop(room, peer);
    });
  }

  onBegin(run: (room: Room) => void): void {
    this.beginnings.push(run);
  }

  onEnd(run: (room: Room) => void): void {
    this.endings.push(run);
  }

  onJoin(run: (room: Room, person: Person) => void): void {
    this.arrivals.push(run);
  }

  onGift(run: (given: GivenGift) => void): void {
    this.gifts.push(run);
  }

  /** A gift has arrived in a room. */
  given(gift: GivenGift): void {
    for (const run of this.gifts) run(gift);
  }

  onLike(run: (room: Room, person: Person) => void): void {
    this.likings.push(run);
  }

  /** Somebody real has liked what they see. */
  liked(room: Room, person: Person): void {
    for (const run of this.likings) run(room, person);
  }

  /** Writes a line into the room and shows it to everybody there. */
  say(room: Room, line: Omit<RoomLine, 'id' | 'createdAt'>): RoomLine {
    const written = room.events.add({ ...line, createdAt: this.service.clock.iso() });
    this.send(room, { type: 'messages', serverTime: this.service.clock.iso(), messages: [lineView(written)] });
    return written;
  }

  like(room: Room, effect: Omit<LikeEffect, 'id' | 'createdAt'>): LikeEffect {
    const like = room.events.addLike({ ...effect, createdAt: this.service.clock.iso() });
    this.send(room, { type: 'like_effects', serverTime: this.service.clock.iso(), effects: [likeView(room.id, like)] });
    return like;
  }

  figuresChanged(room: Room): void {
    room.notePeak();
    this.changed.add(room);
  }

  send(room: Room, frame: Record<string, unknown>): void {
    this.service.sockets.tell({ kind: 'live', live: room.id }, frame);
  }

  /** Tells one person alone. */
  tell(room: Room, person: Person, frame: Record<string, unknown>): void {
    this.service.sockets.tell({ kind: 'live', live: room.id, person: person.id }, frame);
  }

  private now(): number {
    return this.service.clock.now();
  }

  /** A screen may be watched by its own host from another window; a camera belongs to whoever opened it last. */
  private mayPublish({ details, publisher, hostSeenAt }: Room): boolean {
    return details.source !== 'mobile_screen' || !publisher || this.now() - hostSeenAt > hostIsPresent;
  }

  private saw(room: Room, peer: Peer): void {
    peer.seenAt = this.now();
    if (peer.publishes) room.hostSeenAt = peer.seenAt;
  }

  private drop(room: Room, peer: Peer): void {
    room.peers.delete(peer.id);
    peer.media?.close();
    this.livekit?.remove(room, peer);
    this.figuresChanged(room);
  }

  private sweep(): void {
    const now = this.now();
    for (const room of this.rooms.values()) {
      const { publisher } = room;
      if (publisher?.media?.isReceiving()) this.saw(room, publisher);
      // A silent host's peer stays for the whole grace: their browser goes on with it when the network is back.
      for (const peer of room.peers.values()) {
        if (!peer.publishes && now - peer.seenAt > viewerMayReturn) this.drop(room, peer);
      }
      if (room.ended) {
        if (now - room.endedAt! > endedRoomsKept) this.rooms.delete(room.id);
      } else if (!room.crowd && now - room.hostSeenAt > hostMayReturn) {
        this.end(room);
      } else if (room.trial && now >= room.trial.endsAt) {
        this.end(room, 'demo_time_limit');
      }
    }
  }

  private announceFigures(): void {
    for (const room of this.changed) {
      if (!room.ended) this.send(room, { type: 'room', serverTime: this.service.clock.iso(), live: room.figures() });
    }
    this.changed.clear();
  }

  /** What a browser sends would keep its live going, also after its person was signed out from elsewhere. */
  private signedOut(session: Session): void {
    for (const room of this.rooms.values()) {
      for (const peer of room.peers.values()) if (peer.session === session) this.leave(room, peer);
    }
  }

  private forget(personId: string): undefined {
    for (const room of this.rooms.values()) {
      if (room.host.id === personId) this.end(room);
      for (const peer of room.peers.values()) if (peer.person.id === personId) this.drop(room, peer);
      room.moderation.forget(personId);
    }
    this.hostBans.delete(personId);
    for (const banned of this.hostBans.values()) banned.delete(personId);
  }
}

/** `RELAY_ADDRESS` when browsers reach this machine under another address, `RELAY_PORTS=50000-50100` for firewalls. */
function relayAddresses(): RelayAddresses {
  const ports = /^(\d+)-(\d+)$/.exec(process.env.RELAY_PORTS ?? '');
  return {
    announced: process.env.RELAY_ADDRESS || undefined,
    ports: ports ? [Number(ports[1]), Number(ports[2])] : undefined,
  };
}
