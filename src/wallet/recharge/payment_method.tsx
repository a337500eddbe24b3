import { tr, useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { ChoiceField } from './choice_field.tsx';
import type { RechargeController } from './recharge_controller.ts';

interface PaymentChoiceProps {
  controller: RechargeController;
  isLocked: boolean;
  onChange: () => void;
}

/** Lets the user choose a payment method. */
export function PaymentChoice({ controller, isLocked, onChange }: PaymentChoiceProps) {
  const tr = useTr();
  const { paymentMethods, labels } = useSelect(controller, ({ catalog }) => catalog);
  const chosen = useSelect(controller, ({ paymentMethod }) => paymentMethod);
  if (paymentMethods.length === 0 || chosen === undefined) return null;
  const nameOf = (key: string) =>
    key.includes(':') ? labels.get(key) || key : tr('Simulado · {0}', [simulatedName(key)]);
  const choose = (key: string) => {
    onChange();
    controller.selectPayment(key);
  };
  return (
    <ChoiceField
      label={tr('Forma de pagamento')}
      value={chosen}
      options={paymentMethods}
      nameOf={nameOf}
      disabled={isLocked}
      onChoose={choose}
    />
  );
}

/** Brand names, which aren't translated. */
const brands = new Map([
  ['pix', 'Pix'],
  ['paypal', 'PayPal'],
  ['google_play', 'Google Play'],
  ['app_store', 'App Store'],
]);

function simulatedName(key: string): string {
  if (key === 'card') return tr('Cartão');
  return key === 'boleto' ? tr('Boleto') : (brands.get(key) ?? key);
}
