import type { PageNavigator } from '../toolkit/navigator.tsx';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';

export function openCatalogLive(navigator: PageNavigator, entry: LiveCatalogEntry): void {
  // The live's page shows the data of the entry while it loads.
  void navigator.open(`/live/${entry.id}`, entry);
}
