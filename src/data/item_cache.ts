import { type JsonMap, jsonMap } from './json.ts';

/**
 * Creates objects from the items of a polled list. An item that hasn't changed since the last response keeps its
 * object, so that its memoized row doesn't render again.
 */
export class ItemCache<T> {
  private known = new Map<string, T>();

  constructor(private readonly create: (json: JsonMap) => T) {}

  read(items: readonly unknown[]): T[] {
    const before = this.known;
    this.known = new Map();
    return items.map((item) => {
      const json = JSON.stringify(item);
      const object = before.get(json) ?? this.create(jsonMap(item));
      this.known.set(json, object);
      return object;
    });
  }
}
