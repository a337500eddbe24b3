import { storedText } from '../../device/stored_text.ts';

const keyOf = (userId: string) => `orvik.live.unended.v1.${userId}`;

/**
 * The id of a live that its host has ended but the back-end hasn't confirmed. Stored per user, so that it survives a
 * reload, and another user who signs in on this device doesn't end that live or delete the record.
 */
export const unendedRoom = {
  read: (userId: string) => storedText.read(keyOf(userId)),
  write: (userId: string, id: string | undefined) => storedText.write(keyOf(userId), id),
};

const lostKey = 'orvik.live.lost.v1';

/** The id of the live that this tab broadcast when its page was closed or reloaded, which ended the broadcast. */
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
      // Without storage, the host is told that another session broadcasts the live (see `LiveController.stayOutside`).
    }
  },
};
