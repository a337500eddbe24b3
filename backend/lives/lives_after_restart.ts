/*
 * Registers four stores with the service: bans by host, an older list of lives, one record for
 * each unfinished room and one for each chat line. On saving, people become ids and bigints become
 * decimal strings; on restoring, both are converted back, and entries of people who can't be found
 * are dropped. A chat line is only put back if its room is already in `lives`, so rooms have to be
 * restored before lines.
 */
import type { People, Person } from '../people/people.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import type { RoomLine } from './room_events.ts';

/**
 * Saves running lives across restarts, with their host, viewers and chat. Clients continue with their peer ids and only
 * reconnect their media. Sample lives are created again at every start.
 */
export function persistLives(lives: Lives): void {
  const { people, clock } = lives.service;

  // `state` collects the saved fields that aren't named here, such as `status` and `likeCount`,
  // and they are copied to the room unchanged. A new field that needs converting must therefore be
  // named.
  function restore({
    details,
    lines,
    peers,
    visitors,
    supporters,
    moderation,
    earnedDiamonds,
    ...state
  }: SavedRoom): void {
    const host = people.find(details.host);
    if (!host) return;
    const room = lives.add({ ...details, host });
    Object.assign(room, state);
    // Records without this field count as 0, because `BigInt(undefined)` would throw.
    room.earnedDiamonds = BigInt(earnedDiamonds ?? 0);
    if (lines) restoreLines(lines.map((line) => [`${room.id}/${line.id}`, line]));
    room.moderation.restore(moderation);
    for (const id of visitors) room.visitors.add(id);
    // `seenAt` isn't saved. Peers count as just seen, so the time of the restart isn't taken for
    // silence.
    room.addPeers(...withPeople(people, peers).map((peer) => ({ ...peer, seenAt: clock.now() })));
    for (const { person, diamonds } of withPeople(people, supporters)) room.supporters.set(person, BigInt(diamonds));
  }

  function restoreLines(kept: Iterable<[key: string, line: SavedLine]>): void {
    for (const [key, saved] of kept) {
      // The key `room1/line7` yields `room1`, so a room's id must not contain a slash.
      const room = lives.find(key.split('/')[0]!);
      const [line] = withPeople(people, [saved]);
      if (!room || !line) continue;
      room.events.restore(line);
      lives.lines.set(key, line);
    }
  }

  lives.service.persist('host bans', {
    read: () => [...lives.hostBans].flatMap(([host, bans]) => (bans.size > 0 ? [{ host, bans: [...bans] }] : [])),
    restore: (kept) => {
      for (const { host, bans } of kept) for (const [id, name] of bans) lives.bansOf(host).set(id, name);
    },
  });
  // Earlier versions saved all lives in one list.
  lives.service.persist('lives', {
    // Nothing is written here any more, as each room has its own record below.
    read: (): SavedRoom[] => [],
    restore: (rooms) => rooms.forEach(restore),
  });
  lives.service.persistRecords('unfinished lives', lives.rooms, {
    // Ended rooms and sample lives yield no record.
    write: (room) => (room.ended || room.crowd ? undefined : toSavedRoom(room)),
    restore: (rooms) => rooms.forEach(restore),
  });
  lives.service.persistRecords('live lines', lives.lines, { write: withPersonId<RoomLine>, restore: restoreLines });
}

type SavedLine = Omit<RoomLine, 'person'> & { personId: string };
/** Earlier versions saved the chat with its live. */
type SavedRoom = ReturnType<typeof toSavedRoom> & { lines?: SavedLine[] };

function toSavedRoom({ details, peers, visitors, supporters, moderation, ...room }: Room) {
  const { status, startedAt, trial, highlight, likeCount, giftCount, peak, rewardMode, earnedDiamonds } = room;
  return {
    details: { ...details, host: details.host.id },
    peers: [...peers.values()].map(({ media: _, session: __, seenAt: ___, ...peer }) => withPersonId(peer)),
    visitors: [...visitors],
    moderation: moderation.read(),
    supporters: [...supporters].map(([person, diamonds]) => ({ personId: person.id, diamonds: `${diamonds}` })),
    status,
    startedAt,
    trial,
    highlight,
    likeCount,
    giftCount,
    peak,
    rewardMode,
    earnedDiamonds: `${earnedDiamonds}`,
  };
}

export function withPersonId<T extends { person: Person }>({ person, ...rest }: T) {
  return { ...rest, personId: person.id };
}

/** The opposite of `withPersonId`. Leaves out deleted users. */
export function withPeople<T extends { personId: string }>(people: People, entries: T[]) {
  return entries.flatMap(({ personId, ...entry }) => {
    const person = people.find(personId);
    return person ? [{ ...entry, person }] : [];
  });
}
