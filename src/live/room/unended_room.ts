import { keptText } from '../../device/kept_text.ts';

const keyOf = (userId: string) => `orvik.live.unended.v1.${userId}`;

/**
 * The id of a live that its host has ended, for as long as the back-end hasn't confirmed it. It outlives the page and the
 * session: whoever else uses the device meanwhile neither ends that live nor makes it forgotten.
 */
export const unendedRoom = {
  read: (userId: string) => keptText.read(keyOf(userId)),
  write: (userId: string, id: string | undefined) => keptText.write(keyOf(userId), id),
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
