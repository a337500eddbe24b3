import type { OrvikApi } from '../../data/api.ts';
import { readInstant } from '../../data/instant.ts';
import { jsonList, jsonMap } from '../../data/json.ts';
import { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { LiveRoom } from '../room/live_room.ts';

interface RunningLive {
  live: LiveRoom;
  /** The live's card, which also provides what its page shows while loading. */
  entry: LiveCatalogEntry;
}

/** The running lives that a user can visit from a live. */
export class ExploreList extends Notifier {
  /** Undefined before the first response. Kept when a later request fails. */
  lives: readonly RunningLive[] | undefined;
  failed = false;
  private readonly loads = new StaleGuard();

  constructor(private readonly api: OrvikApi) {
    super();
  }

  async load(): Promise<void> {
    const isCurrent = this.loads.begin();
    this.failed = false;
    this.notify();
    try {
      const response = await this.api.request('GET', '/lives?limit=20', { auth: false });
      const serverTime = readInstant(response.serverTime);
      const lives = jsonList(response.lives).map((live) => ({
        live: new LiveRoom(jsonMap(live)),
        entry: LiveCatalogEntry.fromAnyLive(live, serverTime),
      }));
      if (isCurrent()) this.lives = lives.filter(({ live }) => live.status === 'live');
    } catch {
      if (isCurrent()) this.failed = true;
    }
    if (isCurrent()) this.notify();
  }
}
