import { ApiError } from '../http/router.ts';
import type { Records } from './records.ts';

/** State that is saved across restarts: `read` returns it as JSON, `restore` applies it at the next start. */
export interface PersistedPart<T> {
  read(): T;
  restore(kept: T): void;
}

/** How records are converted for saving, and restored. */
export interface RecordFormat<T, K> {
  /** Returns undefined for records that aren't saved. By default, records are saved as they are. */
  write?(record: T): K | undefined;
  restore(kept: Map<string, K>): void;
}

/** Values by key: the name of a part, or a part and one of its records, such as `tickets/42`. */
export type SavedState = Map<string, unknown>;

/** JSON by key. Null deletes a record. */
export type StateChanges = Iterable<readonly [key: string, json: string | null]>;

interface Unsaved {
  /** These keys are deleted first, so that records that exist again are saved as the last ones. */
  deleted: Set<string>;
  changed: Map<string, string>;
}

interface Keeper {
  /** Adds what has changed since the last call. */
  collect(unsaved: Unsaved): void;
  restore(kept: SavedState, records: Map<string, Map<string, unknown>>): void;
}

const notSaved = new ApiError(503, 'NOT_KEPT', 'Algo deu errado do nosso lado. Tente novamente em instantes.');

/**
 * The state that is saved across restarts. Small parts are saved as a whole when their JSON has changed; growing ones
 * only save their changed records.
 */
export class PersistedState {
  private readonly keepers: Keeper[] = [];
  /** Changes that exist only in memory after a failed save, until the next one succeeds. */
  private readonly unsaved: Unsaved = { deleted: new Set(), changed: new Map() };
  private isBehind = false;
  /** Saves all changes, or throws. Set by the server, unless nothing is saved. */
  save?: (changes: StateChanges) => void;

  /** Saves at once. Throws a refusal if that fails, for requests whose effect must not be lost. */
  saveNow(): void {
    this.requireSaved();
    this.saveAll();
    this.requireSaved();
  }

  /** Call before requests about money or deletions, so that nothing is charged while the disk is full. */
  requireSaved(): void {
    if (this.isBehind) throw notSaved;
  }

  /**
   * The server calls this every second. Only this retries a failed save: each attempt blocks all requests, so they must
   * not retry it themselves.
   */
  saveAll(): void {
    if (!this.save) return;
    this.isBehind = true;
    const { deleted, changed } = this.unsaved;
    try {
      for (const keeper of this.keepers) keeper.collect(this.unsaved);
      const changes = [...Array.from(deleted, (key) => [key, null] as const), ...changed];
      if (changes.length > 0) this.save(changes);
      deleted.clear();
      changed.clear();
      this.isBehind = false;
    } catch (error) {
      console.error('The state could not be saved for the next start', error);
    }
  }

  add<T>(name: string, part: PersistedPart<T>): void {
    let written = '';
    this.keepers.push({
      collect({ changed }) {
        const json = JSON.stringify(part.read());
        if (json !== written) changed.set(name, json);
        written = json;
      },
      restore(kept) {
        if (kept.has(name)) part.restore(kept.get(name) as T);
      },
    });
  }

  addRecords<T, K = T>(name: string, records: Records<T>, form?: RecordFormat<T, K>): void {
    const { write = (record: T) => record, restore } = form ?? { restore: (kept) => records.replace(kept) };
    const start = `${name}/`;
    let isKnown = false;
    this.keepers.push({
      collect({ deleted, changed }) {
        // Saved even if there are no records, so that sample records don't return at the next start.
        if (!isKnown) changed.set(name, 'true');
        isKnown = true;
        const all = () => Array.from(records.keys(), (key) => [key, { wasDeleted: false }] as const);
        for (const [key, { wasDeleted }] of records.touched ?? all()) {
          const record = records.get(key);
          // Also undefined for records that aren't saved, such as keys of running requests.
          const json = record === undefined ? undefined : JSON.stringify(write(record));
          if (wasDeleted || json === undefined) {
            deleted.add(start + key);
            changed.delete(start + key);
          }
          if (json !== undefined) changed.set(start + key, json);
        }
        records.touched = new Map();
      },
      restore(kept, saved) {
        isKnown = kept.has(name);
        if (!isKnown) return;
        const own = (saved.get(name) ?? new Map()) as Map<string, K>;
        restore(own);
        // Only what was left out or added differs from the saved state.
        const names = [...own.keys(), ...records.keys()].filter((key) => own.has(key) !== records.has(key));
        records.touched = new Map(names.map((key) => [key, { wasDeleted: own.has(key) }]));
      },
    });
  }

  /** Restores the parts in the order in which they were added. */
  restore(kept: SavedState): void {
    /** By part and name. Sorted once, because there can be millions. */
    const records = new Map<string, Map<string, unknown>>();
    for (const [key, record] of kept) {
      const end = key.indexOf('/');
      if (end === -1) continue;
      const part = key.slice(0, end);
      const own = records.get(part) ?? new Map<string, unknown>();
      records.set(part, own.set(key.slice(end + 1), record));
    }
    for (const keeper of this.keepers) keeper.restore(kept, records);
  }
}
