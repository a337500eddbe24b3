const nameOf = (userId: string) => `orvik.live.${userId}:`;

/** Tells all tabs that this one sends somebody's live, until the function that it gives is called or the page is gone. */
export function tellOwnLive(userId: string, liveId: string): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  void navigator.locks?.request(nameOf(userId) + liveId, { mode: 'shared' }, () => promise);
  return resolve;
}

/** The live that somebody sends from any tab of this browser. */
export async function findOwnLive(userId: string): Promise<string | undefined> {
  const name = nameOf(userId);
  const { held = [] } = (await navigator.locks?.query()) ?? {};
  return held.find((lock) => lock.name?.startsWith(name))?.name?.slice(name.length);
}
