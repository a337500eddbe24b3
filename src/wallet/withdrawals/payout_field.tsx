import { TextField } from '@mui/material';
import { type Ref, useEffect, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { tooMuch } from './payout_rules.ts';
import type { PayoutFields, Payouts } from './payouts.ts';

interface PayoutFieldProps {
  payouts: Payouts;
  field: keyof PayoutFields;
  /** Already translated. */
  label: string;
}

export function PayoutField(props: PayoutFieldProps) {
  return <Field {...props} inputMode="text" />;
}

interface AmountFieldProps extends PayoutFieldProps {
  field: 'coins' | 'dollars';
  /** The available amount, with its unit. */
  available: string;
}

/** A field for an amount, with a numeric keyboard. */
export function AmountField({ available, ...props }: AmountFieldProps) {
  const tr = useTr();
  const isTooMuch = useSelect(props.payouts, (payouts) => payouts.isTooMuch(props.field));
  const place = useRef<HTMLDivElement>(null);
  // The amount may have been chosen with a button further up, so the error could be out of view.
  useEffect(() => {
    if (isTooMuch) place.current!.scrollIntoView({ block: 'nearest' });
  }, [isTooMuch]);
  // No-break spaces keep the unit with its amount.
  const owned = available.replaceAll(' ', '\u00a0');
  const problem = isTooMuch ? tr(tooMuch, [owned]) : undefined;
  return <Field {...props} ref={place} inputMode="decimal" problem={problem} />;
}

/** Focuses the first invalid field. */
export function focusProblem(form: HTMLFormElement): void {
  form.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
}

interface FieldProps extends PayoutFieldProps {
  inputMode: 'text' | 'decimal';
  problem?: string | undefined;
  ref?: Ref<HTMLDivElement>;
}

function Field({ ref, payouts, field, label, inputMode, problem }: FieldProps) {
  const value = useSelect(payouts, (payouts) => payouts.fields[field]);
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  return (
    <TextField
      ref={ref}
      label={label}
      value={value}
      disabled={busy}
      error={problem !== undefined}
      helperText={problem}
      onChange={(event) => payouts.edit(field, event.target.value)}
      slotProps={{
        htmlInput: {
          inputMode,
          autoComplete: 'off',
          enterKeyHint: field === 'name' ? 'next' : undefined,
          // A phone's keyboard would change the recipient's key like a word.
          ...(field === 'key' && { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false }),
        },
      }}
    />
  );
}
