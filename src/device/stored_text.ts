/**
 * Short texts in `localStorage`, shared by all tabs. When the browser blocks storage, reads return undefined and writes
 * do nothing.
 */
export const storedText = {
  read(key: string): string | undefined {
    try {
      return localStorage.getItem(key) ?? undefined;
    } catch {
      return undefined;
    }
  },
  /** `undefined` deletes the text. */
  write(key: string, text: string | undefined): void {
    try {
      if (text === undefined) localStorage.removeItem(key);
      else localStorage.setItem(key, text);
    } catch {
      // Storage is blocked or full.
    }
  },
};
