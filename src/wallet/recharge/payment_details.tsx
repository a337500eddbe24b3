import { TextField } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './payment_details.module.css';
import { PaymentNotice } from './real_or_test_payment.tsx';
import { needsPhone, type RechargeController } from './recharge_controller.ts';

/** Shows whether real money is taken, and asks for the phone number that some gateways need. */
export function PaymentDetails({ controller }: { controller: RechargeController }) {
  const tr = useTr();
  const asksPhone = useSelect(controller, ({ attempt, paymentMethod }) => !attempt && needsPhone(paymentMethod));
  return (
    <div className={styles.details}>
      <PaymentNotice controller={controller} />
      {asksPhone && (
        <TextField
          type="tel"
          size="small"
          label={tr('Telefone para Cashfree')}
          placeholder="+91…"
          defaultValue={controller.phone}
          onChange={(event) => {
            controller.phone = plainDigits(event.target.value);
          }}
          slotProps={{ htmlInput: { autoComplete: 'tel' } }}
        />
      )}
    </div>
  );
}
