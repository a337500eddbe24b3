import type { RecordFormat } from './persisted_state.ts';

/**
 * A map that tracks changes, so that only changed records are saved. After changing a record in place, call `touch`.
 */
export class Records<T> extends Map<string, T> {
  /**
   * Names of records that were changed since the last save, and whether they were deleted. Those that exist again come
   * last now. Undefined until the first save, which saves all.
   */
  touched?: Map<string, { wasDeleted: boolean }>;

  override set(name: string, record: T): this {
    this.touch(name);
    return super.set(name, record);
  }

  override delete(name: string): boolean {
    this.touched?.delete(name);
    this.touched?.set(name, { wasDeleted: true });
    return super.delete(name);
  }

  override clear(): void {
    for (const name of this.keys()) this.delete(name);
  }

  /** Deletes the records of a user, whose names begin with the user's id. */
  deleteAllOf(personId: string): void {
    for (const name of this.keys()) if (name.startsWith(`${personId} `)) this.delete(name);
  }

  replace(records: Iterable<[string, unknown]>): void {
    this.clear();
    for (const [name, record] of records) this.set(name, record as T);
  }

  touch(name: string): void {
    if (!this.touched?.has(name)) this.touched?.set(name, { wasDeleted: false });
  }
}

/** Records that belong to users. `of` doesn't search the records of all users, which would block other requests. */
export class PersonalRecords<T extends { personId: string }> extends Records<T> {
  private readonly byPerson = new Map<string, Map<string, T>>();

  /** Oldest first. */
  of(personId: string): T[] {
    return [...(this.byPerson.get(personId)?.values() ?? [])];
  }

  override deleteAllOf(personId: string): void {
    for (const name of this.byPerson.get(personId)?.keys() ?? []) this.delete(name);
  }

  override set(name: string, record: T): this {
    const own = this.byPerson.get(record.personId) ?? new Map<string, T>();
    this.byPerson.set(record.personId, own.set(name, record));
    return super.set(name, record);
  }

  override delete(name: string): boolean {
    const personId = this.get(name)?.personId ?? '';
    const own = this.byPerson.get(personId);
    own?.delete(name);
    if (own?.size === 0) this.byPerson.delete(personId);
    return super.delete(name);
  }
}

/** For `persistRecords`: saves sets as lists. */
export function setsIn(records: Records<Set<string>>): RecordFormat<Set<string>, string[]> {
  return {
    write: (set) => [...set],
    restore: (kept) => {
      for (const [name, list] of kept) records.set(name, new Set(list));
    },
  };
}

/** Records whose fields can be changed in place without calling `touch`. They may only contain JSON values. */
export class WatchedRecords<T extends object> extends Records<T> {
  override set(name: string, record: T): this {
    return super.set(
      name,
      watched(record, () => this.touch(name)),
    );
  }
}

/** By object and by proxy. Cached, so that two reads of the same object are equal. */
const proxies = new WeakMap<object, { proxy: object; changed: () => void }>();

/** Returns a proxy that reports changes of the object and of all objects in it. */
function watched<T extends object>(object: T, changed: () => void): T {
  const known = proxies.get(object);
  // An object can be in two records, which need a proxy each.
  if (known && (known.proxy === object || known.changed === changed)) return known.proxy as T;
  const proxy = new Proxy(object, {
    get(target, key) {
      const value = Reflect.get(target, key);
      return typeof value === 'object' && value !== null ? watched(value, changed) : value;
    },
    set(target, key, value) {
      if (Reflect.get(target, key) !== value) changed();
      return Reflect.set(target, key, value);
    },
    deleteProperty(target, key) {
      changed();
      return Reflect.deleteProperty(target, key);
    },
  });
  for (const either of [object, proxy]) proxies.set(either, { proxy, changed });
  return proxy;
}
