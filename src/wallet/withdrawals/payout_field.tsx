import { TextField } from '@mui/material';
import { useSelect } from '../../toolkit/use_select.ts';
import type { PayoutFields, Payouts } from './payouts.ts';

interface PayoutFieldProps {
  payouts: Payouts;
  field: keyof PayoutFields;
  /** Already translated. */
  label: string;
  /** Asks for the keyboard with digits. */
  number?: boolean;
}

export function PayoutField({ payouts, field, label, number }: PayoutFieldProps) {
  const value = useSelect(payouts, (payouts) => payouts.fields[field]);
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  return (
    <TextField
      label={label}
      value={value}
      disabled={busy}
      onChange={(event) => payouts.edit(field, event.target.value)}
      slotProps={{ htmlInput: { inputMode: number ? 'decimal' : 'text', autoComplete: 'off' } }}
    />
  );
}
