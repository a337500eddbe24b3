import type { OrvikApi } from '../../data/api.ts';
import { jsonInt } from '../../data/json.ts';
import { ServerClock } from '../../data/server_clock.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import {
  type ChestResult,
  chestPhase,
  chestResultText,
  readChest,
  readPromotion,
  readResult,
  type SpecialChest,
  type SpecialPromotion,
} from './special_chest.ts';

const pollInterval = 2_000;
const maxQueued = 9_999;
const maxClaims = 32;

export const unconfirmedChest = 'Não foi possível confirmar. Tente novamente para consultar o mesmo baú.';

/** The state of the user's attempt to open a chest. */
interface ChestClaim {
  /** The idempotency key. Retries after a lost response reuse it and get the same result. */
  readonly key: string;
  readonly state: 'asking' | 'failed' | 'answered';
  readonly result?: ChestResult;
}

/**
 * The free chest of a live, and the promotion of another live that has one. Notifies every second during countdowns.
 */
export class SpecialGiftController extends Notifier {
  enabled = false;
  loading = false;
  refreshFailed = false;
  /** The number of chests that follow this one. */
  queuedCount = 0;
  chest: SpecialChest | undefined;

  private promotion: SpecialPromotion | undefined;
  private readonly clock = new ServerClock({ isMonotonic: true });
  private readonly claims = new Map<string, ChestClaim>();
  private readonly refreshes = new StaleGuard();
  private disposed = false;
  private timers: Array<ReturnType<typeof setInterval>> = [];

  constructor(
    private readonly api: OrvikApi,
    /** A function because the id is unknown until the live is loaded. Call `setEnabled(true)` only after that. */
    private readonly liveId: () => string,
    private readonly onWon: () => void,
  ) {
    super();
  }

  /** The server's time. Undefined before the first response. */
  get now(): number | undefined {
    return this.clock.now;
  }

  get visibleChest(): SpecialChest | undefined {
    const { chest, now, enabled } = this;
    if (!enabled || !chest || now === undefined) return undefined;
    return ['scheduled', 'expired'].includes(chestPhase(chest, now)) ? undefined : chest;
  }

  get visiblePromotion(): SpecialPromotion | undefined {
    const { promotion, now, enabled } = this;
    if (!enabled || !promotion || now === undefined || promotion.liveId === this.liveId()) return undefined;
    return promotion.startsAt <= now && now < promotion.expiresAt ? promotion : undefined;
  }

  claimOf(chestId: string): ChestClaim | undefined {
    return this.claims.get(chestId);
  }

  setEnabled(enabled: boolean): void {
    if (this.disposed || enabled === this.enabled) return;
    this.enabled = enabled;
    this.refreshes.end();
    this.loading = false;
    for (const timer of this.timers.splice(0)) clearInterval(timer);
    if (enabled) {
      void this.refresh();
      this.timers = [
        setInterval(() => void this.refresh(), pollInterval),
        setInterval(() => {
          if (this.chest || this.promotion) this.notify();
        }, 1_000),
      ];
    }
    this.notify();
  }

  /** Loads chest and promotion. Never rejects. */
  async refresh(): Promise<void> {
    if (!this.enabled || this.loading) return;
    const isCurrent = this.refreshes.begin();
    this.loading = true;
    this.notify();
    try {
      const chests = await this.api.request('GET', `${this.path}/special-chests`);
      if (!isCurrent()) return;
      this.clock.sync(chests.serverTime);
      this.chest = readChest(chests.chest);
      this.queuedCount = Math.max(0, Math.min(maxQueued, jsonInt(chests.queuedCount)));
      this.refreshFailed = false;
      this.notify();
      const promotions = await this.api.request('GET', `${this.path}/special-gift-promotions`);
      if (!isCurrent()) return;
      this.clock.sync(promotions.serverTime);
      this.promotion = readPromotion(promotions.promotion);
    } catch {
      if (isCurrent()) this.refreshFailed = true;
    }
    if (!isCurrent()) return;
    this.loading = false;
    this.notify();
  }

  /** Opens a chest once. A failed attempt can be retried even after the chest has disappeared. */
  async claim(chest: SpecialChest): Promise<void> {
    const earlier = this.claims.get(chest.id);
    if (!this.enabled || (earlier && earlier.state !== 'failed')) return;
    const { now } = this;
    const isOpen = now !== undefined && this.chest?.id === chest.id && chestPhase(this.chest, now) === 'open';
    if (!earlier && !isOpen) return;
    const key = earlier?.key ?? randomUuid();
    const showOutcome = outcomeSnackBar(this.api, this);
    this.settle(chest.id, { key, state: 'asking' });
    try {
      const path = `${this.path}/special-chests/${encodeURIComponent(chest.id)}/claim`;
      const response = await this.api.request('POST', path, { body: { idempotencyKey: key } });
      // Store the result even if the user has closed the dialog.
      this.clock.sync(response.serverTime);
      const result = readResult(response);
      this.settle(chest.id, { key, state: 'answered', result });
      showOutcome(chestResultText(result));
      if (result.outcome === 'won') this.onWon();
    } catch {
      this.settle(chest.id, { key, state: 'failed' });
      showOutcome(tr(unconfirmedChest));
    }
  }

  private get path(): string {
    return `/lives/${encodeURIComponent(this.liveId())}`;
  }

  private settle(chestId: string, claim: ChestClaim): void {
    this.claims.delete(chestId);
    this.claims.set(chestId, claim);
    for (const [id, { state }] of this.claims) {
      if (this.claims.size <= maxClaims) break;
      if (state === 'answered') this.claims.delete(id);
    }
    this.notify();
  }

  dispose(): void {
    this.setEnabled(false);
    this.disposed = true;
    this.clearListeners();
  }
}
