import type { Reward } from '../../gifts/giving.ts';
import { ApiError } from '../../http/router.ts';
import type { Person } from '../../people/people.ts';
import type { Lives } from '../lives.ts';
import { seatIsKept } from '../lost_connections.ts';
import type { Peer, Room } from '../room.ts';
import { type SeatRequest, Seats } from './seats.ts';

const tick = 1_000;
/** The host's browser requests the seats every three seconds. */
const hostPresenceTimeout = 10_000;

const notHere = new ApiError(403, 'LIVE_MEMBERSHIP_REQUIRED', 'Entre na sala para participar dela.');

/** The seats of all audio rooms. Frees the seats of guests who have left, and silences users without a seat. */
export class AudioRooms {
  /** What hosts earn with gifts, in rooms that start from now on. */
  rewardMode: Reward = 'coins';
  private readonly seats = new WeakMap<Room, Seats>();

  constructor(readonly lives: Lives) {
    const { clock } = lives.service;
    clock.every(tick, () => {
      for (const room of lives.running()) if (room.details.source === 'audio') this.sweep(room);
    });
    lives.started.subscribe((room) => {
      if (room.details.source === 'audio') room.rewardMode = this.rewardMode;
    });
    lives.userRemoved.subscribe((room, person) => this.freeSeat(room, person, 'removed'));
    lives.service.onAccountDeletion((id) => {
      const person = lives.service.people.find(id);
      for (const room of lives.unfinished()) if (person) this.freeSeat(room, person, 'left');
    });
  }

  seatsOf(room: Room): Seats {
    if (room.details.source !== 'audio') {
      throw new ApiError(409, 'AUDIO_ROOM_REQUIRED', 'Esta live não é uma sala de áudio.');
    }
    const known = this.seats.get(room) ?? new Seats(room.host, () => this.lives.service.clock.now());
    this.seats.set(room, known);
    return known;
  }

  /** Assigns the user's current seat to a new visit. */
  assignSeat(room: Room, peer: Peer): void {
    if (room.details.source === 'audio') peer.seat = this.seatsOf(room).of(peer.person)?.index;
  }

  /** Whether the visit's sound may be heard. The user may have lost the seat since joining. */
  maySpeak(room: Room, { seat, person }: Peer): boolean {
    return seat !== undefined && this.seatsOf(room).of(person)?.index === seat;
  }

  /** The host keeps their seat while they are away. If they don't return, the live ends. */
  isHostAway({ crowd, publisher, hostSeenAt }: Room): boolean {
    if (crowd) return false;
    return !publisher || this.lives.service.clock.now() - hostSeenAt > hostPresenceTimeout;
  }

  ask(room: Room, person: Person): SeatRequest {
    this.lives.requireUnblocked(room, person);
    return this.seatsOf(room).ask(person);
  }

  checkPresence(room: Room, person: Person): void {
    this.lives.requireNotRemoved(room, person);
    if (person.id !== room.host.id && !isThere(room, person)) throw notHere;
    this.lives.countAsHeartbeat(room, person);
  }

  /** Frees a user's seat and stops forwarding their sound. */
  freeSeat(room: Room, person: Person, why: 'removed' | 'left'): void {
    if (room.details.source !== 'audio' || person.id === room.host.id) return;
    this.seatsOf(room).free(person, why);
    for (const peer of room.peers.values()) {
      if (peer.person.id !== person.id) continue;
      peer.media?.silence();
      this.lives.livekit?.unseat(room, peer);
    }
  }

  private sweep(room: Room): void {
    const now = this.lives.service.clock.now();
    for (const request of this.seatsOf(room).open) {
      if (this.lives.isBlocked(room, request.person)) {
        this.freeSeat(room, request.person, 'removed');
        continue;
      }
      request.visits ||= hasBrowser(room, request.person);
      const isHere = request.visits ? hasBrowser(room, request.person) : isThere(room, request.person);
      if (isHere) request.seenAt = now;
      else if (now - request.seenAt > seatIsKept) this.freeSeat(room, request.person, 'left');
    }
  }
}

function hasBrowser(room: Room, { id }: Person): boolean {
  return [...room.peers.values()].some(({ person }) => person.id === id);
}

function isThere(room: Room, person: Person): boolean {
  return hasBrowser(room, person) || room.simulatedViewers.some(({ id }) => id === person.id);
}
