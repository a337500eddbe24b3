import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { Notifications } from './accounts/notification_list.ts';
import { Sessions } from './accounts/sessions.ts';
import { Clock } from './clock.ts';
import { DevHooks } from './dev_hooks/hook_list.ts';
import { Emitter } from './emitter.ts';
import { completedKeys, IdempotencyKeys } from './http/idempotency_keys.ts';
import { MediaFiles } from './http/media_files.ts';
import { Router } from './http/router.ts';
import { Sockets } from './http/sockets.ts';
import { Pages } from './http/web_pages.ts';
import { RateLimiter } from './limits/rate_limiter.ts';
import { Wallets } from './money/wallets.ts';
import { Follows } from './people/follows.ts';
import { People } from './people/people.ts';
import { Pictures } from './people/sent_pictures.ts';
import { type PersistedPart, PersistedState, type RecordFormat } from './restart/persisted_state.ts';
import { type Records, setsIn } from './restart/records.ts';
import { StoredFiles } from './restart/stored_files.ts';

/** What all features share. A feature is a function `(service) => void` that adds its routes and state. */
export class Service {
  readonly clock = new Clock();
  readonly writes = new RateLimiter(this.clock);
  readonly people = new People();
  readonly sessions = new Sessions();
  readonly wallets = new Wallets(() => this.clock.iso());
  readonly notifications = new Notifications(() => this.clock.iso());
  readonly follows = new Follows();
  readonly router = new Router();
  readonly sockets = new Sockets();
  /** `service.media.on('/media/covers/:id.svg', ({ id }) => ({ type: 'image/svg+xml', body }))` */
  readonly media = new MediaFiles();
  readonly pages = new Pages(this.writes);
  readonly pictures: Pictures;
  /** Test hooks under `/dev`. Not served in production. */
  readonly dev = new DevHooks();
  readonly persistedState = new PersistedState();
  /** Features release their open resources then. */
  readonly stopped = new Emitter<[]>();
  /** Turns off test hooks, the test code and the sample password. */
  readonly isProduction: boolean;
  /** How long a live may last in the public demonstration. Undefined while the demonstration is off. */
  trialSeconds?: number;
  /** Whether simulated users are active: the audience of sample lives, and sample people in chats and calls. */
  audience = process.env.AUDIENCE !== '0';
  private readonly keys = new IdempotencyKeys(() => this.clock.now(), 5_000);
  /** Kept apart from `keys`, so that many likes can't push out the keys of paid requests. */
  private readonly orderKeys = new IdempotencyKeys(
    () => this.clock.now(),
    50_000,
    () => this.wallets.lastNumber,
  );
  private readonly deletionListeners: ((personId: string) => void)[] = [];
  /** What features have provided, by class. */
  private readonly parts = new Map<unknown, object>();
  private readonly quiet: boolean;
  private readonly folder: string | undefined;
  private readonly allFiles: StoredFiles[] = [];

  constructor({
    quiet = false,
    production = false,
    folder,
  }: { quiet?: boolean; production?: boolean; folder?: string } = {}) {
    this.isProduction = production;
    this.quiet = quiet;
    this.folder = folder;
    this.pictures = new Pictures(this.media, this.files('pictures'));
    this.persistRecords('departures', this.people.deletedIds, {
      restore: (departed) => {
        for (const id of departed.keys()) this.deleteAccount(id);
      },
    });
    this.persistRecords('people', this.people.byId, {
      restore: (people) => this.people.restore(people),
    });
    this.persistRecords('sessions', this.sessions.byFingerprint);
    this.persistRecords('balances', this.wallets.balances);
    this.persistRecords('ledger', this.wallets.ledger, {
      restore: (ledger) => this.wallets.restore(ledger),
    });
    this.persistRecords('notices', this.notifications.byPerson);
    this.persistRecords('follows', this.follows.followed, setsIn(this.follows.followed));
    this.persistRecords('keys', this.keys.known, completedKeys(this.keys.known));
    this.persistRecords('order keys', this.orderKeys.known, completedKeys(this.orderKeys.known));
    this.persistRecords('paid keys', this.orderKeys.paid, completedKeys(this.orderKeys.paid));
  }

  /** Makes an object of one feature available to the others, which get it by its class. */
  provide<T extends object>(part: T): T {
    this.parts.set(part.constructor, part);
    return part;
  }

  /** Returns what another feature has provided: `service.get(Lives)`. Throws if that feature isn't set up yet. */
  get<T extends object>(type: abstract new (...args: never[]) => T): T {
    const part = this.parts.get(type);
    if (!part) throw new Error(`${type.name} isn't set up yet. The order is in backend/features.ts.`);
    return part as T;
  }

  /**
   * Saves the state of a feature across restarts. `read` returns it as a JSON value; `restore` gets it at the next
   * start, after all features are set up.
   */
  persist<T>(name: string, part: PersistedPart<T>): void {
    this.persistedState.add(name, part);
  }

  /** Like `persist`, for growing data: writes changed records only. */
  persistRecords<T, K = T>(name: string, records: Records<T>, form?: RecordFormat<T, K>): void {
    this.persistedState.addRecords(name, records, form);
  }

  /** A folder for files that belong to saved state. */
  files(name: string): StoredFiles {
    const files = new StoredFiles(this.folder && join(this.folder, name));
    this.allFiles.push(files);
    return files;
  }

  removeFiles(): void {
    for (const files of this.allFiles) files.removeAll();
  }

  /**
   * Runs once for each user and idempotency key. A repeated key gets the first response; a refused request uses up no
   * key.
   */
  runOnce<T>(personId: string, key: unknown, run: () => T | Promise<T>): Promise<T> {
    return this.keys.once(personId, key, '', run);
  }

  /**
   * Like `runOnce`, for requests that cost or earn something, or delete an account: the state is saved before the
   * response is sent, and a used key with a different order is refused. `order` holds what is requested, without
   * conditions such as the expected price.
   */
  async runPaidOnce<T>(personId: string, key: unknown, order: unknown[], run: () => T | Promise<T>): Promise<T> {
    this.persistedState.requireSaved();
    const fingerprint = createHash('sha256').update(JSON.stringify(order)).digest('base64url');
    return this.orderKeys.once(personId, key, fingerprint, run, () => this.persistedState.saveNow());
  }

  /** Called when an account is deleted, so that each feature deletes the user's data. */
  onAccountDeletion(forget: (personId: string) => void): void {
    this.deletionListeners.push(forget);
  }

  deleteAccount(personId: string): void {
    if (!this.people.find(personId)) return;
    for (const forget of this.deletionListeners) forget(personId);
    this.sessions.closeAllOf(personId);
    this.wallets.remove(personId);
    this.notifications.remove(personId);
    this.follows.remove(personId);
    this.people.remove(personId);
    // The responses contain what the user wrote.
    for (const keys of [this.keys, this.orderKeys]) keys.forget(personId);
  }

  stop(): void {
    this.clock.stop();
    this.stopped.emit();
  }

  log(...words: unknown[]): void {
    if (!this.quiet) console.log(...words);
  }
}
