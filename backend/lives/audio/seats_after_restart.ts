/*
 * Saves the seats and requests of unfinished audio rooms with people reduced to ids, and puts them
 * back into each room's `Seats`. The rooms must exist before the restore, because entries whose
 * room isn't found are skipped.
 */
import { withPeople, withPersonId } from '../lives_after_restart.ts';
import type { AudioRooms } from './audio_rooms.ts';
import type { Seats } from './seats.ts';

/** Saves the seats and requests of real audio rooms across restarts. */
export function persistSeats(rooms: AudioRooms): void {
  const { lives } = rooms;
  const { people, clock } = lives.service;

  lives.service.persist('audio seats', {
    read: () =>
      lives.unfinished().flatMap((room) => {
        if (room.crowd || room.details.source !== 'audio') return [];
        return { room: room.id, ...toSavedSeats(rooms.seatsOf(room)) };
      }),
    restore: (all) => {
      for (const { room: id, taken, requests } of all) {
        const room = lives.findUnfinished(id);
        if (!room) continue;
        const seats = rooms.seatsOf(room);
        seats.taken = withPeople(people, taken);
        for (const request of withPeople(people, requests)) {
          // Presence starts anew, so the time the server was down doesn't count as absence.
          // Inserting in saved order keeps the requests sorted by creation.
          seats.requests.set(request.person.id, { ...request, seenAt: clock.now() });
        }
      }
    },
  });
}

const toSavedSeats = ({ taken, requests }: Seats) => ({
  taken: taken.map(withPersonId),
  requests: [...requests.values()].map(({ seenAt: _, ...request }) => withPersonId(request)),
});
