import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import { TextField } from '@mui/material';
import { tr, useTr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { Button } from '../../toolkit/button.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { checkoutAddress, openCheckout } from './checkout.ts';
import styles from './payment_details.module.css';
import { PaymentNotice } from './payment_notice.tsx';
import { needsPhone, type RechargeController } from './recharge_controller.ts';

/** Whether money is taken, and what the gateway needs: a number to write to, or the visit of its page. */
export function PaymentDetails({ controller }: { controller: RechargeController }) {
  const tr = useTr();
  const asksPhone = useSelect(controller, ({ attempt, paymentMethod }) => !attempt && needsPhone(paymentMethod));
  const checkout = useSelect(controller, ({ order }) => order?.checkoutUrl);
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
      {checkout !== undefined && (
        <Button variant="outlined" className={styles.pay} startIcon={<OpenInNew />} onClick={() => pay(checkout)}>
          {tr('Abrir pagamento seguro')}
        </Button>
      )}
    </div>
  );
}

function pay(checkout: string): void {
  const address = checkoutAddress(checkout);
  if (address !== undefined && !openCheckout(address)) {
    showSnackBar(tr('Não foi possível abrir o pagamento. Tente novamente.'));
  }
}
