import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** What a module lets outlive a restart: a JSON value, and what becomes of it at the next start. */
export interface KeptPart<T> {
  read(): T;
  restore(kept: T): void;
}

/** Raised whenever a part changes its form: what an older service wrote is ignored then. */
const version = 2;
const fileName = 'state.json';

/** All parts together. They are restored in the order in which they were named. */
export class KeptState {
  private readonly parts = new Map<string, KeptPart<unknown>>();
  /** Writes everything down at once, for what mustn't be lost from here on. The server says how. */
  saveNow: () => void = () => {};

  add<T>(name: string, part: KeptPart<T>): void {
    this.parts.set(name, part);
  }

  read(): string {
    const parts = Object.fromEntries([...this.parts].map(([name, part]) => [name, part.read()]));
    return JSON.stringify({ version, parts });
  }

  restore(kept: Record<string, unknown>): void {
    for (const [name, part] of this.parts) if (name in kept) part.restore(kept[name]);
  }
}

/** The file that the state is kept in. It holds fingerprints of passwords and sessions: only its owner may read it. */
export class StateFile {
  private readonly folder: string;
  private written = '';

  constructor(folder: string) {
    this.folder = folder;
  }

  /** Nothing when there is no file, or one that can't be understood. */
  load(): Record<string, unknown> | undefined {
    try {
      const kept = JSON.parse(readFileSync(join(this.folder, fileName), 'utf8'));
      if (kept.version === version) return Object(kept.parts);
    } catch {
      // Damaged, or not there.
    }
    this.setAside();
    return undefined;
  }

  /** What this service can't take over may be all that people have paid for: the next save must not replace it. */
  setAside(): void {
    const path = join(this.folder, fileName);
    if (!existsSync(path)) return;
    renameSync(path, `${path}.unread`);
    console.error(`The service begins anew. What the last run left is now ${path}.unread`);
  }

  /** Replaces the file in one step, so that a process that dies on the way leaves the last whole one. */
  save(text: string): void {
    if (text === this.written) return;
    const path = join(this.folder, fileName);
    mkdirSync(this.folder, { recursive: true, mode: 0o700 });
    writeFileSync(`${path}.new`, text, { mode: 0o600 });
    renameSync(`${path}.new`, path);
    this.written = text;
  }
}
