import { join } from 'node:path';
import { Clock } from './clock.ts';
import { DevHooks } from './dev_hooks.ts';
import { Follows } from './follows.ts';
import { Router } from './http.ts';
import { KeptFiles } from './kept_files.ts';
import { type KeptPart, KeptState } from './kept_state.ts';
import { MediaFiles } from './media_files.ts';
import { Notices } from './notices.ts';
import { Pages } from './pages.ts';
import { People } from './people.ts';
import { Pictures } from './pictures.ts';
import { RequestKeys } from './request_keys.ts';
import { Sessions } from './sessions.ts';
import { Sockets } from './sockets.ts';
import { Wallets } from './wallets.ts';

/** What all feature modules stand on. A module is a function `(service) => void` that adds its routes and state. */
export class Service {
  readonly clock = new Clock();
  readonly people = new People();
  readonly sessions = new Sessions();
  readonly wallets = new Wallets(() => this.clock.iso());
  readonly notices = new Notices(() => this.clock.iso());
  readonly follows = new Follows();
  readonly router = new Router();
  readonly sockets = new Sockets();
  /** `service.media.on('/media/covers/:id.svg', ({ id }) => ({ type: 'image/svg+xml', body }))` */
  readonly media = new MediaFiles();
  readonly pages = new Pages();
  readonly pictures: Pictures;
  /** Test hooks below `/dev`; never served in production. */
  readonly dev = new DevHooks();
  readonly kept = new KeptState();
  /** Without anything that is only there to be tried out. */
  readonly production: boolean;
  /** How long a live of the public demonstration lasts; none while that is off. */
  trialSeconds?: number;
  /** Whether invented people speak: the audience of sample lives, and sample people in chats and calls. */
  audience = process.env.AUDIENCE !== '0';
  private readonly keys = new RequestKeys(() => this.clock.now());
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
    this.keep('wallets', this.wallets);
    this.keep('notices', this.notices);
    this.keep('follows', this.follows);
    this.keep('keys', this.keys);
  }

  /**
   * Lets a restart spare what a module knows: `read` gives it as a JSON value, `restore` takes it at the next start, when
   * all modules are set up.
   */
  keep<T>(name: string, part: KeptPart<T>): void {
    this.kept.add(name, part);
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
    return this.keys.once(personId, key, run);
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
