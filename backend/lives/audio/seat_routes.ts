/*
 * Lets clients read the seats of an audio room, ask for one, answer requests, free seats and
 * switch microphones. Each route first finds the room with the lookup for its kind of caller, then
 * leaves the change to `rooms` or the room's `Seats`. Apart from a new request, which is returned,
 * changes to a room answer with an empty object, and clients read the result from the GET route.
 */
import { ApiError } from '../../http/router.ts';
import type { Person } from '../../people/people.ts';
import type { Room } from '../room.ts';
import { personView } from '../room_events.ts';
import type { AudioRooms } from './audio_rooms.ts';
import { speakers } from './seat_media.ts';
import { hostSeat, type SeatRequest } from './seats.ts';

/** Routes for seats of audio rooms. */
export function addSeatRoutes(rooms: AudioRooms): void {
  const { lives } = rooms;
  const { service } = lives;
  const { router, clock } = service;

  function stateOf(room: Room, person: Person) {
    const seats = rooms.seatsOf(room);
    // This is the latest request in any status, so a refused user still sees `rejected`.
    const own = seats.requests.get(person.id);
    const isHost = person.id === room.host.id;
    return {
      seats: seats.taken.map(({ index, person: user, microphoneEnabled }) => ({
        index,
        user: personView(user),
        isHost: index === hostSeat,
        microphoneEnabled,
        ...(index === hostSeat && rooms.isHostAway(room) && { away: true }),
      })),
      requests: isHost ? seats.pending.map(requestView) : [],
      myRequest: own ? requestView(own) : null,
      mySeat: seats.of(person)?.index ?? null,
      reward: { mode: room.rewardMode },
      speakers: speakers(rooms, room),
    };
  }

  router.on('GET', '/lives/:id/audio', ({ params, person }) => {
    const room = lives.get(params.id!);
    // An ended room can still be read, without being present in it.
    if (!room.ended) rooms.checkPresence(room, person);
    return { audio: stateOf(room, person), serverTime: clock.iso() };
  });

  router.on('POST', '/lives/:id/audio/requests', ({ params, person, body }) => {
    const room = lives.getForVisitor(params.id!, person);
    // Stands outside `runOnce`, so it also applies to a repeated call with a known key.
    rooms.checkPresence(room, person);
    return service.runOnce(person.id, body.idempotencyKey, () => ({ request: requestView(rooms.ask(room, person)) }));
  });

  router.on('POST', '/lives/:id/audio/requests/:requestId/review', ({ params, person, body }) => {
    const { decision } = body;
    const room = lives.getForHost(params.id!, person);
    // Only `accept` is compared below, so without this check a misspelt decision would reject the
    // request.
    if (decision !== 'accept' && decision !== 'reject') {
      throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    }
    rooms.seatsOf(room).review(params.requestId!, decision === 'accept');
    return {};
  });

  router.on('POST', '/lives/:id/audio/seats/:userId/remove', ({ params, person }) => {
    const room = lives.getForHost(params.id!, person);
    // Somebody without a seat isn't found, and the answer is still a success, so a removal can be
    // repeated.
    const guest = rooms.seatsOf(room).taken.find((seat) => seat.person.id === params.userId);
    if (guest?.index === hostSeat) {
      throw new ApiError(409, 'AUDIO_HOST_SEAT', 'O assento de quem transmite não pode ser liberado.');
    }
    if (guest) rooms.freeSeat(room, guest.person, 'removed');
    return {};
  });

  // Works after the user has left the room, and can be repeated.
  router.on('POST', '/lives/:id/audio/seat/leave', ({ params, person, body }) => {
    const room = lives.get(params.id!);
    // The request id ties the call to one stay. If a guest left and got a seat again through a new
    // request, a late repetition for the old one changes nothing. The host's seat has no request
    // id: it compares as undefined with a text and never matches.
    if (rooms.seatsOf(room).of(person)?.requestId === String(body.requestId)) rooms.freeSeat(room, person, 'left');
    return {};
  });

  router.on('POST', '/lives/:id/audio/microphone', ({ params, person, body }) => {
    const seat = rooms.seatsOf(lives.getUnfinished(params.id!)).of(person);
    if (!seat) throw new ApiError(403, 'AUDIO_SEAT_REQUIRED', 'Você não está em um assento desta sala.');
    if (typeof body.enabled !== 'boolean') throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    // `isVoiceOn` in the seat media reads this same object, so the change applies to streams that
    // are already running.
    seat.microphoneEnabled = body.enabled;
    return {};
  });

  service.dev.on(
    'POST',
    '/dev/audio-rooms',
    'changes what hosts earn in audio rooms that start from now on: {rewardMode: "coins" or "diamonds"}',
    ({ body }) => {
      // Any value except `diamonds`, even a missing one, selects coins.
      rooms.rewardMode = body.rewardMode === 'diamonds' ? 'diamonds' : 'coins';
      return { rewardMode: rooms.rewardMode };
    },
  );
}

/**
 * Hands out only these fields; `decidedAt`, `seenAt` and `visits` stay on the server.
 */
function requestView({ id, status, person, createdAt }: SeatRequest) {
  return { id, status, user: personView(person), createdAt: new Date(createdAt).toISOString() };
}
