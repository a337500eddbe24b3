/*
 * Shows the error held by the object from `useLegal` and retries through that object's `refresh`,
 * so a screen that embeds this passes nothing in and handles no retry itself.
 */
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { useLegal } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './legal.module.css';

/** The last error of the legal documents, with a retry button. */
export function LegalError() {
  const tr = useTr();
  const legal = useLegal();
  const error = useSelect(legal, (legal) => legal.error);
  if (error === undefined) return null;
  return (
    <div className={styles.error} role="alert">
      <p>
        <Retranslated text={error} />
      </p>
      <Button onClick={() => void legal.refresh()}>{tr('Tentar novamente')}</Button>
    </div>
  );
}
