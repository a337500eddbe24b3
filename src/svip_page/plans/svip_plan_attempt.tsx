import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import { useEffect, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { scrollBehavior } from '../../toolkit/media_queries.ts';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import styles from './svip_plan_attempt.module.css';
import type { SvipPlanPurchase } from './svip_plan_purchase.ts';

/**
 * The outcome of a purchase. Always rendered, because screen readers only announce changes in a status element that
 * exists already.
 */
export function SvipPlanAttempt({ purchase }: { purchase: SvipPlanPurchase }) {
  const tr = useTr();
  const loading = useSelect(purchase, ({ loading }) => loading);
  const busy = useSelect(purchase, ({ busy }) => busy);
  const ready = useSelect(purchase, ({ ready }) => ready);
  const pending = useSelect(purchase, ({ pending }) => pending);
  const error = useSelect(purchase, ({ error }) => error);
  const result = useSelect(purchase, ({ result }) => result);
  return (
    <div className={styles.attempt}>
      {(loading || busy) && <LineProgress aria-label={tr('Aguarde…')} />}
      <div role="status">
        {pending && !busy && (
          <OutcomeNotice
            text={tr(
              'Há uma compra aguardando confirmação. Verifique a mesma tentativa antes de escolher outro plano.',
            )}
          />
        )}
        {result && !pending && <Success />}
      </div>
      {error && <OutcomeNotice error text={error.message} />}
      {pending && (
        <Button variant="outlined" busy={busy} onClick={() => void purchase.retry()}>
          {tr('Verificar compra')}
        </Button>
      )}
      {error && !ready && (
        <Button disabled={loading} onClick={() => void purchase.initialize()}>
          {tr('Tentar novamente')}
        </Button>
      )}
    </div>
  );
}

function Success() {
  const tr = useTr();
  const place = useRef<HTMLParagraphElement>(null);
  useEffect(() => void place.current!.scrollIntoView({ block: 'nearest', behavior: scrollBehavior() }), []);
  return (
    <p ref={place} className={styles.success}>
      <CheckCircle />
      {tr('Compra confirmada. Seu SVIP foi atualizado.')}
    </p>
  );
}
