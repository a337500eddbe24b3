import type { ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useLegal } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './legal.module.css';

/**
 * Asks the user to accept the current documents, above the page and without blocking it. The page keeps its place in
 * the tree when the notice appears or disappears, because remounting would restart a running live.
 */
export function LegalAcceptanceNotice({ children }: { children: ReactNode }) {
  const required = useSelect(useLegal(), (legal) => legal.required);
  return (
    <div className={styles.noticed}>
      {required && <AcceptanceBanner />}
      <div className={styles.below}>{children}</div>
    </div>
  );
}

function AcceptanceBanner() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <aside className={styles.banner}>
      <span>{tr('Leia e aceite os termos atuais antes de publicar ou interagir.')}</span>
      <Button onClick={() => void navigator.open('/privacidade')}>{tr('Revisar documentos')}</Button>
    </aside>
  );
}
