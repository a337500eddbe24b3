import { appendFileSync, closeSync, existsSync, fsyncSync, mkdirSync, openSync, readSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import type { Kept, PersistedState } from './persisted_state.ts';

/** Raised whenever a part changes its form: what an older service wrote is ignored then. */
const version = 3;
const fileName = 'state.json';
/** The file is written anew when what was added to it has outgrown the rest, and this. */
const mostAdded = 16 * 1024 * 1024;
/** No text may have more than half a gigabyte, which all that people write can outgrow. */
const partLength = 1024 * 1024;
/** Stands below the last part of what there was when the file was begun. */
const endOfParts = '{}';

/**
 * The file that the state is kept in. Its first line holds the version, the next ones everything there was when it was
 * begun, each further one what changed since, all of it or nothing. It holds fingerprints of passwords and sessions: only
 * its owner may read it.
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
    if (!existsSync(this.path)) return undefined;
    try {
      const lines = linesOf(this.path);
      const head = JSON.parse(lines.next().value ?? '');
      const kept: Kept = new Map();
      // Files that were begun by an earlier service have everything in one line.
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
      // Damaged.
    }
    this.setAside();
    return undefined;
  }

  /** What this service can't take over may be all that people have paid for: the next save must not replace it. */
  setAside(): void {
    if (!existsSync(this.path)) return;
    let place = `${this.path}.unread`;
    for (let count = 2; existsSync(place); count += 1) place = `${this.path}.unread${count}`;
    renameSync(this.path, place);
    console.error(`The service begins anew. What the last run left is now ${place}`);
  }

  /** Adds what has changed since the last call. */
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
      // Half a line may stand there now, and what changed won't be named again: the next file will have it all.
      this.close();
      throw error;
    }
  }

  close(): void {
    if (this.open) closeSync(this.open.file);
    this.open = undefined;
  }

  /** Replaces the file in one step, so that a process that dies on the way leaves the last whole one. */
  private begin(state: PersistedState): void {
    this.close();
    mkdirSync(this.folder, { recursive: true, mode: 0o700 });
    const next = `${this.path}.new`;
    const file = openSync(next, 'w', 0o600);
    let begunWith = 0;
    try {
      const write = (line: string) => {
        begunWith += line.length;
        // Unlike `writeSync`, it goes on until all of the line is there.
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

/** Only lines that end: the service may have died while it wrote the last one. */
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
