import Lock from '@mui/icons-material/LockRounded';
import Science from '@mui/icons-material/ScienceOutlined';
import { tr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './real_or_test_payment.module.css';
import type { RechargeController } from './recharge_controller.ts';

/** Tells the user whether real money is taken. */
export function paymentNotice({
  takesMoney,
  externalPayment,
}: Pick<RechargeController, 'takesMoney' | 'externalPayment'>): string {
  if (takesMoney) return tr('PAGAMENTO SEGURO · COBRANÇA REAL');
  return externalPayment ? tr('PAGAMENTO DE TESTE · SEM COBRANÇA REAL') : tr('SIMULAÇÃO · SEM COBRANÇA REAL');
}

export function PaymentNotice({ controller }: { controller: RechargeController }) {
  const notice = useSelect(controller, paymentNotice);
  const isReal = useSelect(controller, (controller) => controller.takesMoney);
  const Mark = isReal ? Lock : Science;
  return (
    <p className={styles.notice} data-real={isReal || undefined}>
      <Mark />
      {notice}
    </p>
  );
}
