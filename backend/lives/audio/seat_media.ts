import type { RelayRequest } from '../relay/relay.ts';
import type { Peer, Room } from '../room.ts';
import type { AudioRooms } from './audio_rooms.ts';
import { hostSeat, seatCount } from './seats.ts';

const authorisationLife = 60 * 60_000;

export function seatStream(room: Room, seat: number): string {
  return `${room.id}/seat-${seat}`;
}

/** Everybody hears every seat but their own, also who sits down later; browsers know the seats by their streams' names. */
export function seatStreams(
  rooms: AudioRooms,
  room: Room,
  peer: Peer,
): Pick<RelayRequest, 'publish' | 'isVoiceOn' | 'watch'> {
  const { seat } = peer;
  const heard = Array.from({ length: seatCount }, (_, index) => index).filter((index) => index !== seat);
  return {
    // Whoever has just lost the seat may still offer a voice: it is taken, and reaches nobody.
    publish:
      seat === undefined ? undefined : rooms.maySpeak(room, peer) ? seatStream(room, seat) : `${peer.id}/unheard`,
    // Whoever speaks from two windows switches both off with one. The host's music goes on without the voice.
    isVoiceOn: () => {
      const own = rooms.seatsOf(room).of(peer.person);
      return own?.index === seat && (seat === hostSeat || own?.microphoneEnabled === true);
    },
    watch: heard.map((index) => ({ stream: seatStream(room, index), label: `audio-seat-${index}` })),
  };
}

/** What an audio room tells a visit about its place in it: always the same for one visit, but for the voices. */
export function seatMediaMap(rooms: AudioRooms, room: Room, { id, seat, person }: Peer) {
  const seats = rooms.seatsOf(room);
  const own = seats.of(person);
  return {
    provider: 'orvik',
    role: seat === undefined ? 'viewer' : 'publisher',
    captureSource: 'audio',
    expiresAt: rooms.lives.service.clock.iso(authorisationLife),
    roomId: room.id,
    identity: id,
    revision: 1,
    audio: {
      ...(seat !== undefined && { seatIndex: seat, microphoneEnabled: own?.microphoneEnabled ?? true }),
      ...(seat !== undefined && seat !== hostSeat && { mySeatRequestId: own?.requestId }),
      speakers: speakers(rooms, room),
    },
  };
}

/** Whose voice comes from which seat, and under which name a media server knows them. */
export function speakers(rooms: AudioRooms, room: Room) {
  return rooms
    .seatsOf(room)
    .taken.map(({ index, person }) => ({ slot: index, userId: person.id, identity: person.id }));
}
