import type { OrvikApi } from '../../../data/api.ts';
import { type JsonMap, requiredMap } from '../../../data/json.ts';
import { ServerClock } from '../../../data/server_clock.ts';
import { tr } from '../../../i18n/locale.ts';
import { Notifier } from '../../../toolkit/notifier.ts';
import { PkStarEvent } from './pk_star_event.ts';

const pollEvery = 15_000;

/**
 * The contests of hosts that run while somebody is in a live. As long as one of them is looked at, that one is kept
 * current instead of their list.
 */
export class PkStarsController extends Notifier {
  events: readonly PkStarEvent[] = [];
  /** Which event is looked at. */
  id: string | undefined;
  detail: PkStarEvent | undefined;
  loading = false;
  /** Translated. */
  error: string | undefined;

  private readonly clock = new ServerClock();
  private readonly session: number;
  private enabled = false;
  private disposed = false;
  private poll: ReturnType<typeof setInterval> | undefined;

  constructor(readonly api: OrvikApi) {
    super();
    this.session = api.sessionGeneration;
  }

  /** The server's time; nothing before the first answer. */
  get now(): number | undefined {
    return this.clock.now;
  }

  /** What is worth a look now or soon. */
  get upcoming(): readonly PkStarEvent[] {
    const { now } = this;
    return this.events.filter(
      ({ phase, endAt }) => (phase === 'scheduled' || phase === 'active') && (now === undefined || endAt > now),
    );
  }

  /** Asks at once and then four times a minute, or no more. */
  setEnabled(enabled: boolean): void {
    if (enabled === this.enabled || this.disposed) return;
    this.enabled = enabled;
    clearInterval(this.poll);
    if (!enabled) return;
    this.poll = setInterval(() => void this.load(), pollEvery);
    void this.load();
  }

  /** Asks for the event with this id from now on, or again for what was asked for last. Never fails. */
  async load({ id = this.id }: { id?: string } = {}): Promise<void> {
    this.id = id;
    if (!this.isCurrent || !this.enabled || this.loading) return;
    const isWanted = () => this.isCurrent && this.id === id;
    this.loading = true;
    this.notify();
    try {
      const answer = await this.api.request('GET', `/pk-stars/${id === undefined ? 'active' : encodeURIComponent(id)}`);
      if (isWanted()) this.take(answer);
    } catch {
      if (isWanted()) this.error = tr('Não foi possível consultar o evento. Tente novamente.');
    }
    this.loading = false;
    if (!this.isCurrent) return;
    this.notify();
    if (!isWanted()) await this.load();
  }

  /** Nobody looks at a single event any more. */
  closeDetail(): void {
    this.id = undefined;
    this.detail = undefined;
    queueMicrotask(() => void this.load());
  }

  dispose(): void {
    this.setEnabled(false);
    this.disposed = true;
    this.clearListeners();
  }

  /** The page is there, and the same person signed in. */
  private get isCurrent(): boolean {
    return !this.disposed && this.api.sessionGeneration === this.session;
  }

  private take({ serverTime, events, event }: JsonMap): void {
    if (!this.clock.sync(serverTime)) throw new TypeError('The answer has no time');
    if (this.id !== undefined) {
      this.detail = new PkStarEvent(requiredMap(event, 'event'));
    } else {
      if (!Array.isArray(events)) throw new TypeError('events is not a list');
      this.events = events.map((event) => new PkStarEvent(requiredMap(event, 'event')));
    }
    this.error = undefined;
  }
}
