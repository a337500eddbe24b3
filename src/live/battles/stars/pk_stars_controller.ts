import type { OrvikApi } from '../../../data/api.ts';
import { connectionFailure } from '../../../data/api_failure.ts';
import { readableRecords, requiredMap } from '../../../data/json.ts';
import { ServerClock } from '../../../data/server_clock.ts';
import { type LoadOptions, ServerState } from '../../../data/server_state.ts';
import { type PkStarEvent, readPkStarEvent } from './pk_star_event.ts';

const pollInterval = 15_000;

interface PkStars {
  readonly events: readonly PkStarEvent[];
  /** The open event. */
  readonly detail: PkStarEvent | undefined;
}

const noStars: PkStars = { events: [], detail: undefined };

/** Polls the "PK stars" events during a live. While one event is open, that one is polled instead of the list. */
export class PkStarsController extends ServerState<PkStars> {
  override value = noStars;
  /** The id of the open event. */
  id: string | undefined;

  private readonly clock = new ServerClock();
  private enabled = false;
  private poll: ReturnType<typeof setInterval> | undefined;

  constructor(override readonly api: OrvikApi) {
    super(api, connectionFailure('Não foi possível consultar o evento. Tente novamente.'));
  }

  get events(): readonly PkStarEvent[] {
    return this.value.events;
  }

  get detail(): PkStarEvent | undefined {
    return this.value.detail;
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
    if (enabled === this.enabled) return;
    this.enabled = enabled;
    clearInterval(this.poll);
    if (!enabled) return;
    this.poll = setInterval(() => void this.load(), pollInterval);
    void this.load();
  }

  /**
   * Loads the event with this id from now on. Without an id, it reloads the open event or the list. The previous error
   * stays until there is a response.
   */
  override async load({ id = this.id }: LoadOptions & { id?: string } = {}): Promise<void> {
    if (id !== this.id) this.cancelLoad();
    this.id = id;
    if (this.enabled) await super.load({ quiet: true });
  }

  /** Returns to the list of events. */
  closeDetail(): void {
    this.cancelLoad();
    this.id = undefined;
    this.value = { ...this.value, detail: undefined };
    queueMicrotask(() => void this.load());
  }

  override dispose(): void {
    this.setEnabled(false);
    super.dispose();
  }

  protected async read(): Promise<PkStars> {
    const { id } = this;
    const path = `/pk-stars/${id === undefined ? 'active' : encodeURIComponent(id)}`;
    const { serverTime, events, event } = await this.api.request('GET', path);
    if (!this.clock.sync(serverTime)) throw new TypeError('The response has no time');
    if (id !== undefined) return { ...this.value, detail: readPkStarEvent(requiredMap(event, 'event')) };
    if (!Array.isArray(events)) throw new TypeError('events is not a list');
    return { events: readableRecords(events, readPkStarEvent), detail: undefined };
  }

  /** Shows the same message for every error. */
  protected override fail(): void {
    super.fail(this.unknownFailure);
  }
}
