import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { jsonAmount } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { diamondCount, diamondLabel } from '../../widgets/money.ts';
import { PaymentNotice } from './real_or_test_payment.tsx';
import type { RechargeController } from './recharge_controller.ts';
import type { RechargePackage } from './recharge_package.ts';
import styles from './review_recharge.module.css';

interface RechargeReviewProps {
  route: StackRoute;
  controller: RechargeController;
  publicId: string;
  chosen: RechargePackage;
}

/** Shows all terms of the purchase before anything is ordered. Closes with true if the user confirms. */
export function RechargeReview({ route, controller, publicId, chosen }: RechargeReviewProps) {
  const tr = useTr();
  const { country, currency, externalPayment } = controller;
  return (
    <>
      <DialogTitle>{tr('Revisar recarga')}</DialogTitle>
      <DialogContent>
        <PaymentNotice controller={controller} />
        <p className={styles.account}>{tr('Minha conta · ID {0}', [publicId])}</p>
        <dl className={styles.details}>
          <Detail label={tr('Diamantes')} value={diamondLabel(jsonAmount(chosen.base))} />
          <Detail label={tr('Bônus incluído')} value={`+ ${diamondLabel(jsonAmount(chosen.bonus))}`} />
          <Detail label={tr('País / moeda')} value={`${country} · ${currency}`} />
        </dl>
        <p className={styles.note}>
          {externalPayment
            ? tr('O saldo será atualizado quando o pagamento for confirmado.')
            : tr('O saldo será atualizado quando a recarga de teste for confirmada.')}
        </p>
      </DialogContent>
      {/* Outside the scrolling part, so that the price is always visible when the user confirms. */}
      <dl className={`${styles.details} ${styles.total}`}>
        <Detail label={tr('Total a receber')} value={diamondCount(jsonAmount(chosen.total))} />
        <Detail label={tr('Valor de referência')} value={chosen.priceLabel} />
      </dl>
      <DialogActions>
        <Button onClick={() => route.close(false)}>{tr('Voltar')}</Button>
        <Button variant="contained" onClick={() => route.close(true)}>
          {externalPayment ? tr('Continuar para o pagamento') : tr('Criar pedido de teste')}
        </Button>
      </DialogActions>
    </>
  );
}

function Detail({ label, value }: { label: string; value: string }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>
        <bdi>{value}</bdi>
      </dd>
    </div>
  );
}
