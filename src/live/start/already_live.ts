import type { OrvikApi } from '../../data/api.ts';
import { pageQuery, readCursor } from '../../data/cursor_pager.ts';
import { jsonList, jsonMap } from '../../data/json.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { LiveRoom } from '../room/live_room.ts';

/**
 * Returns the id of the live that `hostId` is sending from any device. Undefined when the list of lives doesn't contain
 * it, or can't be loaded.
 */
export async function findRunningLive(api: OrvikApi, hostId: string): Promise<string | undefined> {
  try {
    let cursor: string | undefined;
    do {
      const response = await api.request('GET', `/lives${pageQuery(cursor)}`);
      const rooms = jsonList(response.lives).map((entry) => new LiveRoom(jsonMap(entry)));
      const own = rooms.find(({ host }) => host.id === hostId);
      if (own) return own.id;
      cursor = readCursor(response);
    } while (cursor !== undefined);
  } catch (error) {
    logStep('own live: not looked up', error);
  }
  return undefined;
}
