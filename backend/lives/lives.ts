import { randomUUID } from 'node:crypto';
import { hour } from '../../contract/durations.ts';
import type { Session } from '../accounts/sessions.ts';
import { Chats } from '../chat/chats.ts';
import { Emitter } from '../emitter.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { LiveKitServer } from './livekit_server.ts';
import { hostMayReturn, hostMayReturnAfterLeaving, viewerMayReturn } from './lost_connections.ts';
import type { RelayAddresses } from './relay/peer.ts';
import { Relay } from './relay/relay.ts';
import { type Peer, Room, type RoomDetails } from './room.ts';
import { type LikeEffect, likeView, lineView, type RoomLine, type SentGift } from './room_events.ts';
import type { HostBans } from './safety/moderation_rules.ts';

/** If the host's last heartbeat is more recent than this, they are still live and can't start another one. */
const hostPresenceTimeout = 25_000;
const endedRoomsKept = hour;
/** How many windows of one user can watch the same live. Each uses a media connection. */
const maxVisitsPerUser = 10;
/** The close code for the sockets of a removed user. */
const removedCode = 4403;
export const hostOnly = new ApiError(403, 'LIVE_HOST_REQUIRED', 'Só quem transmite pode fazer isso.');
const blocked = new ApiError(403, 'LIVE_INTERACTION_BLOCKED', 'Interações indisponíveis nesta conversa.');

interface GivenGift {
  room: Room;
  person: Person;
  gift: SentGift;
  /** Whether a real user has paid diamonds. False for gifts from a collection. */
  paid: boolean;
  /** Whether it is from the simulated audience of a sample live. */
  invented?: boolean;
}

/** All lives: who has joined, who publishes, and when a live ends. */
export class Lives {
  /** By id. Also contains lives that have ended within the last hour. */
  readonly rooms = new Records<Room>();
  /**
   * The chats of unfinished lives, except the sample ones. Apart from `rooms`, so that each line is saved on its own.
   * Keys are the ids of the live and the line: `ROOM/LINE`.
   */
  readonly lines = new Records<RoomLine>();
  readonly relay: Relay;
  readonly livekit?: LiveKitServer;
  /** By host: the users who are banned from all their lives. */
  readonly hostBans = new Map<string, HostBans>();
  readonly started = new Emitter<[room: Room]>();
  readonly ended = new Emitter<[room: Room]>();
  readonly joined = new Emitter<[room: Room, person: Person]>();
  /** Removed by the host or a moderator. */
  readonly userRemoved = new Emitter<[room: Room, person: Person]>();
  readonly giftSent = new Emitter<[gift: GivenGift]>();
  /** Only likes of real users. */
  readonly liked = new Emitter<[room: Room, person: Person]>();
  private readonly changedRooms = new Set<Room>();

  constructor(readonly service: Service) {
    this.relay = new Relay(relayAddresses());
    this.livekit = LiveKitServer.find(service.clock);
    service.clock.every(5_000, () => this.sweep());
    service.clock.every(1_000, () => this.announceFigures());
    service.stopped.subscribe(() => this.relay.close());
    service.onAccountDeletion((personId) => this.forget(personId));
    service.sessions.closed.subscribe((session) => this.signedOut(session));
  }

  running(): Room[] {
    return [...this.rooms.values()].filter(({ status }) => status === 'live');
  }

  /** Running lives, and those whose host hasn't joined yet. */
  unfinished(): Room[] {
    return [...this.rooms.values()].filter(({ ended }) => !ended);
  }

  find(id: string): Room | undefined {
    return this.rooms.get(id);
  }

  /** Returns undefined if the live has ended. */
  findUnfinished(id: string): Room | undefined {
    const room = this.find(id);
    return room?.ended ? undefined : room;
  }

  get(id: string): Room {
    const room = this.find(id);
    if (!room) throw new ApiError(404, 'LIVE_NOT_FOUND', 'Esta live não existe mais.');
    return room;
  }

  /** Returns a live. Throws if it has ended. */
  getUnfinished(id: string): Room {
    const room = this.get(id);
    if (room.ended) throw new ApiError(410, 'LIVE_ENDED', 'Esta sala já foi encerrada.');
    return room;
  }

  /**
   * Returns a live in which the user can take part. Throws if they were removed, or if it hasn't started and they
   * aren't the host.
   */
  getForVisitor(id: string, person: Person): Room {
    const room = this.getUnfinished(id);
    this.requireNotRemoved(room, person);
    if (room.status === 'preparing' && room.host.id !== person.id) {
      throw new ApiError(409, 'LIVE_NOT_STARTED', 'Esta live ainda não começou. Tente novamente em instantes.');
    }
    return room;
  }

  /** Returns a live that hasn't ended. Throws if the user isn't its host. */
  getForHost(id: string, person: Person): Room {
    const room = this.getUnfinished(id);
    if (room.host.id !== person.id) throw hostOnly;
    return room;
  }

  /** Throws the reason if the user was removed from the live. */
  requireNotRemoved({ moderation }: Room, person: Person): void {
    const refusal = moderation.refusalOf(person.id);
    if (refusal) throw refusal;
  }

  /** Whether the user has blocked the host, or the host the user. They can watch, but neither write nor speak. */
  isBlocked({ host }: Room, { id }: Pick<Person, 'id'>): boolean {
    return this.service.get(Chats).blocks.between(id, host.id);
  }

  requireUnblocked(room: Room, person: Person): void {
    if (this.isBlocked(room, person)) throw blocked;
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

  /** Creates a live, and ends an abandoned one of the same host. Throws if the host is already live. */
  create(host: Person, details: Omit<RoomDetails, 'id' | 'host'>): Room {
    for (const room of this.rooms.values()) {
      if (room.host.id !== host.id || room.ended) continue;
      if (room.publisher && this.now() - room.hostSeenAt < hostPresenceTimeout) {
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
    this.rooms.touch(room.id);
    const { trialSeconds } = this.service;
    if (trialSeconds && !room.crowd) {
      room.trial = { endsAt: room.startedAt + trialSeconds * 1000, maxLiveSeconds: trialSeconds };
    }
    this.started.emit(room);
  }

  join(room: Room, person: Person): Peer {
    const publishes = room.host.id === person.id && this.mayPublish(room);
    if (publishes) {
      for (const peer of room.peers.values()) if (peer.publishes) this.drop(room, peer);
      this.begin(room);
      room.hostSeenAt = this.now();
    }
    // Ends the user's oldest visits, to make room for the new one.
    const earlier = [...room.peers.values()].filter((visit) => visit.person.id === person.id && !visit.publishes);
    for (const visit of earlier.slice(0, 1 - maxVisitsPerUser)) this.drop(room, visit);
    const peer = { id: randomUUID(), person, publishes, joinedAt: this.now(), seenAt: this.now() };
    room.addPeers(peer);
    this.figuresChanged(room);
    this.joined.emit(room, person);
    return peer;
  }

  /** Returns the visit that a request refers to, and counts as its heartbeat. */
  peer(room: Room, person: Person, id: unknown): Peer {
    this.requireNotRemoved(room, person);
    const peer = room.peers.get(String(id));
    if (peer?.person.id !== person.id) {
      throw new ApiError(409, 'LIVE_PEER_EXPIRED', 'Sua conexão com a live expirou. Entre novamente.');
    }
    this.countHeartbeat(room, peer);
    return peer;
  }

  /** Counts a user's activity as a heartbeat, in case the real ones get lost. */
  countAsHeartbeat(room: Room, person: Person): void {
    for (const peer of room.peers.values()) if (peer.person.id === person.id) this.countHeartbeat(room, peer);
  }

  leave(room: Room, peer: Peer): void {
    this.drop(room, peer);
    // `sweep` ends the live when `hostMayReturn` has passed, so an earlier time shortens the wait.
    if (peer.publishes)
      room.hostSeenAt = Math.min(room.hostSeenAt, this.now() - hostMayReturn + hostMayReturnAfterLeaving);
  }

  /** Removes a user from the live, with all their sockets and media connections. */
  removeUser(room: Room, person: Person): void {
    for (const socket of this.service.sockets.labelled({ kind: 'live', live: room.id, person: person.id })) {
      // Makes the client reload, so that it gets the reason for the removal.
      socket.send(JSON.stringify({ type: 'resync' }));
      socket.close(removedCode);
    }
    for (const peer of room.peers.values()) if (peer.person.id === person.id) this.drop(room, peer);
    this.userRemoved.emit(room, person);
  }

  end(room: Room, reason?: string): void {
    if (room.ended) return;
    room.status = 'ended';
    room.endedAt = this.now();
    room.startedAt ??= room.endedAt;
    room.endReason = reason;
    this.rooms.touch(room.id);
    for (const { id } of room.events.lines) this.lines.delete(`${room.id}/${id}`);
    this.broadcast(room, { type: 'room', serverTime: this.service.clock.iso(), live: room.view() });
    this.ended.emit(room);
    // Delayed, so that clients get the message about the end before their media connections close.
    this.service.clock.after(2_000, () => {
      for (const peer of room.peers.values()) this.drop(room, peer);
    });
  }

  /** Adds a message to the chat and sends it to all viewers. */
  addMessage(room: Room, line: Omit<RoomLine, 'id' | 'createdAt'>): RoomLine {
    const [oldest] = room.events.lines;
    const written = room.events.add({ ...line, createdAt: this.service.clock.iso() });
    if (!room.crowd && !room.ended) this.lines.set(`${room.id}/${written.id}`, written);
    // The chat keeps a limited number of lines.
    if (oldest && !room.events.lines.includes(oldest)) this.lines.delete(`${room.id}/${oldest.id}`);
    this.broadcast(room, { type: 'messages', serverTime: this.service.clock.iso(), messages: [lineView(written)] });
    return written;
  }

  like(room: Room, effect: Omit<LikeEffect, 'id' | 'createdAt'>): LikeEffect {
    const like = room.events.addLike({ ...effect, createdAt: this.service.clock.iso() });
    this.broadcast(room, {
      type: 'like_effects',
      serverTime: this.service.clock.iso(),
      effects: [likeView(room.id, like)],
    });
    return like;
  }

  figuresChanged(room: Room): void {
    this.rooms.touch(room.id);
    this.changedRooms.add(room);
  }

  broadcast(room: Room, message: Record<string, unknown>): void {
    this.service.sockets.send({ kind: 'live', live: room.id }, message);
  }

  /** Sends a message to one user only. */
  sendTo(room: Room, person: Person, message: Record<string, unknown>): void {
    this.service.sockets.send({ kind: 'live', live: room.id, person: person.id }, message);
  }

  private now(): number {
    return this.service.clock.now();
  }

  /**
   * Whether the host's new window becomes the publisher. For screen streaming, the earlier window keeps publishing
   * while it is active; for a camera, the latest window takes over.
   */
  private mayPublish({ details, publisher, hostSeenAt }: Room): boolean {
    return details.source !== 'mobile_screen' || !publisher || this.now() - hostSeenAt > hostPresenceTimeout;
  }

  private countHeartbeat(room: Room, peer: Peer): void {
    peer.seenAt = this.now();
    if (peer.publishes) room.hostSeenAt = peer.seenAt;
  }

  private drop(room: Room, peer: Peer): void {
    room.removePeer(peer);
    peer.media?.close();
    this.livekit?.remove(room, peer);
    this.figuresChanged(room);
  }

  private sweep(): void {
    const now = this.now();
    for (const room of this.rooms.values()) {
      const { publisher } = room;
      if (publisher?.media?.isReceiving()) this.countHeartbeat(room, publisher);
      // A silent host's visit is kept until the live ends, because their browser resumes it when the network is back.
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
    for (const room of this.changedRooms) {
      if (!room.ended)
        this.broadcast(room, { type: 'room', serverTime: this.service.clock.iso(), live: room.figures() });
    }
    this.changedRooms.clear();
  }

  /** Removes the visits of a closed session. Otherwise the media from its browser would keep the live running. */
  private signedOut(session: Session): void {
    for (const room of this.rooms.values()) {
      for (const peer of room.peers.values()) if (peer.session === session) this.leave(room, peer);
    }
  }

  private forget(personId: string): void {
    for (const room of this.rooms.values()) {
      if (room.host.id === personId) {
        this.end(room);
        this.rooms.delete(room.id);
      }
      for (const peer of room.peers.values()) if (peer.person.id === personId) this.drop(room, peer);
      room.moderation.forget(personId);
      room.events.forget(personId);
      this.rooms.touch(room.id);
    }
    for (const [key, { person }] of this.lines) if (person.id === personId) this.lines.delete(key);
    this.hostBans.delete(personId);
    for (const banned of this.hostBans.values()) banned.delete(personId);
  }
}

/**
 * `RELAY_ADDRESS` is the address under which browsers reach this machine, if it differs. `RELAY_PORTS=50000-50100` sets
 * the ports for firewalls.
 */
function relayAddresses(): RelayAddresses {
  const ports = /^(\d+)-(\d+)$/.exec(process.env.RELAY_PORTS ?? '');
  return {
    announced: process.env.RELAY_ADDRESS || undefined,
    ports: ports ? [Number(ports[1]), Number(ports[2])] : undefined,
  };
}
