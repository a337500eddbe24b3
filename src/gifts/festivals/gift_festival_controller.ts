import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { type JsonMap, readableRecords, requiredMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { ServerClock } from '../../data/server_clock.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { GiftFestival } from './gift_festival.ts';

const pollInterval = 30_000;
const maxFestivals = 5;

/** The festivals shown in a live, the user's progress and the claiming of rewards. */
export class GiftFestivalController extends Notifier {
  /** In the order of the back-end. */
  events: readonly GiftFestival[] = [];
  loading = false;
  isClaiming = false;
  /** The translated result of the last claim. */
  notice: string | undefined;

  /** Includes a festival that has left the list while the user is looking at it. */
  private readonly known = new Map<string, GiftFestival>();
  /** Idempotency keys by level: a retry after a lost response doesn't pay the reward twice. */
  private readonly claimKeys = new Map<string, string>();
  private readonly clock = new ServerClock();
  private readonly isSameSession: () => boolean;
  private watched: string | undefined;
  /** The error of the last claim. Kept separately, so that polling doesn't clear it. */
  private claimError: string | undefined;
  /** Whether the festival shows the reward of the last claim as claimed. The error then only means a lost response. */
  private isClaimed = () => false;
  private loadError: string | undefined;
  private enabled = false;
  private disposed = false;
  private poll: ReturnType<typeof setInterval> | undefined;
  private pendingLoad: Promise<void> | undefined;
  private requests = 0;
  /** The number of the newest applied request. Responses to older ones are stale. */
  private applied = 0;

  constructor(
    private readonly api: OrvikApi,
    /** Called after a claim, because the balance may have changed. */
    private readonly onTaken = () => {},
  ) {
    super();
    this.isSameSession = api.watchSession();
  }

  get serverNow(): number | undefined {
    return this.clock.now;
  }

  get error(): string | undefined {
    return (this.isClaimed() ? undefined : this.claimError) ?? this.loadError;
  }

  isActive(festival: GiftFestival): boolean {
    const { serverNow } = this;
    return festival.phase === 'active' && serverNow !== undefined && festival.endAt > serverNow;
  }

  event(id: string): GiftFestival | undefined {
    return this.known.get(id);
  }

  /** Starts or stops polling. The first request is sent at once. */
  setEnabled(enabled: boolean): void {
    if (enabled === this.enabled || this.disposed) return;
    this.enabled = enabled;
    clearInterval(this.poll);
    if (!enabled) return;
    this.poll = setInterval(() => void this.load(), pollInterval);
    void this.load();
  }

  /** Loads the list. Never rejects. */
  load(): Promise<void> {
    if (!this.isCurrent || !this.enabled || this.isClaiming) return Promise.resolve();
    this.pendingLoad ??= this.loadList().finally(() => {
      this.pendingLoad = undefined;
    });
    return this.pendingLoad;
  }

  /**
   * Loads a festival that the user has opened, and keeps it when it leaves the list. Returns a function that ends this.
   */
  watch(id: string): () => void {
    this.watched = id;
    // Messages of the previously opened festival
    this.claimError = undefined;
    this.loadError = undefined;
    this.notice = undefined;
    void this.loadWatched(id);
    return () => {
      if (this.watched === id) this.watched = undefined;
    };
  }

  /** Claims the reward of a level. Returns whether the back-end has confirmed it. */
  async claim(id: string, level: number): Promise<boolean> {
    const festival = this.known.get(id);
    const wanted = festival?.levels[level - 1];
    if (!this.isCurrent || this.isClaiming) return false;
    if (!festival || !wanted?.claimable || wanted.claimed || !this.isActive(festival)) return false;
    const showOutcome = outcomeSnackBar(this.api);
    /** Shows the result in the sheet, or in a snack bar if the user has closed it. */
    const conclude = (as: 'notice' | 'claimError', text: string) => {
      if (this.isCurrent && this.watched === id) this[as] = text;
      else showOutcome(text);
    };
    this.isClaiming = true;
    this.isClaimed = () => this.known.get(id)?.levels[level - 1]?.claimed === true;
    this.claimError = undefined;
    this.loadError = undefined;
    this.notice = undefined;
    const request = ++this.requests;
    this.notify();
    try {
      const response = await this.api.request('POST', `/gift-festivals/${id}/levels/${level}/claim`, {
        body: { idempotencyKey: this.claimKey(id, level) },
      });
      const claimed = this.readOne(response, id);
      if (!claimed.levels[level - 1]?.claimed) throw new TypeError('The claim is not confirmed');
      this.applied = request;
      this.events = this.events.map((event) => (event.id === id ? claimed : event));
      conclude('notice', claimNotice(response));
      this.onTaken();
      return true;
    } catch (error) {
      conclude('claimError', failureText(error, tr('Não foi possível confirmar o resgate. Tente novamente.')));
      if (isRestricted(error)) this.forget(id);
      return false;
    } finally {
      this.isClaiming = false;
      this.notifyCurrent();
    }
  }

  dispose(): void {
    this.setEnabled(false);
    this.disposed = true;
    this.clearListeners();
  }

  /** Not disposed, and the same user is signed in. */
  private get isCurrent(): boolean {
    return !this.disposed && this.isSameSession();
  }

  private async loadList(): Promise<void> {
    const request = ++this.requests;
    const isNews = () => this.isCurrent && request >= this.applied;
    this.loading = true;
    this.notify();
    try {
      const response = await this.api.request('GET', '/gift-festivals/active');
      if (isNews()) {
        const events = readList(response.events);
        this.syncClock(response);
        this.applied = request;
        this.events = events;
        for (const event of events) this.known.set(event.id, event);
        this.loadError = undefined;
      }
    } catch {
      if (isNews()) this.loadError = tr('Não foi possível consultar o festival. Tente novamente.');
    }
    this.loading = false;
    this.notifyCurrent();
    const { watched } = this;
    if (watched && !this.events.some(({ id }) => id === watched)) await this.loadWatched(watched);
  }

  private async loadWatched(id: string): Promise<void> {
    if (!this.isCurrent || this.isClaiming) return;
    const request = ++this.requests;
    const isNews = () => this.isCurrent && request >= this.applied;
    try {
      const response = await this.api.request('GET', `/gift-festivals/${encodeURIComponent(id)}`);
      if (!isNews()) return;
      this.readOne(response, id);
      this.applied = request;
      this.loadError = undefined;
    } catch (error) {
      if (!isNews()) return;
      this.loadError = failureText(error, tr('Não foi possível consultar o festival. Tente novamente.'));
      // Without a response, the known data may still be right.
      if (isFinalRefusal(error)) this.known.delete(id);
      if (isRestricted(error)) this.forget(id);
    }
    this.notifyCurrent();
  }

  private readOne(response: JsonMap, id: string): GiftFestival {
    const festival = new GiftFestival(requiredMap(response.event, 'event'));
    if (festival.id !== id) throw new TypeError('This is another festival');
    this.syncClock(response);
    this.known.set(id, festival);
    return festival;
  }

  private syncClock({ serverTime }: JsonMap): void {
    if (!this.clock.sync(serverTime)) throw new TypeError('The response has no time');
  }

  private claimKey(id: string, level: number): string {
    const name = `${id}:${level}`;
    const key = this.claimKeys.get(name) ?? randomUuid();
    this.claimKeys.set(name, key);
    return key;
  }

  private forget(id: string): void {
    this.known.delete(id);
    this.events = this.events.filter((event) => event.id !== id);
  }

  private notifyCurrent(): void {
    if (this.isCurrent) this.notify();
  }
}

function readList(value: unknown): GiftFestival[] {
  if (!Array.isArray(value) || value.length > maxFestivals) throw new TypeError('Unreadable list of festivals');
  return readableRecords(value, (event) => new GiftFestival(event));
}

/** Festivals are hidden from users who may not take part. */
function isRestricted(error: unknown): boolean {
  return error instanceof ApiFailure && error.code === 'FESTIVAL_PARTICIPATION_RESTRICTED';
}

function claimNotice({ simulated, alreadyClaimed }: JsonMap): string {
  if (simulated === true) return tr('Resgate demonstrativo. Não altera dinheiro nem o saldo de diamantes.');
  return alreadyClaimed === true ? tr('Esta recompensa já foi resgatada.') : tr('Recompensa resgatada.');
}
