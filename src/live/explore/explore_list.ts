import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { jsonList, jsonMap } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';
import { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import { LiveRoom } from '../room/live_room.ts';

interface RunningLive {
  live: LiveRoom;
  /** The live's card, which also provides what its page shows while loading. */
  entry: LiveCatalogEntry;
}

/** The running lives that a user can visit from a live. */
export class ExploreList extends ServerState<readonly RunningLive[]> {
  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível carregar as lives. Tente novamente.'));
  }

  protected async read(): Promise<readonly RunningLive[]> {
    const response = await this.api.request('GET', '/lives?limit=20', { auth: false });
    const serverTime = readInstant(response.serverTime);
    return jsonList(response.lives)
      .map((live) => ({
        live: new LiveRoom(jsonMap(live)),
        entry: LiveCatalogEntry.fromAnyLive(live, serverTime),
      }))
      .filter(({ live }) => live.status === 'live');
  }

  /** Every error has the same text. */
  protected override fail(): void {
    super.fail(this.unknownFailure);
  }
}
