/*
 * Asks for a yes or no before a payout goes out. The dialog is given the finished payout rather
 * than the form's fields, so what is read is what will be sent. The answer goes back to the caller
 * as a promise; nothing is sent from here.
 */
import { useTr } from '../../i18n/locale.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { orvikCoinLabel } from '../../widgets/money.ts';
import { Question } from '../../widgets/question.tsx';
import { centsLabel, methodNames } from './payout_labels.ts';
import type { Payout } from './same_payout.ts';

/** Asks the user to confirm exactly this payout. */
export function confirmPayout(navigator: PageNavigator, payout: Payout): Promise<boolean | undefined> {
  // The promise can also give undefined, so callers must compare with true instead of treating
  // every answer but false as consent.
  return showOrvikDialog<boolean>(navigator, (route) => (
    <SessionOnly>
      <PayoutQuestion route={route} payout={payout} />
    </SessionOnly>
  ));
}

/**
 * `kind` decides which fields `body` has: a conversion has `amount` in coins, a withdrawal has
 * `amountCents`, `method` and `recipient`. Checking `kind` first lets TypeScript narrow `body` in
 * each branch.
 */
function PayoutQuestion({ route, payout: { kind, body } }: { route: StackRoute; payout: Payout }) {
  const tr = useTr();
  return (
    <Question
      route={route}
      title={kind === 'conversion' ? tr('Converter Orvik?') : tr('Solicitar saque simulado?')}
      text={
        kind === 'conversion'
          ? tr('Converter {0} Orvik na proporção de 100 Orvik = US$ 1. O saldo será transferido para USD.', [
              // Formatted for the current language, so that the user sees whether a typed "1.000" means one or a
              // thousand.
              orvikCoinLabel(body.amount),
            ])
          : tr(
              'Reservar {0} via {1} para {2}? Você só poderá solicitar novamente no próximo reinício. Nenhum dinheiro real será enviado.',
              [centsLabel(body.amountCents), methodNames[body.method], body.recipient.key],
            )
      }
      no={tr('Voltar')}
      yes={tr('Confirmar')}
    />
  );
}
