import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Prevents names that lead outside the folder. */
const safeName = /^[\w-]+(\.\w+)?$/;
const maxCachedFiles = 10;

/** Files that users have uploaded. They are stored in a folder, or in memory if there is none. */
export class StoredFiles {
  /** All files if there is no folder, otherwise a cache of the latest ones. The same buffer also keeps its ETag. */
  private readonly inMemory = new Map<string, Buffer>();

  constructor(private readonly folder?: string) {}

  write(name: string, body: Buffer): void {
    if (this.folder) {
      mkdirSync(this.folder, { recursive: true, mode: 0o700 });
      writeFileSync(join(this.folder, name), body);
      this.inMemory.delete(name);
    } else {
      this.inMemory.set(name, body);
    }
  }

  read(name: string): Buffer | undefined {
    const held = this.inMemory.get(name);
    if (held || !this.folder || !safeName.test(name)) return held;
    try {
      const body = readFileSync(join(this.folder, name));
      this.inMemory.set(name, body);
      if (this.inMemory.size > maxCachedFiles) this.inMemory.delete(this.inMemory.keys().next().value!);
      return body;
    } catch {
      return undefined;
    }
  }

  remove(name: string): void {
    this.inMemory.delete(name);
    if (this.folder && safeName.test(name)) rmSync(join(this.folder, name), { force: true });
  }

  removeAll(): void {
    this.inMemory.clear();
    if (this.folder) rmSync(this.folder, { recursive: true, force: true });
  }
}
