import { appendFileSync, closeSync, existsSync, fsyncSync, mkdirSync, openSync, readSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { Kept, PersistedState } from './persisted_state.ts';

/** Raise this when the format of a part changes. Files of other versions are not loaded. */
const version = 3;
const fileName = 'state.json';
/** The file is rewritten when the appended changes exceed both this and its initial size. */
const mostAdded = 16 * 1024 * 1024;
/**
 * A new line starts after about this many characters. The whole state may not fit into one string, whose limit is half
 * a gigabyte.
 */
const partLength = 1024 * 1024;
/** Marks the end of the initial state. */
const endOfParts = '{}';

/**
 * The file with the saved state. The first line holds the version and the next ones the initial state. Each further
 * line holds the changes of one save, which is applied completely or not at all. Only the owner can read the file,
 * because it contains hashes of passwords and sessions.
 */
export class StateFile {
  /** The open file to which changes are appended. */
  private open?: { file: number; begunWith: number; added: number };

  constructor(private readonly folder: string) {}

  /** Returns undefined if there is no file, or if it can't be read. */
  load(): Kept | undefined {
    if (!existsSync(this.path)) return undefined;
    try {
      const lines = linesOf(this.path);
      const head = JSON.parse(lines.next().value ?? '');
      const kept: Kept = new Map();
      // Earlier versions wrote the initial state in one line.
      let isWhole = false;
      for (const line of head.version === version ? lines : []) {
        for (const [key, value] of Object.entries(JSON.parse(line))) {
          if (value === null) kept.delete(key);
          else kept.set(key, value);
        }
        isWhole ||= !head.inParts || line === endOfParts;
      }
      if (isWhole) return kept;
    } catch {
      // The file is damaged.
    }
    this.setAside();
    return undefined;
  }

  /**
   * Renames a file that can't be loaded, so that the next save doesn't replace it. It may hold balances that users have
   * paid for.
   */
  setAside(): void {
    if (!existsSync(this.path)) return;
    let place = `${this.path}.unread`;
    for (let count = 2; existsSync(place); count += 1) place = `${this.path}.unread${count}`;
    renameSync(this.path, place);
    console.error(`The service starts without the state of the last run, which is now in ${place}`);
  }

  /** Appends the changes since the last call. */
  save(state: PersistedState): void {
    const { open } = this;
    if (!open || open.added > Math.max(mostAdded, open.begunWith)) {
      this.begin(state);
      return;
    }
    try {
      const changes = [...state.changes()].join();
      if (!changes) return;
      appendFileSync(open.file, `{${changes}}\n`);
      open.added += changes.length;
    } catch (error) {
      // The file may end with half a line, and `changes()` won't return these changes again. The next save writes a
      // new, complete file.
      this.close();
      throw error;
    }
  }

  close(): void {
    if (this.open) closeSync(this.open.file);
    this.open = undefined;
  }

  /** Writes a new file and then replaces the old one, so that a crash in between leaves the old one intact. */
  private begin(state: PersistedState): void {
    this.close();
    mkdirSync(this.folder, { recursive: true, mode: 0o700 });
    const next = `${this.path}.new`;
    const file = openSync(next, 'w', 0o600);
    let begunWith = 0;
    try {
      const write = (line: string) => {
        begunWith += line.length;
        // Unlike `writeSync`, this always writes the whole line.
        appendFileSync(file, `${line}\n`);
      };
      write(JSON.stringify({ version, inParts: true }));
      let part: string[] = [];
      let length = 0;
      for (const change of state.changes(true)) {
        part.push(change);
        length += change.length;
        if (length < partLength) continue;
        write(`{${part.join()}}`);
        [part, length] = [[], 0];
      }
      write(`{${part.join()}}`);
      write(endOfParts);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(next, this.path);
    this.open = { file: openSync(this.path, 'a'), begunWith, added: 0 };
  }

  private get path(): string {
    return join(this.folder, fileName);
  }
}

/** Yields complete lines only. If the back-end crashed while writing, the last one is incomplete. */
function* linesOf(path: string): Generator<string, undefined> {
  const file = openSync(path, 'r');
  try {
    const chunk = Buffer.alloc(partLength);
    let begun: Buffer[] = [];
    for (let size = readSync(file, chunk); size > 0; size = readSync(file, chunk)) {
      let from = 0;
      for (let end = chunk.indexOf('\n'); end !== -1 && end < size; end = chunk.indexOf('\n', from)) {
        yield Buffer.concat([...begun, chunk.subarray(from, end)]).toString();
        begun = [];
        from = end + 1;
      }
      begun.push(Buffer.from(chunk.subarray(from, size)));
    }
  } finally {
    closeSync(file);
  }
}
