import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What keeps a name from leading out of the folder. */
const safeName = /^[\w-]+(\.\w+)?$/;

/** Files that people sent. They lie in a folder when they shall outlive a restart, else in memory. */
export class KeptFiles {
  private readonly inMemory = new Map<string, Buffer>();
  private readonly folder: string | undefined;

  constructor(folder?: string) {
    this.folder = folder;
  }

  write(name: string, body: Buffer): void {
    if (this.folder) {
      mkdirSync(this.folder, { recursive: true, mode: 0o700 });
      writeFileSync(join(this.folder, name), body);
    } else {
      this.inMemory.set(name, body);
    }
  }

  read(name: string): Buffer | undefined {
    if (!this.folder) return this.inMemory.get(name);
    if (!safeName.test(name)) return undefined;
    try {
      return readFileSync(join(this.folder, name));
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
