/** Short texts that outlive the page and are seen in all tabs. A browser that keeps nothing has forgotten them. */
export const storedText = {
  read(key: string): string | undefined {
    try {
      return localStorage.getItem(key) ?? undefined;
    } catch {
      return undefined;
    }
  },
  /** Without a text, it is forgotten. */
  write(key: string, text: string | undefined): void {
    try {
      if (text === undefined) localStorage.removeItem(key);
      else localStorage.setItem(key, text);
    } catch {
      // As above.
    }
  },
};
