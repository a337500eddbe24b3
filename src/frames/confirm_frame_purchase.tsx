import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { localizedInteger } from '../i18n/format.ts';
import { tr, useTr } from '../i18n/locale.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';
import { SessionOnly } from '../session/session_only.tsx';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { diamondLabel } from '../wallet/money.ts';
import { showOrvikDialog } from '../widgets/modals.tsx';
import styles from './confirm_frame_purchase.module.css';

/** Asks whether a frame is wanted at this price and for this time. */
export function confirmFramePurchase(
  navigator: PageNavigator,
  frame: AvatarFrame,
  balance: bigint,
): Promise<boolean | undefined> {
  return showOrvikDialog<boolean>(navigator, (route) => (
    <SessionOnly>
      <PurchaseQuestion frame={frame} balance={balance} onAnswer={(agreed) => route.close(agreed)} />
    </SessionOnly>
  ));
}

interface PurchaseQuestionProps {
  frame: AvatarFrame;
  balance: bigint;
  onAnswer: (agreed: boolean) => void;
}

function PurchaseQuestion({ frame, balance, onAnswer }: PurchaseQuestionProps) {
  const tr = useTr();
  const { name, price, owned, durationLabel } = frame;
  const isFree = price === 0n;
  return (
    <>
      <DialogTitle>{tr(isFree ? 'Resgatar' : owned ? 'Renovar moldura?' : 'Adquirir moldura?')}</DialogTitle>
      <DialogContent className={styles.offer}>
        {isFree
          ? `${name}\n\n${tr('Grátis')} · ${durationLabel}`
          : tr('{0}\n\n{1} diamantes · {2}\n\n{3}\n\nSaldo: {4} diamantes.', [
              name,
              diamondLabel(price),
              durationLabel,
              validityNote(frame),
              diamondLabel(balance),
            ])}
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Cancelar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr('Confirmar')}
        </Button>
      </DialogActions>
    </>
  );
}

function validityNote({ durationDays, owned }: AvatarFrame): string {
  if (durationDays === undefined) return tr('A moldura ficará disponível permanentemente.');
  if (!owned) return tr('A validade começa na confirmação da compra. Não há renovação automática.');
  return tr('Os {0} dias serão somados à validade atual. Não há renovação automática.', [
    localizedInteger(String(durationDays)),
  ]);
}
