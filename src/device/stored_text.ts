/** Texts that the browser has refused to store. */
const unstored = new Map<string, string>();

/**
 * Short texts in `localStorage`, shared by all tabs. When the browser blocks storage, they last as long as the page, so
 * that a microphone that was switched off stays off when its user resumes a call.
 */
export const storedText = {
  read(key: string): string | undefined {
    try {
      return unstored.get(key) ?? localStorage.getItem(key) ?? undefined;
    } catch {
      return undefined;
    }
  },
  /** `undefined` deletes the text. */
  write(key: string, text: string | undefined): void {
    unstored.delete(key);
    try {
      if (text === undefined) localStorage.removeItem(key);
      else localStorage.setItem(key, text);
    } catch {
      // Storage is blocked or full.
      if (text !== undefined) unstored.set(key, text);
    }
  },
};
