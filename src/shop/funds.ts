import { jsonBigInt, jsonMap } from '../data/json.ts';
import type { SessionController } from '../session/session_controller.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';

/** The user's balance, compared with the price of one item. */
export class Funds extends Notifier {
  /** In diamonds. Undefined while it is unknown. */
  balance: bigint | undefined;

  constructor(
    private readonly session: SessionController,
    readonly price: bigint,
    /** Used until `SharedWallet` has a balance. */
    otherwise?: bigint,
  ) {
    super();
    const { api, user } = session;
    this.balance = (user && SharedWallet.of(api).balance(user.id)) ?? otherwise;
  }

  /** How many diamonds are missing according to the known balance. The back-end checks again. */
  get missing(): bigint {
    return this.balance === undefined || this.balance >= this.price ? 0n : this.price - this.balance;
  }

  /** Never rejects. The old balance stays if the request fails. */
  async refresh(): Promise<void> {
    const { api, user } = this.session;
    const isSameSession = api.watchSession();
    const response = await api.request('GET', '/wallet').catch(() => undefined);
    if (!response || !user || !isSameSession()) return;
    SharedWallet.of(api).sync(user.id, response);
    this.balance = jsonBigInt(jsonMap(response.wallet).balance) ?? this.balance;
    this.notify();
  }
}
