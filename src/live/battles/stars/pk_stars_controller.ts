import type { OrvikApi } from '../../../data/api.ts';
import { type JsonMap, readableRecords, requiredMap } from '../../../data/json.ts';
import { ServerClock } from '../../../data/server_clock.ts';
import { tr } from '../../../i18n/locale.ts';
import { Notifier } from '../../../toolkit/notifier.ts';
import { PkStarEvent } from './pk_star_event.ts';

const pollEvery = 15_000;

/** Polls the "PK stars" events during a live. While one event is open, that one is polled instead of the list. */
export class PkStarsController extends Notifier {
  events: readonly PkStarEvent[] = [];
  /** The id of the open event. */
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

  /** The server's time; undefined before the first response. */
  get now(): number | undefined {
    return this.clock.now;
  }

  /** Events that are running or scheduled. */
  get upcoming(): readonly PkStarEvent[] {
    const { now } = this;
    return this.events.filter(
      ({ phase, endAt }) => (phase === 'scheduled' || phase === 'active') && (now === undefined || endAt > now),
    );
  }

  /** Starts polling, with a first request at once, or stops it. */
  setEnabled(enabled: boolean): void {
    if (enabled === this.enabled || this.disposed) return;
    this.enabled = enabled;
    clearInterval(this.poll);
    if (!enabled) return;
    this.poll = setInterval(() => void this.load(), pollEvery);
    void this.load();
  }

  /** Loads the event with this id from now on; without an id, what was loaded last. Never rejects. */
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

  /** Returns to the list of events. */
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

  /** Whether the controller is in use and the session is still the same. */
  private get isCurrent(): boolean {
    return !this.disposed && this.api.sessionGeneration === this.session;
  }

  private take({ serverTime, events, event }: JsonMap): void {
    if (!this.clock.sync(serverTime)) throw new TypeError('The answer has no time');
    if (this.id !== undefined) {
      this.detail = new PkStarEvent(requiredMap(event, 'event'));
    } else {
      if (!Array.isArray(events)) throw new TypeError('events is not a list');
      this.events = readableRecords(events, (event) => new PkStarEvent(event));
    }
    this.error = undefined;
  }
}
