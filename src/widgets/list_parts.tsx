/*
 * Shows the states of a list that is loading, couldn't be refreshed or has more to load. The parts
 * don't depend on each other and fetch nothing themselves: actions come in as callbacks. Only
 * `LoadMore` keeps state.
 */
import { useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { Retranslated } from '../i18n/retranslated.tsx';
import { Button } from '../toolkit/button.tsx';
import { LineProgress, Spinner } from '../toolkit/progress.tsx';
import styles from './list_parts.module.css';

/**
 * Unlike `LoadingSpinner`, it has no default label and uses the given one as it is.
 */
export function LoadingBar({ label }: { label: string }) {
  return <LineProgress className={styles.bar} aria-label={label} />;
}

/** Takes the place of a page or list until there is something to show. */
export function LoadingSpinner({ label }: { label?: string }) {
  // Needed only for the default label, but hooks must run on every render.
  const tr = useTr();
  return (
    <div className={styles.loading} role="status" aria-label={label ?? tr('Carregando')}>
      <Spinner size={28} />
    </div>
  );
}

/**
 * The `status` role lets screen readers announce the failure without interrupting the user.
 */
export function FailedRefresh({ text, onRefresh }: { text: string; onRefresh: () => void }) {
  const tr = useTr();
  return (
    <div role="status" className={styles.failure}>
      <Retranslated text={text} />
      <Button className={styles.retry} onClick={onRefresh}>
        {tr('Tentar novamente')}
      </Button>
    </div>
  );
}

interface LoadMoreProps {
  label: string;
  variant: 'text' | 'outlined';
  onLoadMore: () => Promise<void>;
}

export function LoadMore({ label, variant, onLoadMore }: LoadMoreProps) {
  const [busy, setBusy] = useState(false);
  const load = async () => {
    // Keeps the button busy until the promise of `onLoadMore` is fulfilled.
    setBusy(true);
    await onLoadMore();
    setBusy(false);
  };
  return (
    <Button className={styles.more} variant={variant} busy={busy} onClick={() => void load()}>
      {label}
    </Button>
  );
}
