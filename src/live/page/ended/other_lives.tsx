import { useEffect, useState } from 'react';
import type { OrvikApi } from '../../../data/api.ts';
import { LiveDiscoveryController } from '../../../discovery/live_discovery_controller.ts';
import { LiveGrid } from '../../../discovery/live_grid.tsx';
import { useTr } from '../../../i18n/locale.ts';
import { useNavigator, useRoute } from '../../../toolkit/navigator.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { useCompactLayout } from '../../../widgets/page_parts.tsx';
import styles from './other_lives.module.css';

interface OtherLivesProps {
  api: OrvikApi;
  /** Id of the live that has just ended. It may still be in the list. */
  except: string | undefined;
}

/** Up to four running lives. The chosen one replaces this page. Renders nothing when there are none. */
export function OtherLives({ api, except }: OtherLivesProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const route = useRoute();
  const compact = useCompactLayout();
  const [discovery] = useState(() => new LiveDiscoveryController(api, false));
  useEffect(() => void discovery.refresh(), [discovery]);
  const running = useSelect(discovery, (discovery) => discovery.lives);
  // Two rows of two, or one row of three.
  const lives = running.filter((live) => live.id !== except).slice(0, compact ? 4 : 3);
  if (lives.length === 0) return null;
  return (
    <section className={styles.lives}>
      <h2 className={styles.heading}>{tr('Explore outras lives')}</h2>
      <LiveGrid
        lives={lives}
        wide={!compact}
        onOpen={(live) => void navigator.replace(`/live/${encodeURIComponent(live.id)}`, live, route)}
      />
    </section>
  );
}
