import { jsonBigInt, jsonMap } from '../data/json.ts';
import type { SessionController } from '../session/session_controller.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';

/** What somebody has for the one thing that they want. */
export class Funds extends Notifier {
  /** In diamonds; nothing while it isn't known. */
  balance: bigint | undefined;

  constructor(
    private readonly session: SessionController,
    readonly price: bigint,
    /** What to go by as long as the headers show no balance. */
    otherwise?: bigint,
  ) {
    super();
    const { api, user } = session;
    const known = user && SharedWallet.of(api).known(user.id);
    this.balance = jsonBigInt(jsonMap(known?.wallet).balance) ?? otherwise;
  }

  /** How many diamonds are missing, as far as is known. The service has the last word. */
  get missing(): bigint {
    return this.balance === undefined || this.balance >= this.price ? 0n : this.price - this.balance;
  }

  /** Never fails: what is known stays until there is something newer. */
  async refresh(): Promise<void> {
    const { api, owner, user } = this.session;
    const answer = await api.request('GET', '/wallet').catch(() => undefined);
    if (!answer || !user || this.session.owner !== owner) return;
    SharedWallet.of(api).sync(user.id, answer);
    this.balance = jsonBigInt(jsonMap(answer.wallet).balance) ?? this.balance;
    this.notify();
  }
}
