/**
 * Records by name, of which only those are written down that changed since the last time. Whoever changes one in place
 * says so with `touch`.
 */
export class Records<T> extends Map<string, T> {
  /** Absent while nobody writes anything down. */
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

  /** The names of those that changed since the last call, gone ones too; the first call names them all. */
  takeTouched(): Iterable<string> {
    const names = this.touched ?? this.keys();
    this.touched = new Set();
    return names;
  }
}
