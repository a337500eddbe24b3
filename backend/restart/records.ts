/**
 * A map that tracks changes, so that only changed records are saved. After changing a record in place, call `touch`.
 */
export class Records<T> extends Map<string, T> {
  /** Names of changed records. Undefined until they are saved for the first time. */
  private touched?: Set<string>;

  override set(name: string, record: T): this {
    this.touch(name);
    return super.set(name, record);
  }

  override delete(name: string): boolean {
    this.touch(name);
    return super.delete(name);
  }

  override clear(): void {
    for (const name of this.keys()) this.touch(name);
    super.clear();
  }

  replace(records: Iterable<[string, unknown]>): void {
    this.clear();
    for (const [name, record] of records) this.set(name, record as T);
  }

  touch(name: string): void {
    this.touched?.add(name);
  }

  /**
   * Returns the names of records that were changed or deleted since the last call. The first call returns all names.
   */
  takeTouched(): Iterable<string> {
    const names = this.touched ?? this.keys();
    this.touched = new Set();
    return names;
  }
}
