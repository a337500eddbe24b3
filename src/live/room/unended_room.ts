const keyOf = (userId: string) => `orvik.live.unended.v1.${userId}`;

/**
 * The id of a live that its host has ended, for as long as the back-end hasn't confirmed it. It outlives the page and the
 * session: whoever else uses the device meanwhile neither ends that live nor makes it forgotten.
 */
export const unendedRoom = {
  read(userId: string): string | undefined {
    try {
      return localStorage.getItem(keyOf(userId)) ?? undefined;
    } catch {
      return undefined;
    }
  },
  write(userId: string, id: string | undefined): void {
    try {
      if (id === undefined) localStorage.removeItem(keyOf(userId));
      else localStorage.setItem(keyOf(userId), id);
    } catch {
      // A browser that keeps nothing: the back-end ends the live when its host doesn't come back.
    }
  },
};

const lostKey = 'orvik.live.lost.v1';

/** The id of the live that this tab sent when its page was closed or loaded anew: nobody sends it any more. */
export const lostRoom = {
  read(): string | undefined {
    try {
      return sessionStorage.getItem(lostKey) ?? undefined;
    } catch {
      return undefined;
    }
  },
  write(id: string): void {
    try {
      sessionStorage.setItem(lostKey, id);
    } catch {
      // A browser that keeps nothing: its host reads that the live runs elsewhere, until it ends.
    }
  },
};
