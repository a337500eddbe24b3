import type { OrvikApi } from '../../data/api.ts';
import { type ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';
import { type GiftInventoryItem, giftInventory } from '../../gifts/owned_gifts.ts';
import { readWallet, type WalletResponse } from './wallet_response.ts';

interface ReadWallet {
  readonly response: JsonMap;
  readonly wallet: WalletResponse | undefined;
}

const walletOf = (response: JsonMap): ReadWallet => ({ response, wallet: readWallet(response) });

/** The balances, movements and owned gifts of one user. */
export class WalletOverview extends ServerState<ReadWallet> {
  private readonly ownedGifts: OwnedGifts;

  constructor(
    api: OrvikApi,
    /**
     * Called with every response that is shown. Stale responses are left out, as they would bring back an old balance
     * in the header.
     */
    private readonly onWallet: (response: JsonMap) => void,
    /** A wallet response that was already loaded for this user. */
    known?: JsonMap,
  ) {
    super(api, connectionFailure('Não foi possível concluir. Tente novamente.'));
    this.value = known && walletOf(known);
    this.ownedGifts = new OwnedGifts(api);
    this.ownedGifts.subscribe(() => this.notify());
  }

  get wallet(): WalletResponse | undefined {
    return this.value?.wallet;
  }

  get gifts(): readonly GiftInventoryItem[] | undefined {
    return this.ownedGifts.value;
  }

  get giftsFailed(): boolean {
    return this.ownedGifts.failure !== undefined;
  }

  /** The first load is running, and there is nothing to show yet. */
  get waiting(): boolean {
    return this.loading && !this.wallet;
  }

  /** Never rejects. */
  async refresh(): Promise<void> {
    await Promise.all([this.ownedGifts.load(), this.load()]);
  }

  /** Takes over a newer response that the header has loaded, for example after a recharge. */
  acceptNewer(response: JsonMap | undefined): void {
    if (!this.wallet || !response?.wallet || response === this.value?.response) return;
    this.value = walletOf(response);
    this.notify();
  }

  override accept(value: ReadWallet): void {
    super.accept(value);
    this.onWallet(value.response);
  }

  override dispose(): void {
    this.ownedGifts.dispose();
    super.dispose();
  }

  protected async read(): Promise<ReadWallet> {
    return walletOf(await this.api.request('GET', '/wallet'));
  }

  protected override fail(failure: ApiFailure): void {
    this.value = undefined;
    super.fail(failure);
  }
}

class OwnedGifts extends ServerState<readonly GiftInventoryItem[]> {
  protected override readonly keepsFailure = true;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível consultar seus presentes.'));
  }

  protected async read(): Promise<readonly GiftInventoryItem[]> {
    return giftInventory(await this.api.request('GET', '/wallet/inventory'));
  }

  protected override fail(failure: ApiFailure): void {
    this.value = undefined;
    super.fail(failure);
  }
}
