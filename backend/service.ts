import { createHash } from 'node:crypto';
import { join } from 'node:path';
import { Notices } from './accounts/notification_list.ts';
import { Sessions } from './accounts/sessions.ts';
import { Clock } from './clock.ts';
import { DevHooks } from './dev_hooks/hook_list.ts';
import { IdempotencyKeys } from './http/idempotency_keys.ts';
import { MediaFiles } from './http/media_files.ts';
import { Router } from './http/router.ts';
import { Sockets } from './http/sockets.ts';
import { Pages } from './http/web_pages.ts';
import { RateLimiter } from './limits/rate_limiter.ts';
import { Wallets } from './money/balances.ts';
import { Follows } from './people/follows.ts';
import { People } from './people/people.ts';
import { Pictures } from './people/sent_pictures.ts';
import { KeptFiles } from './restart/kept_files.ts';
import { type KeptPart, type KeptRecords, PersistedState } from './restart/persisted_state.ts';
import type { Records } from './restart/records.ts';

/** What all feature modules stand on. A module is a function `(service) => void` that adds its routes and state. */
export class Service {
  readonly clock = new Clock();
  readonly writes = new RateLimiter(this.clock);
  readonly people = new People();
  readonly sessions = new Sessions();
  readonly wallets = new Wallets(() => this.clock.iso());
  readonly notices = new Notices(() => this.clock.iso());
  readonly follows = new Follows();
  readonly router = new Router();
  readonly sockets = new Sockets();
  /** `service.media.on('/media/covers/:id.svg', ({ id }) => ({ type: 'image/svg+xml', body }))` */
  readonly media = new MediaFiles();
  readonly pages = new Pages(this.writes);
  readonly pictures: Pictures;
  /** Test hooks below `/dev`; never served in production. */
  readonly dev = new DevHooks();
  readonly kept = new PersistedState();
  /** Without anything that is only there to be tried out. */
  readonly production: boolean;
  /** How long a live of the public demonstration lasts; none while that is off. */
  trialSeconds?: number;
  /** Whether invented people speak: the audience of sample lives, and sample people in chats and calls. */
  audience = process.env.AUDIENCE !== '0';
  private readonly keys = new IdempotencyKeys(() => this.clock.now(), 5_000);
  /** Of their own, so that no flood of likes makes the service forget what was paid for. */
  private readonly orderKeys = new IdempotencyKeys(() => this.clock.now(), 50_000);
  private readonly departures: ((personId: string) => string[] | undefined)[] = [];
  private readonly endings: (() => void)[] = [];
  private readonly quiet: boolean;
  private readonly folder: string | undefined;
  private readonly allFiles: KeptFiles[] = [];

  constructor({
    quiet = false,
    production = false,
    folder,
  }: { quiet?: boolean; production?: boolean; folder?: string } = {}) {
    this.production = production;
    this.quiet = quiet;
    this.folder = folder;
    this.pictures = new Pictures(this.media, this.files('pictures'));
    this.keep('departures', {
      read: () => this.people.departed,
      restore: (departed) => {
        for (const id of departed) this.forget(id);
      },
    });
    this.keep('people', this.people);
    this.keep('sessions', this.sessions);
    this.keepRecords('balances', this.wallets.balances);
    this.keepRecords('ledger', this.wallets.ledger, {
      write: (movement) => movement,
      restore: (ledger) => this.wallets.restore(ledger),
    });
    this.keepRecords('notices', this.notices.byPerson);
    this.keep('follows', this.follows);
    this.keepRecords('keys', this.keys.known, this.keys.form);
    this.keepRecords('order keys', this.orderKeys.known, this.orderKeys.form);
  }

  /**
   * Lets a restart spare what a module knows: `read` gives it as a JSON value, `restore` takes it at the next start, when
   * all modules are set up.
   */
  keep<T>(name: string, part: KeptPart<T>): void {
    this.kept.add(name, part);
  }

  /** The same for what grows: only the records that changed are written. Without a form they are kept as they are held. */
  keepRecords<T>(name: string, records: Records<T>): void;
  keepRecords<T, K>(name: string, records: Records<T>, form: KeptRecords<T, K>): void;
  keepRecords<T>(name: string, records: Records<T>, form?: KeptRecords<T, unknown>): void {
    this.kept.addRecords(
      name,
      records,
      form ?? { write: (record) => record, restore: (kept) => records.replace(kept) },
    );
  }

  /** A place for files that belong to what a module keeps. */
  files(name: string): KeptFiles {
    const files = new KeptFiles(this.folder && join(this.folder, name));
    this.allFiles.push(files);
    return files;
  }

  removeFiles(): void {
    for (const files of this.allFiles) files.removeAll();
  }

  /** Runs once for each person and key; a repeated key gets the first answer, a refused request uses up no key. */
  once<T>(personId: string, key: unknown, run: () => T | Promise<T>): Promise<T> {
    return this.keys.once(personId, key, '', run);
  }

  /**
   * The same for what costs or brings something: it is written down before it is answered, and a used key that comes with
   * another order is refused. `order` names what is asked for, not the conditions under which.
   */
  async book<T>(personId: string, key: unknown, order: unknown[], run: () => T | Promise<T>): Promise<T> {
    this.kept.catchUp();
    const fingerprint = createHash('sha256').update(JSON.stringify(order)).digest('base64url');
    return this.orderKeys.once(personId, key, fingerprint, run, () => this.kept.saveNow());
  }

  /**
   * Called when somebody's account is deleted, so that every module forgets them. It may answer with the codes of what
   * still has to end: `live_room`, `live_peer` or `chat_call`.
   */
  onDeparture(forget: (personId: string) => string[] | undefined): void {
    this.departures.push(forget);
  }

  forget(personId: string): string[] {
    if (!this.people.find(personId)) return [];
    const pending = this.departures.flatMap((forget) => forget(personId) ?? []);
    this.sessions.closeAllOf(personId);
    this.wallets.remove(personId);
    this.notices.remove(personId);
    this.follows.remove(personId);
    this.people.remove(personId);
    return pending;
  }

  /** Run at the end, to give back what a module holds open. */
  onStop(end: () => void): void {
    this.endings.push(end);
  }

  stop(): void {
    this.clock.stop();
    for (const end of this.endings) end();
  }

  log(...words: unknown[]): void {
    if (!this.quiet) console.log(...words);
  }
}
