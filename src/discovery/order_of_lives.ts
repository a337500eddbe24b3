import type { LiveCatalogEntry } from './live_catalog_entry.ts';

/** Highlighted lives first, the latest highlight leading; then by viewers; then as the service listed them. */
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
