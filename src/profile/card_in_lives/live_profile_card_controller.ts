import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { withoutRepetitions } from '../../data/merge_by_id.ts';
import { ServerClock } from '../../data/server_clock.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { type CollectedGift, type ProfileCard, readCollectedGift, readProfileCard } from './profile_card.ts';

export type GiftDirection = 'sent' | 'received';

const giftsAtOnce = 20;
/** After these responses, the user is no longer allowed to see the card. */
const denials = [401, 403, 404];

interface CardPlace {
  api: OrvikApi;
  liveId: string;
  /** The user shown on the card. */
  targetId: string;
  /** Whether the same session is still in the live. Responses are ignored otherwise. */
  isActive: () => boolean;
}

/** Loads the card of a user in a live and follows that user. */
export class LiveProfileCardController extends Notifier {
  data: ProfileCard;
  direction: GiftDirection = 'sent';
  gifts: readonly CollectedGift[] = [];
  /** The number of loaded pages of `gifts`. */
  giftsPage = 0;
  giftsHasMore = false;
  giftsLoading = false;
  giftsError: string | undefined;
  error: string | undefined;
  followBusy = false;

  readonly api: OrvikApi;
  readonly liveId: string;
  readonly targetId: string;
  private readonly isActive: () => boolean;
  private readonly path: string;
  private readonly clock = new ServerClock();
  private readonly cardRequests = new StaleGuard();
  private readonly giftRequests = new StaleGuard();
  private disposed = false;

  /** `response` is the one that allowed the card to open. */
  constructor({ api, liveId, targetId, isActive }: CardPlace, response: JsonMap) {
    super();
    this.api = api;
    this.liveId = liveId;
    this.targetId = targetId;
    this.isActive = isActive;
    this.path = `/lives/${encodeURIComponent(liveId)}/users/${encodeURIComponent(targetId)}/profile-card`;
    this.data = this.read(response);
  }

  /** The current time on the back-end. */
  get now(): number {
    return this.clock.now ?? Date.now();
  }

  /** Only SVIP members have a card, until their membership expires. */
  get eligible(): boolean {
    const { eligible, level, memberUntil = 0 } = this.data;
    return eligible && level > 0 && memberUntil > this.now;
  }

  get active(): boolean {
    return !this.disposed && this.isActive();
  }

  async refresh(): Promise<void> {
    if (!this.active) return;
    const isLatest = this.cardRequests.begin();
    const isCurrent = () => this.active && isLatest();
    try {
      const response = await this.api.request('GET', this.path);
      if (!isCurrent()) return;
      const wasEligible = this.eligible;
      this.data = this.read(response);
      this.error = undefined;
      if (!this.eligible) this.clearGifts();
      else if (!wasEligible && this.giftsPage === 0) await this.loadGifts();
    } catch (error) {
      if (!isCurrent()) return;
      this.error = textOf(error);
      if (isDenied(error)) this.close();
    }
    this.notifyIfActive();
  }

  /** Loads the next page of gifts. */
  async loadGifts(): Promise<void> {
    if (!this.active || !this.eligible || this.giftsLoading) return;
    const isLatest = this.giftRequests.begin();
    const isCurrent = () => this.active && isLatest();
    const page = this.giftsPage + 1;
    this.giftsLoading = true;
    this.giftsError = undefined;
    this.notifyIfActive();
    try {
      const query = `direction=${this.direction}&page=${page}&limit=${giftsAtOnce}`;
      const { items, hasMore } = await this.api.request('GET', `${this.path}/gifts?${query}`);
      if (!isCurrent()) return;
      const received = jsonList(items).map((item) => readCollectedGift(jsonMap(item)));
      // A gift can be on two pages if the catalog has changed between the requests.
      this.gifts = withoutRepetitions([...this.gifts, ...received]);
      this.giftsPage = page;
      this.giftsHasMore = hasMore === true;
    } catch (error) {
      if (!isCurrent()) return;
      if (isDenied(error)) {
        // A response in flight would open the card again.
        this.cardRequests.end();
        this.error = textOf(error);
        this.close();
      } else {
        this.giftsError = textOf(error);
      }
    }
    this.giftsLoading = false;
    this.notifyIfActive();
  }

  async selectDirection(direction: GiftDirection): Promise<void> {
    if (!this.active) return;
    this.direction = direction;
    this.clearGifts();
    await this.loadGifts();
  }

  async toggleFollow(): Promise<void> {
    const { canFollow, following } = this.data.viewer;
    if (!this.active || !this.eligible || this.followBusy || !canFollow) return;
    const showOutcome = outcomeSnackBar(this.api);
    this.followBusy = true;
    this.error = undefined;
    // A response in flight would be stale and show the old state again.
    this.cardRequests.end();
    this.notifyIfActive();
    try {
      await this.api.request('POST', `/users/${encodeURIComponent(this.targetId)}/follow`, {
        body: { following: !following },
      });
      await this.refresh();
    } catch (error) {
      if (this.active) this.error = textOf(error);
      else showOutcome(textOf(error));
    }
    if (!this.active) return;
    this.followBusy = false;
    this.notifyIfActive();
  }

  /** Called when the membership may have expired. Views then hide what has expired. */
  lookAtClock(): void {
    this.notifyIfActive();
    void this.refresh();
  }

  dispose(): void {
    this.disposed = true;
    this.cardRequests.end();
    this.giftRequests.end();
    this.clearListeners();
  }

  private read(response: JsonMap): ProfileCard {
    this.clock.sync(response.serverTime);
    return readProfileCard(response);
  }

  private close(): void {
    this.data = readProfileCard({});
    this.clearGifts();
  }

  private clearGifts(): void {
    this.giftRequests.end();
    this.gifts = [];
    this.giftsPage = 0;
    this.giftsHasMore = false;
    this.giftsLoading = false;
    this.giftsError = undefined;
  }

  private notifyIfActive(): void {
    if (this.active) this.notify();
  }
}

function isDenied(error: unknown): boolean {
  return error instanceof ApiFailure && denials.includes(error.status);
}

function textOf(error: unknown): string {
  return failureText(error, tr('Não foi possível concluir a solicitação.'));
}
