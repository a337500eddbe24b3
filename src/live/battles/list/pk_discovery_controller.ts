import type { OrvikApi } from '../../../data/api.ts';
import { CursorPager, type Page, pageQuery, readCursor } from '../../../data/cursor_pager.ts';
import { type JsonMap, jsonMap } from '../../../data/json.ts';
import { ServerClock } from '../../../data/server_clock.ts';
import { LiveCatalogEntry } from '../../../discovery/live_catalog_entry.ts';
import { tr } from '../../../i18n/locale.ts';
import { PkBattle } from '../pk_battle.ts';

const maxRoundSeconds = 600;
/** The smallest share of the card, so that the side that is behind stays visible. */
const minShare = 0.025;

/** A battle in the list, with the cover and the host of each live. */
export class ListedBattle extends PkBattle {
  readonly challengerEntry: LiveCatalogEntry;
  readonly opponentEntry: LiveCatalogEntry;

  constructor(json: JsonMap) {
    // The list doesn't show how a battle ends, so malformed values there must not make it fail.
    super({ ...json, winnerRoomId: null, reason: null });
    this.challengerEntry = LiveCatalogEntry.fromAnyLive(json.challenger, undefined);
    this.opponentEntry = LiveCatalogEntry.fromAnyLive(json.opponent, undefined);
  }

  /** The challenger's share of the card, 0 to 1. */
  get challengerShare(): number {
    return Math.min(Math.max(this.fractionFor(this.challenger.id), minShare), 1 - minShare);
  }

  /** The live that a tap opens: the challenger's, or the opponent's if the user is the challenger. */
  entryFor(userId: string | undefined): LiveCatalogEntry {
    const isOwn = userId !== undefined && this.challenger.host.id === userId;
    return isOwn ? this.opponentEntry : this.challengerEntry;
  }
}

/** Loads the running battles and polls them. */
export class PkDiscoveryController extends CursorPager<ListedBattle> {
  protected readonly pollInterval = 5_000;
  private readonly clock = new ServerClock();

  constructor(private readonly api: OrvikApi) {
    super();
  }

  get battles(): readonly ListedBattle[] {
    return this.items;
  }

  /** Whole seconds until the round ends, 0 after that. Ended battles stay listed until the back-end drops them. */
  secondsLeft({ endsAt }: ListedBattle): number {
    if (endsAt === undefined) return 0;
    const seconds = Math.trunc((endsAt - (this.clock.now ?? Date.now())) / 1000);
    return Math.min(Math.max(seconds, 0), maxRoundSeconds);
  }

  protected async fetchPage(cursor: string | undefined): Promise<Page<ListedBattle>> {
    const response = await this.api.request('GET', `/pk${pageQuery(cursor)}`, { auth: false });
    if (!Array.isArray(response.battles)) throw new TypeError('battles is not a list');
    this.clock.sync(response.serverTime);
    return {
      items: response.battles.map((battle) => new ListedBattle(jsonMap(battle))),
      nextCursor: readCursor(response),
    };
  }

  protected failureText(): string {
    return tr('Não foi possível atualizar os PKs. Tentando novamente…');
  }
}
