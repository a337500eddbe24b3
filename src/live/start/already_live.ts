import type { OrvikApi } from '../../data/api.ts';
import { jsonList, jsonMap } from '../../data/json.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { LiveRoom } from '../room/live_room.ts';

/**
 * Returns the id of the live that `hostId` is sending from any device. Undefined when the list of lives doesn't contain
 * it.
 */
export async function findRunningLive(api: OrvikApi, hostId: string): Promise<string | undefined> {
  try {
    const { lives } = await api.request('GET', '/lives?limit=50');
    const rooms = jsonList(lives).map((entry) => new LiveRoom(jsonMap(entry)));
    return rooms.find(({ host }) => host.id === hostId)?.id;
  } catch (error) {
    logStep('own live: not looked up', error);
    return undefined;
  }
}
