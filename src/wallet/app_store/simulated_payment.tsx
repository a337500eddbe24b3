import { useLayoutEffect, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import styles from './simulated_payment.module.css';
import type { StoreProduct } from './store_platform.ts';

export type PaymentOutcome = 'purchased' | 'pending' | 'error' | 'cancelled';

interface SimulatedPaymentProps {
  product: StoreProduct;
  onEnd: (outcome: PaymentOutcome) => void;
}

/** Plays the payment page of a real store. */
export function SimulatedPayment({ product, onEnd }: SimulatedPaymentProps) {
  const tr = useTr();
  const dialog = useRef<HTMLDialogElement>(null);
  useLayoutEffect(() => dialog.current!.showModal(), []);
  return (
    <dialog
      ref={dialog}
      className={styles.dialog}
      aria-labelledby="simulated-store"
      onCancel={(event) => {
        event.preventDefault();
        onEnd('cancelled');
      }}
    >
      <h2 id="simulated-store" className={styles.title}>
        {tr('Loja simulada')}
      </h2>
      <p className={styles.note}>{tr('SIMULAÇÃO · SEM COBRANÇA REAL')}</p>
      <p className={styles.product}>
        <span>{product.id}</span>
        <strong>{product.price}</strong>
      </p>
      <Button variant="contained" fullWidth onClick={() => onEnd('purchased')}>
        {tr('Pagar agora')}
      </Button>
      <Button variant="outlined" fullWidth onClick={() => onEnd('pending')}>
        {tr('Pagar em 10 segundos')}
      </Button>
      <Button variant="outlined" fullWidth onClick={() => onEnd('error')}>
        {tr('Simular falha')}
      </Button>
      <Button fullWidth onClick={() => onEnd('cancelled')}>
        {tr('Cancelar')}
      </Button>
    </dialog>
  );
}
