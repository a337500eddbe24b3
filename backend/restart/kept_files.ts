import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What keeps a name from leading out of the folder. */
const safeName = /^[\w-]+(\.\w+)?$/;
const heldFiles = 10;

/** Files that people sent. They lie in a folder when they shall outlive a restart, else in memory. */
export class KeptFiles {
  /** All without a folder, else those that were read last: what many look at is read and fingerprinted once. */
  private readonly inMemory = new Map<string, Buffer>();
  private readonly folder: string | undefined;

  constructor(folder?: string) {
    this.folder = folder;
  }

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
      if (this.inMemory.size > heldFiles) this.inMemory.delete(this.inMemory.keys().next().value!);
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
