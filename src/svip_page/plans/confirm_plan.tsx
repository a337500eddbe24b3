import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import { rechargeFor } from '../../shop/confirm_purchase.tsx';
import { Funds } from '../../shop/funds.ts';
import { useInterval } from '../../toolkit/app_lifecycle.ts';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { diamondLabel, missingDiamonds } from '../../widgets/money.ts';
import { type MembershipController, offerChanged, pollInterval } from '../membership_controller.ts';
import styles from './confirm_plan.module.css';
import { svipPlanDuration, svipPlanName, svipPlanStart } from './plan_names.ts';
import type { SvipPlanOffer } from './plan_offer.ts';

interface PlanQuestionProps {
  controller: MembershipController;
  offer: SvipPlanOffer;
  /** In diamonds. */
  balance: bigint;
  onAnswer: (answer: Answer) => void;
}

type Answer = 'agreed' | 'recharge' | 'cancelled';

/** Asks the user to confirm the purchase of a plan. If diamonds are missing, it leads to the recharge panel. */
export async function confirmPlan(
  navigator: PageNavigator,
  session: SessionController,
  question: Omit<PlanQuestionProps, 'onAnswer'>,
): Promise<boolean> {
  const answer = await showOrvikDialog<Answer>(
    navigator,
    (route) => (
      <SessionOnly>
        <PlanQuestion {...question} onAnswer={(answer) => route.close(answer)} />
      </SessionOnly>
    ),
    { width: 500 },
  );
  if (answer === 'recharge') {
    await rechargeFor(navigator, new Funds(session, BigInt(question.offer.price), question.balance));
  }
  return answer === 'agreed';
}

/** If the offer changes while the dialog is open, it can't be confirmed any more. */
function PlanQuestion({ controller, offer, balance, onAnswer }: PlanQuestionProps) {
  const tr = useTr();
  const isOffered = useSelect(controller, (controller) => controller.isOffered(offer));
  // The page below doesn't poll while this dialog covers it.
  useInterval(() => void controller.load({ quiet: true }), useOnScreen() ? pollInterval : undefined);
  if (!isOffered) {
    return (
      <>
        <DialogTitle>SVIP</DialogTitle>
        <DialogContent>{tr(offerChanged)}</DialogContent>
        <DialogActions>
          <Button onClick={() => onAnswer('cancelled')}>{tr('Fechar')}</Button>
        </DialogActions>
      </>
    );
  }
  const missing = BigInt(offer.price) - balance;
  return (
    <>
      <DialogTitle>{tr('Confirmar plano {0}', [svipPlanName(offer.id)])}</DialogTitle>
      <DialogContent className={styles.terms}>
        <p className={styles.price}>
          {tr(offer.price === '1' ? 'Valor: {0} diamante' : 'Valor: {0} diamantes', [localizedInteger(offer.price)])}
        </p>
        <p>{tr(balance === 1n ? 'Seu saldo: {0} diamante' : 'Seu saldo: {0} diamantes', [diamondLabel(balance)])}</p>
        {missing > 0n && (
          <p className={styles.missing} role="alert">
            {missingDiamonds(missing)}
          </p>
        )}
        <p>{tr('Duração: {0}', [svipPlanDuration(offer)])}</p>
        <p>{svipPlanStart(offer)}</p>
        <p>{tr('Pagamento único em diamantes. Sem renovação automática.')}</p>
        <p className={styles.note}>
          {tr('Este plano não entrega os presentes consumíveis nem o bônus mensal das recargas.')}
        </p>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer('cancelled')}>{tr('Cancelar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(missing > 0n ? 'recharge' : 'agreed')}>
          {tr(missing > 0n ? 'Recarregar' : 'Confirmar compra')}
        </Button>
      </DialogActions>
    </>
  );
}
