import ExpandMore from '@mui/icons-material/ExpandMoreRounded';
import { DialogActions, DialogContent, DialogTitle, TextField } from '@mui/material';
import { useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { digitsIn } from '../../i18n/typed_digits.ts';
import { Button, PressArea } from '../../toolkit/button.tsx';
import { showMenu } from '../../toolkit/dialogs.tsx';
import { useOwnPopups } from '../../toolkit/use_own_popups.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import type { GiftChoice } from './gift_choice.ts';
import styles from './gift_send_bar.module.css';
import { quantityChoices, readQuantity } from './quantity_choices.ts';

export function QuantityChoice({ choice }: { choice: GiftChoice }) {
  const tr = useTr();
  const popups = useOwnPopups();
  const quantity = useSelect(choice, (choice) => choice.quantity);
  const limit = useSelect(choice, (choice) => choice.quantityLimit);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  const choose = async (anchor: Element) => {
    const { numbers, hasOther } = quantityChoices(limit);
    const items: Array<{ value: number | 'other'; label: string; selected?: boolean }> = numbers.map((value) => ({
      value,
      label: String(value),
      selected: value === quantity,
    }));
    if (hasOther) items.push({ value: 'other', label: tr('Outra') });
    let chosen = await popups.record((navigator) => showMenu(navigator, anchor, items));
    if (chosen === 'other') {
      chosen = await popups.record((navigator) =>
        showOrvikDialog<number>(navigator, (route) => (
          <QuantityDialog quantity={quantity} limit={limit} onDone={(quantity) => route.close(quantity)} />
        )),
      );
    }
    if (typeof chosen === 'number') choice.chooseQuantity(chosen);
  };
  return (
    <PressArea
      className={styles.quantity}
      aria-label={`${tr('Quantidade')}: ${quantity}`}
      aria-haspopup="menu"
      disabled={isLocked}
      onClick={(event) => void choose(event.currentTarget)}
    >
      {quantity}
      <ExpandMore />
    </PressArea>
  );
}

interface QuantityDialogProps {
  quantity: number;
  limit: number;
  onDone: (quantity?: number) => void;
}

function QuantityDialog({ quantity, limit, onDone }: QuantityDialogProps) {
  const tr = useTr();
  const [text, setText] = useState(String(quantity));
  const wanted = readQuantity(text, limit);
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        if (wanted !== undefined) onDone(wanted);
      }}
    >
      <DialogTitle>{tr('Quantidade')}</DialogTitle>
      <DialogContent>
        <TextField
          autoFocus
          margin="dense"
          label={tr('Quantidade')}
          // Without a real limit, don't show a 16-digit one.
          helperText={limit < Number.MAX_SAFE_INTEGER && `1 – ${limit}`}
          value={text}
          onFocus={(event) => event.target.select()}
          onChange={(event) => setText(digitsIn(event.target.value))}
          slotProps={{ htmlInput: { inputMode: 'numeric', maxLength: 16, autoComplete: 'off' } }}
        />
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onDone()}>{tr('Cancelar')}</Button>
        <Button type="submit" variant="contained" disabled={wanted === undefined}>
          {tr('Confirmar')}
        </Button>
      </DialogActions>
    </form>
  );
}
