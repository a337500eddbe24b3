const key = 'orvik.live.unended.v1';

/** The id of a live that its host has ended, for as long as the back-end hasn't confirmed it. It outlives the page. */
export const unendedRoom = {
  read(): string | undefined {
    try {
      return localStorage.getItem(key) ?? undefined;
    } catch {
      return undefined;
    }
  },
  write(id: string | undefined): void {
    try {
      if (id === undefined) localStorage.removeItem(key);
      else localStorage.setItem(key, id);
    } catch {
      // A browser that keeps nothing: the back-end ends the live when its host doesn't come back.
    }
  },
};
