import type { PageNavigator } from '../toolkit/navigator.tsx';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';

export function openCatalogLive(navigator: PageNavigator, entry: LiveCatalogEntry): void {
  // The page shows the entry's picture until the live is there.
  void navigator.open(`/live/${entry.id}`, entry);
}
