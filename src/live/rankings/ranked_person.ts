import { type JsonMap, jsonMap } from '../../data/json.ts';
import { LiveSupporter } from '../room/live_room.ts';

/** Reads somebody's place in a list of those who gave or got most. `field` names where the person stands. */
export function readRankedPerson(row: JsonMap, field: 'user' | 'person'): LiveSupporter {
  return new LiveSupporter({ ...row, person: { ...jsonMap(row[field]), ...('frame' in row && { frame: row.frame }) } });
}

/** What tells a place from the others; nothing for one that can't be shown. */
export function placeKey({ person, rank, diamonds }: LiveSupporter): string {
  return person.id || (rank > 0 && diamonds > 0n ? `anonymous-rank-${rank}` : '');
}
