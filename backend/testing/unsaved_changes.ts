/*
 * Finds changes that a service made in memory but didn't save. Loading the module wraps two
 * methods of `PersistedState`, so that every later registration also leaves a reader of the live
 * data; it must therefore be loaded before a service registers its parts. `watchSavedState`
 * collects the saved side, in a map or from the database, and its returned function compares that
 * with what the readers give.
 */
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import Database from 'libsql';
import { PersistedState } from '../restart/persisted_state.ts';

type Saved = Map<string, string>;

/**
 * Weak, so that the readers don't keep the state of a stopped service in memory.
 */
const readers = new WeakMap<PersistedState, ((saved: Saved) => void)[]>();

function addReader(state: PersistedState, read: (saved: Saved) => void): void {
  readers.set(state, [...(readers.get(state) ?? []), read]);
}

/**
 * Kept before they are replaced below; otherwise the wrappers would call themselves endlessly.
 */
const { add, addRecords } = PersistedState.prototype;

PersistedState.prototype.add = function (name, part) {
  addReader(this, (saved) => saved.set(name, JSON.stringify(part.read())));
  add.call(this, name, part as Parameters<typeof add>[1]);
};

PersistedState.prototype.addRecords = function (name, records, form) {
  // Holds the collection itself and reads it only when asked, so later changes to it are seen.
  addReader(this, (saved) => {
    saved.set(name, 'true');
    for (const [key, record] of records) {
      const json = JSON.stringify(form?.write ? form.write(record) : record);
      // `JSON.stringify` returns undefined if `write` does, and such a record is left out of the
      // comparison.
      if (json !== undefined) saved.set(`${name}/${key}`, json);
    }
  });
  addRecords.call(this, name, records, form as Parameters<typeof addRecords>[2]);
};

/** The JSON of all parts and records, as a service would save them now. */
export function currentState(state: PersistedState): Saved {
  const current: Saved = new Map();
  for (const read of readers.get(state)!) read(current);
  return current;
}

/**
 * Call after a service has started. The returned function, called after it has stopped, throws if anything in its
 * memory differs from what it has saved, for example because a call of `records.touch` is missing.
 */
export function watchSavedState(state: PersistedState, folder?: string): () => void {
  const inMemory: Saved = new Map();
  if (folder === undefined) {
    state.save = (changes) => {
      for (const [key, json] of changes) {
        if (json === null) inMemory.delete(key);
        else inMemory.set(key, json);
      }
    };
    state.saveNow();
  }
  return () => {
    const saved = folder === undefined ? inMemory : savedIn(folder);
    const current = currentState(state);
    // Keys of both sides count: a record only in `saved` was deleted without saving, and one only
    // in `current` was never saved.
    const differing = [...new Set([...saved.keys(), ...current.keys()])].filter((key) => {
      const [one, other] = [saved.get(key), current.get(key)];
      // Texts that differ only in the order of properties, such as `{"a":1,"b":2}` and
      // `{"b":2,"a":1}`, count as equal. A key missing on one side is a difference.
      return one !== other && !(one && other && isDeepStrictEqual(JSON.parse(one), JSON.parse(other)));
    });
    if (differing.length === 0) return;
    const list = differing
      .slice(0, 5)
      .map((key) => `\n${key}\n  saved:     ${saved.get(key)}\n  in memory: ${current.get(key)}`);
    throw new Error(`${differing.length} changes of the state were not saved:${list.join('')}`);
  };
}

function savedIn(folder: string): Saved {
  const database = new Database(join(folder, 'state.db'));
  const rows = database.prepare('SELECT key, value FROM state').all();
  database.close();
  return new Map((rows as { key: string; value: string }[]).map(({ key, value }) => [key, value]));
}
