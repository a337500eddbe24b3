/*
 * Puts a condition in front of a rankings page: the children appear while the session reports
 * rankings as available, and otherwise a message with a button that asks again.
 */
import type { ReactNode } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import styles from './rankings_gate.module.css';

/** Shows a page of the rankings, or a message while the back-end has them switched off. */
export function RankingsGate({ children }: { children: ReactNode }) {
  const tr = useTr();
  const session = useSession();
  // Only a literal true opens the page, so a value that is still undefined counts as unavailable.
  const available = useSelect(session, (session) => session.rankingAvailable === true);
  if (available) return children;
  return (
    <div className={styles.unavailable}>
      <p className={styles.unavailableText}>{tr('Ranking temporariamente indisponível.')}</p>
      <Button onClick={() => void session.refreshRankingAvailability(true)}>{tr('Verificar novamente')}</Button>
    </div>
  );
}
