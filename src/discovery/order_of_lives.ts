import type { LiveCatalogEntry } from './live_catalog_entry.ts';

/**
 * Sorts highlighted lives first, with the latest highlight at the top. The others are sorted by viewers, then by the
 * back-end's order.
 */
export function orderLiveCatalog(entries: readonly LiveCatalogEntry[]): readonly LiveCatalogEntry[] {
  const now = Date.now();
  const highlightStart = new Map(
    entries.map((entry) => [entry, entry.highlight?.isActive(now) ? entry.highlight.startsAt : -Infinity]),
  );
  return entries.toSorted((a, b) => {
    const [startA, startB] = [highlightStart.get(a)!, highlightStart.get(b)!];
    return startA === startB ? b.viewerCount - a.viewerCount : startB > startA ? 1 : -1;
  });
}
