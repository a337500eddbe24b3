import {
  appendFileSync,
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import type { Kept, KeptState } from './kept_state.ts';

/** Raised whenever a part changes its form: what an older service wrote is ignored then. */
const version = 3;
const fileName = 'state.json';
/** The file is written anew when what was added to it has outgrown the rest, and this. */
const mostAdded = 16 * 1024 * 1024;

/**
 * The file that the state is kept in. Its first two lines hold a version and everything there was when it was begun, each
 * further one what changed since, all of it or nothing. It holds fingerprints of passwords and sessions: only its owner
 * may read it.
 */
export class StateFile {
  private readonly folder: string;
  /** What has changed can be added to this one. */
  private open?: { file: number; begunWith: number; added: number };

  constructor(folder: string) {
    this.folder = folder;
  }

  /** Nothing when there is no file, or one that can't be understood. */
  load(): Kept | undefined {
    try {
      const [head, all, ...changes] = readFileSync(this.path, 'utf8').split('\n');
      if (JSON.parse(head!).version === version) {
        const kept: Kept = new Map(Object.entries(JSON.parse(all!)));
        // The service may have died while it wrote the last line: only a line that ends has happened.
        for (const line of changes.slice(0, -1)) {
          for (const [key, value] of Object.entries(JSON.parse(line))) {
            if (value === null) kept.delete(key);
            else kept.set(key, value);
          }
        }
        return kept;
      }
    } catch {
      // Damaged, or not there.
    }
    this.setAside();
    return undefined;
  }

  /** What this service can't take over may be all that people have paid for: the next save must not replace it. */
  setAside(): void {
    if (!existsSync(this.path)) return;
    renameSync(this.path, `${this.path}.unread`);
    console.error(`The service begins anew. What the last run left is now ${this.path}.unread`);
  }

  /** Adds what has changed since the last call. */
  save(state: KeptState): void {
    const { open } = this;
    if (!open || open.added > Math.max(mostAdded, open.begunWith)) {
      this.begin(state);
      return;
    }
    const changes = [...state.changes()].join();
    if (!changes) return;
    try {
      appendFileSync(open.file, `{${changes}}\n`);
      open.added += changes.length;
    } catch (error) {
      // Half a line may stand there now.
      this.close();
      throw error;
    }
  }

  close(): void {
    if (this.open) closeSync(this.open.file);
    this.open = undefined;
  }

  /** Replaces the file in one step, so that a process that dies on the way leaves the last whole one. */
  private begin(state: KeptState): void {
    this.close();
    mkdirSync(this.folder, { recursive: true, mode: 0o700 });
    const text = `${JSON.stringify({ version })}\n{${[...state.changes(true)].join()}}\n`;
    const next = `${this.path}.new`;
    writeFileSync(next, text, { mode: 0o600, flush: true });
    renameSync(next, this.path);
    this.open = { file: openSync(this.path, 'a'), begunWith: text.length, added: 0 };
  }

  private get path(): string {
    return join(this.folder, fileName);
  }
}
