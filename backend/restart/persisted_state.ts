import { ApiError } from '../http/router.ts';
import type { Records } from './records.ts';

/** What a module lets outlive a restart: a JSON value, and what becomes of it at the next start. */
export interface KeptPart<T> {
  read(): T;
  restore(kept: T): void;
}

/** How records are written, and how they come back. */
export interface KeptRecords<T, K> {
  /** Undefined for one that isn't kept. */
  write(record: T): K | undefined;
  restore(kept: Map<string, K>): void;
}

/** JSON values by their keys: the name of a part, or that of a part and one of its records, such as `tickets/42`. */
export type Kept = Map<string, unknown>;

interface Keeper {
  /** The JSON of what changed since the last call, or of everything, made piece by piece: all at once may be gigabytes. */
  changes(all: boolean): Iterable<[key: string, json: string]>;
  restore(kept: Kept): void;
}

const notKept = new ApiError(503, 'NOT_KEPT', 'Algo deu errado do nosso lado. Tente novamente em instantes.');

/**
 * Everything that outlives a restart. Small parts are compared with what was written last, and written as a whole; of
 * what grows, only the records that changed are written.
 */
export class PersistedState {
  private readonly keepers: Keeper[] = [];
  /** Writes down what has changed, or throws. The server says how. */
  save: () => void = () => {};
  /** What has happened since is known to the memory alone. */
  private isBehind = false;

  /** For what mustn't be lost from here on: what can't be written down is refused. */
  saveNow(): void {
    this.isBehind = true;
    try {
      this.save();
    } catch (error) {
      console.error('The state could not be kept for the next start', error);
      throw notKept;
    }
    this.isBehind = false;
  }

  /** Before anything that costs or brings something: on a full disk it doesn't happen. */
  catchUp(): void {
    if (this.isBehind) this.saveNow();
  }

  add<T>(name: string, part: KeptPart<T>): void {
    let written = '';
    this.keepers.push({
      changes: (all) => {
        const json = JSON.stringify(part.read());
        if (json === written && !all) return [];
        written = json;
        return [[name, json]];
      },
      restore: (kept) => {
        if (kept.has(name)) part.restore(kept.get(name) as T);
      },
    });
  }

  addRecords<T, K>(name: string, records: Records<T>, { write, restore }: KeptRecords<T, K>): void {
    const start = `${name}/`;
    this.keepers.push({
      *changes(all) {
        const touched = records.takeTouched();
        // Also when there are none: then none may come back.
        if (all) yield [name, 'true'];
        for (const key of all ? records.keys() : touched) {
          const record = records.get(key);
          const json = record === undefined ? 'null' : JSON.stringify(write(record));
          if (json !== undefined) yield [start + key, json];
        }
      },
      restore: (kept) => {
        if (!kept.has(name)) return;
        const own = new Map<string, K>();
        for (const [key, record] of kept) if (key.startsWith(start)) own.set(key.slice(start.length), record as K);
        restore(own);
      },
    });
  }

  /** What changed since the last call, or everything, in pieces that follow each other. */
  *changes(all = false): Iterable<string> {
    for (const keeper of this.keepers) {
      for (const [key, json] of keeper.changes(all)) yield `${JSON.stringify(key)}:${json}`;
    }
  }

  /** In the order in which the parts were named. */
  restore(kept: Kept): void {
    for (const keeper of this.keepers) keeper.restore(kept);
  }
}
