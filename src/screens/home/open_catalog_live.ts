import type { LiveCatalogEntry } from '../../data/live_catalog.ts';
import type { PageNavigator } from '../../toolkit/navigator.tsx';

export function openCatalogLive(navigator: PageNavigator, entry: LiveCatalogEntry): void {
  // The page shows the entry's picture until the live is there.
  void navigator.open(`/live/${entry.id}`, entry);
}
