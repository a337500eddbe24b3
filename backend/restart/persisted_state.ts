import { ApiError } from '../http/router.ts';
import type { Records } from './records.ts';

/** State that is saved across restarts: `read` returns it as JSON, `restore` applies it at the next start. */
export interface KeptPart<T> {
  read(): T;
  restore(kept: T): void;
}

/** How records are converted for saving, and restored. */
export interface KeptRecords<T, K> {
  /** Returns undefined for records that aren't saved. */
  write(record: T): K | undefined;
  restore(kept: Map<string, K>): void;
}

/** Values by key: the name of a part, or a part and one of its records, such as `tickets/42`. */
export type Kept = Map<string, unknown>;

/** JSON by key. Null deletes a record. */
export type StateChanges = Iterable<[key: string, json: string | null]>;

interface Keeper {
  /** Adds what has changed since the last call. */
  collect(changes: Map<string, string | null>): void;
  restore(kept: Kept): void;
}

const notKept = new ApiError(503, 'NOT_KEPT', 'Algo deu errado do nosso lado. Tente novamente em instantes.');

/**
 * The state that is saved across restarts. Small parts are saved as a whole when their JSON has changed; growing ones
 * only save their changed records.
 */
export class PersistedState {
  private readonly keepers: Keeper[] = [];
  /** Changes that exist only in memory after a failed save, until the next one succeeds. */
  private readonly unsaved = new Map<string, string | null>();
  private isBehind = false;
  /** Saves all changes, or throws. Set by the server, unless nothing is saved. */
  save?: (changes: StateChanges) => void;

  /** Saves at once. Throws a refusal if that fails, for requests whose effect must not be lost. */
  saveNow(): void {
    if (!this.save) return;
    this.isBehind = true;
    try {
      for (const keeper of this.keepers) keeper.collect(this.unsaved);
      if (this.unsaved.size > 0) this.save(this.unsaved);
    } catch (error) {
      console.error('The state could not be saved for the next start', error);
      throw notKept;
    }
    this.unsaved.clear();
    this.isBehind = false;
  }

  /**
   * Call before requests about money. Retries a failed save, and throws if it fails again, so that nothing is charged
   * while the disk is full.
   */
  catchUp(): void {
    if (this.isBehind) this.saveNow();
  }

  add<T>(name: string, part: KeptPart<T>): void {
    let written = '';
    this.keepers.push({
      collect(changes) {
        const json = JSON.stringify(part.read());
        if (json !== written) changes.set(name, json);
        written = json;
      },
      restore(kept) {
        if (kept.has(name)) part.restore(kept.get(name) as T);
      },
    });
  }

  addRecords<T, K>(name: string, records: Records<T>, { write, restore }: KeptRecords<T, K>): void {
    const start = `${name}/`;
    let isKnown = false;
    this.keepers.push({
      collect(changes) {
        // Saved even if there are no records, so that sample records don't return at the next start.
        if (!isKnown) changes.set(name, 'true');
        isKnown = true;
        for (const key of records.touched ?? records.keys()) {
          const record = records.get(key);
          const json = record === undefined ? null : JSON.stringify(write(record));
          // A record that is no longer saved, such as a repeated idempotency key, replaces an earlier one of that name.
          changes.set(start + key, json ?? null);
        }
        records.touched = new Set();
      },
      restore(kept) {
        isKnown = kept.has(name);
        if (!isKnown) return;
        const own = new Map<string, K>();
        for (const [key, record] of kept) if (key.startsWith(start)) own.set(key.slice(start.length), record as K);
        restore(own);
        // Only what was left out or added differs from the saved state.
        const names = [...own.keys(), ...records.keys()];
        records.touched = new Set(names.filter((key) => own.has(key) !== records.has(key)));
      },
    });
  }

  /** Restores the parts in the order in which they were added. */
  restore(kept: Kept): void {
    for (const keeper of this.keepers) keeper.restore(kept);
  }
}
