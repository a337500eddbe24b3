import { type ComponentType, useEffect, useState } from 'react';
import { useApi } from '../scopes.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { sameShallow, useSelect } from '../toolkit/use_select.ts';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';
import { LiveDiscoveryController } from './live_discovery_controller.ts';
import { takePreparedLives } from './prepared_lives.ts';

/** The props of pages that list lives. */
export interface LiveListProps {
  wide: boolean;
  lives: readonly LiveCatalogEntry[];
  /** True until the first response or error. */
  loading: boolean;
  error: string | undefined;
  onRefresh: () => void;
  /** Undefined when all lives are loaded. */
  onLoadMore: (() => Promise<void>) | undefined;
}

interface LivesForScreenProps {
  screen: ComponentType<LiveListProps>;
  wide: boolean;
  /** Lists only the lives of people whom the user follows. */
  following?: boolean;
}

/** Loads the lives for a page and polls while the page is visible. */
export function LivesForScreen({ screen: Screen, wide, following = false }: LivesForScreenProps) {
  const api = useApi();
  const onScreen = useOnScreen();
  // A page that is built again loads as many lives as before, so that it can scroll back to its place.
  const [pages, keepPages] = useKeptState('pages', 1);
  const [controller] = useState(() => {
    const lives = (!following && takePreparedLives()) || new LiveDiscoveryController(api, following);
    lives.pages = pages;
    return lives;
  });
  useEffect(() => {
    if (!onScreen) return;
    controller.start();
    return () => controller.pause();
  }, [controller, onScreen]);
  const { lives, loaded, error, hasMore } = useSelect(
    controller,
    ({ lives, loaded, error, nextCursor }) => ({ lives, loaded, error, hasMore: nextCursor !== undefined }),
    sameShallow,
  );
  return (
    <Screen
      wide={wide}
      lives={lives}
      loading={!loaded && !error}
      error={error}
      onRefresh={() => void controller.refresh()}
      onLoadMore={hasMore ? () => controller.loadMore().then(() => keepPages(controller.pages)) : undefined}
    />
  );
}
