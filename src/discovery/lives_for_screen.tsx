import { type ComponentType, useEffect, useState } from 'react';
import { useApi } from '../scopes.tsx';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { sameShallow, useSelect } from '../toolkit/use_select.ts';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';
import { LiveDiscoveryController } from './live_discovery_controller.ts';
import { takePreparedLives } from './prepared_lives.ts';

/** What a screen that lists lives is given. */
export interface LiveListProps {
  wide: boolean;
  lives: readonly LiveCatalogEntry[];
  /** Nothing has come yet, and nothing failed. */
  loading: boolean;
  error: string | undefined;
  onRefresh: () => void;
  /** Present while there are more. */
  onLoadMore: (() => Promise<void>) | undefined;
}

interface LivesForScreenProps {
  screen: ComponentType<LiveListProps>;
  wide: boolean;
  /** Only the lives of the people whom the signed-in user follows. */
  following?: boolean;
}

/** Feeds a screen with lives and keeps them current while the screen is in view. */
export function LivesForScreen({ screen: Screen, wide, following = false }: LivesForScreenProps) {
  const api = useApi();
  const onScreen = useOnScreen();
  const [controller] = useState(
    () => (!following && takePreparedLives()) || new LiveDiscoveryController(api, following),
  );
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
      onLoadMore={hasMore ? () => controller.loadMore() : undefined}
    />
  );
}
