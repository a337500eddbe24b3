/*
 * Renders buttons for the terms and the privacy policy, where the kind serves as key, path segment
 * and title lookup. Account deletion gets no button here.
 */
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import styles from './legal.module.css';
import { legalTitle } from './legal_title.ts';

export function LegalLinks() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <nav className={styles.links}>
      {['terms', 'privacy'].map((kind) => (
        <Button key={kind} onClick={() => void navigator.open(`/legal/${kind}`)}>
          {tr(legalTitle(kind))}
        </Button>
      ))}
    </nav>
  );
}
