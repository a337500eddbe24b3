import Lock from '@mui/icons-material/LockRounded';
import Science from '@mui/icons-material/ScienceOutlined';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './payment_notice.module.css';
import type { RechargeController } from './recharge_controller.ts';

/** Says whether money is taken. */
export function PaymentNotice({ controller }: { controller: RechargeController }) {
  const notice = useSelect(controller, (controller) => controller.paymentNotice);
  const isReal = useSelect(controller, (controller) => controller.takesMoney);
  const Mark = isReal ? Lock : Science;
  return (
    <p className={styles.notice} data-real={isReal || undefined}>
      <Mark />
      {notice}
    </p>
  );
}
