const storeNames = ['device', 'secure'] as const;
type StoreName = (typeof storeNames)[number];

/**
 * Whether the browser's settings forbid this site to store data. Then reads find nothing, so that guests can use the
 * app. Writes fail, and their callers tell the user.
 */
function isBlocked(): boolean {
  try {
    // Null in the browsers of some Android apps, where IndexedDB works.
    return localStorage === undefined;
  } catch {
    return true;
  }
}

/** The app's IndexedDB, as key-value stores. */
class DeviceDatabase {
  private opening: Promise<IDBDatabase> | undefined;

  async get(store: StoreName, key: string): Promise<unknown> {
    return isBlocked() ? undefined : this.run(store, 'readonly', (records) => records.get(key));
  }

  async put(store: StoreName, key: string, value: unknown): Promise<void> {
    await this.run(store, 'readwrite', (records) => records.put(value, key));
  }

  async delete(store: StoreName, key: string | IDBKeyRange): Promise<void> {
    await this.run(store, 'readwrite', (records) => records.delete(key));
  }

  /**
   * Resolves with the stored value. Uses a single transaction, so that two windows that start together get the same
   * one.
   */
  async putIfMissing<T>(store: StoreName, key: string, value: T): Promise<T> {
    if (isBlocked()) return value;
    let kept = value;
    await this.run(store, 'readwrite', (records) => {
      const existing = records.get(key);
      existing.onsuccess = () => {
        if (existing.result === undefined) records.put(value, key);
        else kept = existing.result as T;
      };
      return existing;
    });
    return kept;
  }

  private async run(
    store: StoreName,
    mode: IDBTransactionMode,
    work: (records: IDBObjectStore) => IDBRequest,
  ): Promise<unknown> {
    const database = await this.open();
    return new Promise((resolve, reject) => {
      // By default, Chromium reports a write as complete before it is on the disk. A power failure could then lose a
      // purchase in flight.
      const transaction = database.transaction(store, mode, { durability: 'strict' });
      const request = work(transaction.objectStore(store));
      // A write is only on the disk when its transaction is complete. A read doesn't have to wait for that.
      if (mode === 'readonly') request.onsuccess = () => resolve(request.result);
      else transaction.oncomplete = () => resolve(request.result);
      transaction.onabort = () => reject(transaction.error ?? new Error('The device storage gave up'));
    });
  }

  private open(): Promise<IDBDatabase> {
    this.opening ??= new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open('orvik-host', 1);
      request.onupgradeneeded = () => {
        for (const name of storeNames) request.result.createObjectStore(name);
      };
      request.onsuccess = () => {
        const forget = () => {
          this.opening = undefined;
        };
        request.result.onclose = forget;
        // Closes the connection, so that another window can upgrade the database.
        request.result.onversionchange = () => {
          request.result.close();
          forget();
        };
        resolve(request.result);
      };
      request.onerror = () => reject(request.error);
    }).catch((error) => {
      this.opening = undefined;
      throw error;
    });
    return this.opening;
  }
}

export const deviceDatabase = new DeviceDatabase();
