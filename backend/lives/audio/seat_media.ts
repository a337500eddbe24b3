import { hour } from '../../../contract/durations.ts';
import { seatCount } from '../../../contract/request_limits.ts';
import type { RelayRequest } from '../relay/relay.ts';
import type { Peer, Room } from '../room.ts';
import type { AudioRooms } from './audio_rooms.ts';
import { hostSeat } from './seats.ts';

const authorisationLifetime = hour;

export function seatStream(room: Room, seat: number): string {
  return `${room.id}/seat-${seat}`;
}

/**
 * The relay streams for a visit: it receives all seats except its own, including seats that are taken later. Browsers
 * identify seats by the stream labels.
 */
export function seatStreams(
  rooms: AudioRooms,
  room: Room,
  peer: Peer,
): Pick<RelayRequest, 'publish' | 'isVoiceOn' | 'watch'> {
  const { seat } = peer;
  const heard = Array.from({ length: seatCount }, (_, index) => index).filter((index) => index !== seat);
  return {
    // A user who has just lost the seat may still offer a microphone. It is accepted, but not forwarded to anybody.
    publish:
      seat === undefined ? undefined : rooms.maySpeak(room, peer) ? seatStream(room, seat) : `${peer.id}/unheard`,
    // The microphone button applies to all windows of a guest. The host's stream stays on for the music, even if their
    // microphone is off.
    isVoiceOn: () => {
      const own = rooms.seatsOf(room).of(peer.person);
      return own?.index === seat && (seat === hostSeat || own?.microphoneEnabled === true);
    },
    watch: heard.map((index) => ({ stream: seatStream(room, index), label: `audio-seat-${index}` })),
  };
}

/** The media details for a visit. Only `speakers` and `microphoneEnabled` change during a visit. */
export function seatMediaMap(rooms: AudioRooms, room: Room, { id, seat, person }: Peer) {
  const seats = rooms.seatsOf(room);
  const own = seats.of(person);
  return {
    provider: 'orvik',
    role: seat === undefined ? 'viewer' : 'publisher',
    captureSource: 'audio',
    expiresAt: rooms.lives.service.clock.iso(authorisationLifetime),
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

/** Which user speaks from which seat, with their identity on a media server. */
export function speakers(rooms: AudioRooms, room: Room) {
  return rooms
    .seatsOf(room)
    .taken.map(({ index, person }) => ({ slot: index, userId: person.id, identity: person.id }));
}
