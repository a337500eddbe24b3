import type { LiveCatalogEntry } from '../../data/live_catalog.ts';
import type { PageNavigator } from '../../toolkit/navigator.tsx';

export function openCatalogLive(navigator: PageNavigator, entry: LiveCatalogEntry): void {
  void navigator.open(`/live/${entry.id}`);
}
