/**
 * Removes duplicates, for example of an item that moved while the pages were loading and is in two of them. Keeps its
 * first position and its latest version.
 */
export function mergeById<T extends { readonly id: string }>(items: readonly T[]): T[] {
  return [...new Map(items.map((item) => [item.id, item])).values()];
}

/** Removes duplicates, and keeps the first version of each item. */
export function withoutRepetitions<T extends { readonly id: string }>(items: readonly T[]): T[] {
  const ids = new Set<string>();
  return items.filter(({ id }) => !ids.has(id) && ids.add(id));
}
