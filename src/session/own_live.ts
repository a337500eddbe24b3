const nameOf = (userId: string) => `orvik.live.${userId}:`;

/**
 * Tells all tabs that this tab broadcasts the user's live. Ends when the returned function is called or the page is
 * closed.
 */
export function announceOwnLive(userId: string, liveId: string): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  void navigator.locks?.request(nameOf(userId) + liveId, { mode: 'shared' }, () => promise);
  return resolve;
}

/** Returns the ID of the live that the user is broadcasting from any tab of this browser. */
export async function findOwnLive(userId: string): Promise<string | undefined> {
  const name = nameOf(userId);
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.find((lock) => lock.name?.startsWith(name))?.name?.slice(name.length);
}
