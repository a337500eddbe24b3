import { useCallback } from 'react';
import type { JsonMap } from '../../data/json.ts';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { OfficialChannelPane } from '../official/official_channel_pane.tsx';
import styles from './inbox.module.css';

/** Returns a function that opens a channel on its own page. */
export function useOpenOfficial(): (channel: JsonMap) => void {
  const navigator = useNavigator();
  return useCallback(
    (channel) =>
      void navigator.push({
        render: (route) => (
          <main className={styles.page}>
            <OfficialChannelPane channel={channel} onBack={() => route.close()} />
          </main>
        ),
      }),
    [navigator],
  );
}
