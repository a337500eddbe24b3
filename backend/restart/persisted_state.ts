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

/** JSON values by key: the name of a part, or a part and one of its records, such as `tickets/42`. */
export type Kept = Map<string, unknown>;

interface Keeper {
  /**
   * Yields the changes since the last call, or everything. It is a generator, because all of it together can be
   * gigabytes.
   */
  changes(all: boolean): Iterable<[key: string, json: string]>;
  restore(kept: Kept): void;
}

const notKept = new ApiError(503, 'NOT_KEPT', 'Algo deu errado do nosso lado. Tente novamente em instantes.');

/**
 * The state that is saved across restarts. Small parts are saved as a whole when their JSON has changed; growing ones
 * only save their changed records.
 */
export class PersistedState {
  private readonly keepers: Keeper[] = [];
  /** Saves all changes, or throws. Set by the server. */
  save: () => void = () => {};
  /** Whether a save has failed, so that the latest changes exist only in memory. */
  private isBehind = false;

  /** Saves at once. Throws a refusal if that fails, for requests whose effect must not be lost. */
  saveNow(): void {
    this.isBehind = true;
    try {
      this.save();
    } catch (error) {
      console.error('The state could not be saved for the next start', error);
      throw notKept;
    }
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
        // Yielded even if there are no records, so that sample records don't return at the next start.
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

  /** Yields the changes since the last call, or everything, as parts of one JSON object. */
  *changes(all = false): Iterable<string> {
    for (const keeper of this.keepers) {
      for (const [key, json] of keeper.changes(all)) yield `${JSON.stringify(key)}:${json}`;
    }
  }

  /** Restores the parts in the order in which they were added. */
  restore(kept: Kept): void {
    for (const keeper of this.keepers) keeper.restore(kept);
  }
}
