import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonBigInt, jsonMap } from '../data/json.ts';
import { retryUntilResponse } from '../data/retry.ts';
import { localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';

/** Without a balance, the button only links to the wallet. */
const unavailable: JsonMap = {};

/** The wallet that the headers show. All pages share it, so that a new page shows the balance at once. */
export class SharedWallet extends Notifier {
  private static readonly shared = new WeakMap<OrvikApi, SharedWallet>();

  static of(api: OrvikApi): SharedWallet {
    const wallet = SharedWallet.shared.get(api) ?? new SharedWallet(api);
    SharedWallet.shared.set(api, wallet);
    return wallet;
  }

  private owner: string | undefined;
  private response: JsonMap | undefined;
  private readonly loads = new StaleGuard();

  constructor(private readonly api: OrvikApi) {
    super();
  }

  /** The text of the balance button. It takes the user's id, so that no render ever shows another user's balance. */
  label(userId: string): string {
    if (userId !== this.owner || !this.response) return '…';
    const balance = jsonMap(this.response.wallet).balance ?? undefined;
    return balance === undefined ? tr('Ver saldo') : localizedInteger(String(balance));
  }

  /** The last wallet response of this user, which their wallet page starts with. */
  known(userId: string): JsonMap | undefined {
    return userId === this.owner ? this.response : undefined;
  }

  /** In diamonds. Undefined while it is unknown. */
  balance(userId: string): bigint | undefined {
    return jsonBigInt(jsonMap(this.known(userId)?.wallet).balance);
  }

  /** Reloads the balance. The old one stays until the response arrives. A lost request is retried in the background. */
  async load(userId: string | undefined): Promise<void> {
    const isCurrent = this.loads.begin();
    if (userId !== this.owner) {
      this.owner = userId;
      this.response = undefined;
      this.notify();
    }
    if (userId === undefined) return;
    const accept = (response: JsonMap) => isCurrent() && this.accept(response);
    // A newer load ends the retries of this one. So does hiding the app: the header reloads when it is visible again.
    const isNeeded = () => isCurrent() && appLifecycle.state === 'resumed';
    const request = async () => (isNeeded() ? this.api.request('GET', '/wallet') : (this.response ?? unavailable));
    const failed = Promise.withResolvers<void>();
    const loaded = retryUntilResponse(this.api, request, () => {
      accept(unavailable);
      failed.resolve();
    }).then(accept, () => accept(unavailable));
    await Promise.race([loaded, failed.promise]);
  }

  /** Takes over a response of GET /wallet that a page has loaded for this user, and drops a running load as older. */
  sync(userId: string, response: JsonMap): void {
    if (userId !== this.owner) return;
    this.loads.end();
    this.accept(response);
  }

  private accept(response: JsonMap): void {
    if (response === this.response) return;
    this.response = response;
    this.notify();
  }
}
