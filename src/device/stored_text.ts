/** Texts that the browser has refused to store. */
const unstored = new Map<string, string>();

/**
 * Short texts in `localStorage`, shared by all tabs. When the browser blocks storage, they last as long as the page, so
 * that a microphone that was switched off stays off when its user resumes a call.
 */
export const storedText = {
  read(key: string): string | undefined {
    try {
      // Another tab may have stored a newer text.
      return localStorage.getItem(key) ?? unstored.get(key);
    } catch {
      return unstored.get(key);
    }
  },
  /** `undefined` deletes the text. */
  write(key: string, text: string | undefined): void {
    unstored.delete(key);
    try {
      if (text !== undefined) {
        localStorage.setItem(key, text);
        return;
      }
    } catch {
      // Storage is blocked or full.
      unstored.set(key, text!);
    }
    try {
      // Also if there is no space for the new text, because the old one must not stay.
      localStorage.removeItem(key);
    } catch {
      // Storage is blocked.
    }
  },
};
