import { connectionFailure, failureOf } from '../data/api_failure.ts';
import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonAmount, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { retryOnce } from '../data/retry.ts';
import { ServerState } from '../data/server_state.ts';
import { tr } from '../i18n/locale.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import type { SessionController } from '../session/session_controller.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { markInFlight } from '../wallet/idempotency_keys.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { cosmeticName } from './entrance_names.ts';
import { additions, PurchaseKeys } from './purchase_keys.ts';

export type CosmeticKind = 'bubbles' | 'entries';

export interface CosmeticItem {
  readonly id: string;
  readonly name: string;
  readonly price: bigint;
  /** The days that one purchase lasts. Undefined if it never expires. */
  readonly durationDays: number | undefined;
  readonly owned: boolean;
  readonly permanent: boolean;
  readonly expiresAt: number | undefined;
  readonly equipped: boolean;
  readonly imageUrl: string | undefined;
}

/** The chat bubbles or the entrances, and what the signed-in user can do with them: buy and wear. */
export class CosmeticShop extends ServerState<readonly CosmeticItem[]> {
  /** The item whose purchase or change failed. Undefined if the list failed to load. */
  failedId: string | undefined;
  /** The item that is being bought, put on or taken off. Only one action runs at a time. */
  underWay: { readonly id: string; readonly action: 'purchase' | 'equip' } | undefined;

  private readonly userId: string;
  private readonly path: string;
  private readonly keys: PurchaseKeys;
  private readonly showOutcome: ReturnType<typeof outcomeSnackBar>;

  constructor(
    session: SessionController,
    private readonly kind: CosmeticKind,
    keysOf = (userId: string) => new PurchaseKeys(kind, session.api.base, userId),
  ) {
    super(session.api, connectionFailure('Não foi possível carregar. Tente novamente.'));
    this.userId = session.user?.id ?? '';
    this.path = `/${kind}`;
    this.keys = keysOf(this.userId);
    this.showOutcome = outcomeSnackBar(this.api, this);
  }

  /** Undefined until the list is loaded. */
  get items(): readonly CosmeticItem[] | undefined {
    return this.value;
  }

  get busy(): boolean {
    return this.underWay !== undefined;
  }

  /** Never rejects. The old list stays until there is a newer one. */
  override async load(): Promise<void> {
    if (this.busy) return;
    await super.load({ quiet: true });
    this.keys.settleArrived(this.items ?? []);
  }

  /** Never rejects; `failure` has the reason of a failure. */
  purchase(item: CosmeticItem): Promise<void> {
    return this.act(item, 'purchase', async () => {
      await this.order(item);
      if (!this.isSameSession()) return;
      void SharedWallet.of(this.api).load(this.userId);
      // Announces the purchase for screen readers too. The changed card alone is only visible.
      showSnackBar(tr(additions[this.kind]));
    });
  }

  /** Puts an item on, or takes it off if it is worn. Never rejects. */
  equip(item: CosmeticItem): Promise<void> {
    return this.act(item, 'equip', async () => {
      const body = { id: item.equipped ? null : item.id };
      const response = await retryOnce(this.api, () => this.api.request('PUT', `${this.path}/equipment`, { body }));
      if (this.isSameSession()) this.acceptItems(readItems(response));
    });
  }

  protected async read(): Promise<readonly CosmeticItem[]> {
    return readItems(await this.api.request('GET', this.path));
  }

  /** Every error has the same text. */
  protected override fail(): void {
    this.failedId = undefined;
    super.fail(this.unknownFailure);
  }

  private async act(item: CosmeticItem, action: 'purchase' | 'equip', run: () => Promise<void>): Promise<void> {
    if (this.busy || !this.isSameSession()) return;
    // A confirmed action doesn't wait for a running refresh. That is dropped, because it would bring back the old
    // state.
    this.cancelLoad();
    this.underWay = { id: item.id, action };
    this.failure = undefined;
    this.failedId = undefined;
    this.notify();
    try {
      await run();
      // Runs even if the page was left meanwhile, because other pages show these items too.
      if (this.isSameSession()) OutfitCache.invalidate();
    } catch (error) {
      this.failure = failureOf(error, 'Não foi possível concluir. Atualize e tente novamente.');
      this.failedId = item.id;
      this.showOutcome(`${cosmeticName(item)}: ${this.failure.message}`);
    } finally {
      this.underWay = undefined;
      this.notify();
    }
  }

  /** Resolves when the user owns the item. */
  private async order(item: CosmeticItem): Promise<void> {
    const requestKey = await this.keys.keyFor(item, 'purchase');
    // Another tab may have bought it since this page was loaded. The user must not pay twice by mistake.
    if ((await this.readArrived()).includes(requestKey) || !this.isSameSession()) return;
    const { id, price, durationDays = null } = item;
    const body = { requestKey, expectedPrice: String(price), expectedDurationDays: durationDays };
    try {
      const path = `${this.path}/${encodeURIComponent(id)}/purchase`;
      const response = await markInFlight(requestKey, () => this.api.request('POST', path, { body }));
      this.keys.settle(requestKey);
      if (this.isSameSession()) this.acceptItems(readItems(response));
    } catch (error) {
      // The offer may have changed, or only the response was lost.
      const arrived = await this.readArrived().catch((): string[] => []);
      if (isFinalRefusal(error) || !arrived.includes(requestKey)) throw error;
    }
  }

  /** Reloads the list, and returns the keys of orders that it shows as done. */
  private async readArrived(): Promise<readonly string[]> {
    const items = await this.read();
    return this.isSameSession() ? this.acceptItems(items) : [];
  }

  /** Accepts a new list, and returns the keys of orders that it shows as done. */
  private acceptItems(items: readonly CosmeticItem[]): readonly string[] {
    this.accept(items);
    return this.keys.settleArrived(items);
  }
}

function readItems({ items }: JsonMap): readonly CosmeticItem[] {
  return jsonList(items)
    .map(jsonMap)
    .filter(({ enabled }) => enabled === true)
    .map(readItem);
}

function readItem(item: JsonMap): CosmeticItem {
  const permanent = item.permanent === true;
  return {
    id: String(item.id ?? ''),
    name: jsonText(item.name) ?? '',
    price: jsonAmount(item.price),
    durationDays: typeof item.durationDays === 'number' ? item.durationDays : undefined,
    owned: item.owned === true,
    permanent,
    expiresAt: permanent ? undefined : readInstant(item.expiresAt),
    equipped: item.equipped === true,
    imageUrl: jsonText(item.imageUrl),
  };
}
