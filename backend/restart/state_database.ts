import { chmodSync, closeSync, existsSync, mkdirSync, openSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'libsql';
import { readEarlierFile } from './earlier_state_file.ts';
import type { SavedState, StateChanges } from './persisted_state.ts';

/** Raise this when the format of a part changes. Databases of other versions are not loaded. */
const version = 4;
const databaseName = 'state.db';
/** The file in which earlier versions saved the state. */
const earlierName = 'state.json';
const importedName = 'state.json.imported';
const allNames = [databaseName, `${databaseName}-wal`, `${databaseName}-shm`, earlierName, importedName];

/** A problem with the saved state that the operator has to solve. */
export class StateError extends Error {}

/**
 * The SQLite database with the saved state, which has a row for each part and record. Only its owner can read it,
 * because it contains hashes of passwords and sessions.
 */
export class StateDatabase {
  /**
   * Locks the folder until the process ends, even if it is killed. The lock isn't on the database itself, so that other
   * programs can copy that while the service runs.
   */
  private readonly lock: Database.Database;
  /** Open between `load` and `close`. */
  private database?: Database.Database;
  private openFiles: string[] = [];
  private put!: Database.Statement;
  private remove!: Database.Statement;

  /** Throws if another process uses the folder, or if it isn't writable. */
  constructor(
    private readonly folder: string,
    { fresh = false } = {},
  ) {
    try {
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      this.lock = new Database(join(folder, 'state.lock'));
      this.lock.exec('BEGIN EXCLUSIVE');
    } catch (error) {
      if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw notWritable(folder, error);
      throw new StateError(`Another process uses ${folder}. Stop it, or choose another PORT or STATE folder.`);
    }
    if (fresh) for (const name of allNames) rmSync(join(folder, name), { force: true });
    this.create();
  }

  /** Throws if the database can't be opened, is damaged (`isDamage`) or has another version. */
  load(): SavedState {
    this.hideFromOthers();
    const database = this.open('NORMAL');
    const { user_version: found } = database.prepare('PRAGMA user_version').get() as { user_version: number };
    if (found !== version) throw new Error(`The database has version ${found} instead of ${version}`);
    // Prepared only once, because `libsql` doesn't free statements.
    this.put = database.prepare(
      'INSERT INTO state (key, value) VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value',
    );
    this.remove = database.prepare('DELETE FROM state WHERE key = ?');
    const kept = readAll(database);
    this.openFiles = [databaseName, `${databaseName}-wal`].map((name) => join(this.folder, name)).filter(existsSync);
    const earlier = join(this.folder, earlierName);
    if (kept.size > 0 || !existsSync(earlier)) return kept;
    this.save(readEarlierFile(earlier));
    renameSync(earlier, join(this.folder, importedName));
    return readAll(database);
  }

  /** A restored backup may have been readable by all users of the machine. */
  private hideFromOthers(): void {
    for (const name of allNames) {
      try {
        chmodSync(join(this.folder, name), 0o600);
      } catch {
        // There is no such file, or its file system has no permissions.
      }
    }
  }

  private open(lockingMode: 'NORMAL' | 'EXCLUSIVE'): Database.Database {
    // Waits up to a second for programs that copy the database.
    const database = new Database(join(this.folder, databaseName), { timeout: 1_000 });
    this.database = database;
    try {
      // With `FULL`, not even a power cut loses what was saved. `secure_delete` overwrites the data of deleted accounts.
      // The last statement reads from the file, which fails without shared memory.
      database.exec(`
        PRAGMA locking_mode = ${lockingMode}; PRAGMA journal_mode = WAL;
        PRAGMA synchronous = FULL; PRAGMA secure_delete = ON;
        PRAGMA user_version;
      `);
      return database;
    } catch (error) {
      const needsSharedMemory = (error as { code?: string }).code?.startsWith('SQLITE_IOERR_SHM');
      if (!needsSharedMemory || lockingMode === 'EXCLUSIVE') throw error;
      // Folders that are shared into containers or virtual machines often have no shared memory. SQLite only needs it
      // if other programs use the database at the same time, for example to copy it.
      database.close();
      return this.open('EXCLUSIVE');
    }
  }

  /** Saves all changes or none. */
  save(changes: StateChanges): void {
    const database = this.database!;
    // SQLite would continue with the deleted files, and the next start would lose everything since.
    if (!this.openFiles.every(existsSync)) {
      throw new Error(`The data in ${this.folder} was deleted or replaced. Put it back, or start the service again.`);
    }
    try {
      database.exec('BEGIN IMMEDIATE');
      for (const [key, json] of changes) {
        if (json === null) this.remove.run(key);
        else this.put.run(key, json);
      }
      database.exec('COMMIT');
    } catch (error) {
      // After some errors, SQLite has already rolled back.
      if (database.inTransaction) database.exec('ROLLBACK');
      throw error;
    }
  }

  /**
   * Moves a state that can't be loaded to a folder of its own, and begins a new one. It may contain balances that users
   * have paid for.
   */
  setAside(): void {
    this.closeDatabase();
    const place = join(this.folder, `unread-${Date.now()}`);
    mkdirSync(place, { mode: 0o700 });
    for (const name of allNames) {
      if (existsSync(join(this.folder, name))) renameSync(join(this.folder, name), join(place, name));
    }
    console.error(`The service starts without the state of the last run, which is now in ${place}`);
    this.create();
  }

  close(): void {
    this.closeDatabase();
    this.lock.close();
  }

  private closeDatabase(): void {
    try {
      // Moves the latest changes to the main file, so that a copy of that alone is complete.
      this.database?.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } catch {
      // The disk is full, or the database is damaged. The changes stay in the file beside it, and aren't lost.
    }
    this.database?.close();
    this.database = undefined;
  }

  /** Creates the database if there is none. It is named when it is complete, so an empty file means damage. */
  private create(): void {
    const path = join(this.folder, databaseName);
    if (existsSync(path)) return;
    const next = `${path}.new`;
    try {
      // SQLite would add the changes of a deleted database to the new one.
      for (const end of ['-wal', '-shm']) rmSync(path + end, { force: true });
      closeSync(openSync(next, 'w', 0o600));
      const database = new Database(next);
      // `place` keeps the order of creation, in which some records are restored.
      database.exec(`
        CREATE TABLE state (place INTEGER PRIMARY KEY, key TEXT NOT NULL UNIQUE, value TEXT NOT NULL);
        PRAGMA user_version = ${version};
      `);
      database.close();
      renameSync(next, path);
    } catch (error) {
      throw notWritable(this.folder, error);
    }
  }
}

/** Whether an error while loading is about the content of the data, and not about its permissions, a lock or the disk. */
export function isDamage(error: unknown): boolean {
  const { code, syscall } = error as NodeJS.ErrnoException;
  // The code is empty if `libsql` can't open the file.
  const isFromDatabase = code === '' || code?.startsWith('SQLITE_');
  return isFromDatabase ? /^SQLITE_(CORRUPT|NOTADB)/.test(code!) : syscall === undefined;
}

export function notReadable(folder: string, cause: unknown): StateError {
  const advice = 'Check its permissions and the disk, and whether another program uses it.';
  return new StateError(`The data in ${folder} can't be opened. It was left as it is. ${advice}`, { cause });
}

export function notWritable(folder: string, cause?: unknown): StateError {
  return new StateError(`The data can't be saved in ${folder}. Check its permissions and the free space.`, { cause });
}

function readAll(database: Database.Database): SavedState {
  const kept: SavedState = new Map();
  const rows = database.prepare('SELECT key, value FROM state ORDER BY place').iterate();
  for (const { key, value } of rows as Iterable<{ key: string; value: string }>) kept.set(key, JSON.parse(value));
  return kept;
}
