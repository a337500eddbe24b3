import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { orvikCoinLabel } from '../../widgets/money.ts';
import { centsLabel, methodNames } from './payout_labels.ts';
import type { Payout } from './same_payout.ts';

/** Asks the user to confirm exactly this payout. */
export function confirmPayout(navigator: PageNavigator, payout: Payout): Promise<boolean | undefined> {
  return showOrvikDialog<boolean>(navigator, (route) => (
    <SessionOnly>
      <PayoutQuestion payout={payout} onAnswer={(agreed) => route.close(agreed)} />
    </SessionOnly>
  ));
}

function PayoutQuestion({ payout, onAnswer }: { payout: Payout; onAnswer: (agreed: boolean) => void }) {
  const tr = useTr();
  const { kind, body } = payout;
  return (
    <>
      <DialogTitle>{kind === 'conversion' ? tr('Converter Orvik?') : tr('Solicitar saque simulado?')}</DialogTitle>
      <DialogContent>
        <DialogContentText>
          {kind === 'conversion'
            ? tr('Converter {0} Orvik na proporção de 100 Orvik = US$ 1. O saldo será transferido para USD.', [
                // Formatted for the current language, so that the user sees whether a typed "1.000" means one or a
                // thousand.
                orvikCoinLabel(body.amount),
              ])
            : tr(
                'Reservar {0} via {1} para {2}? Você só poderá solicitar novamente no próximo reinício. Nenhum dinheiro real será enviado.',
                [centsLabel(body.amountCents), methodNames[body.method], body.recipient.key],
              )}
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Voltar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr('Confirmar')}
        </Button>
      </DialogActions>
    </>
  );
}
