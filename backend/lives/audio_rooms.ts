import type { RelayRequest } from './relay/relay.ts';
import type { Peer, Room } from './room.ts';

const seatCount = 4;
const hostSeat = 0;

function seatStream(room: Room, seat: number): string {
  return `${room.id}/seat-${seat}`;
}

/** Everybody hears every seat but their own; the browser knows the seats by the names of their streams. */
export function audioStreams(room: Room, { publishes }: Peer): Pick<RelayRequest, 'publish' | 'watch'> {
  const heard = Array.from({ length: seatCount }, (_, seat) => seat).filter((seat) => !publishes || seat !== hostSeat);
  return {
    publish: publishes ? seatStream(room, hostSeat) : undefined,
    watch: heard.map((seat) => ({ stream: seatStream(room, seat), label: `audio-seat-${seat}` })),
  };
}

/** What an audio room tells a client about its place in it. */
export function audioMap(room: Room, { publishes }: Peer, expiresAt: string) {
  return {
    provider: 'orvik',
    role: publishes ? 'publisher' : 'viewer',
    captureSource: 'audio',
    expiresAt,
    roomId: room.id,
    revision: 1,
    audio: {
      ...(publishes && { seatIndex: hostSeat, microphoneEnabled: true }),
      mySeatRequestId: null,
      speakers: speakers(room),
    },
  };
}

function speakers(room: Room) {
  return room.publisher ? [{ slot: hostSeat, userId: room.host.id }] : [];
}
