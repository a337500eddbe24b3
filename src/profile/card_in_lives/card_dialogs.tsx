import { DialogActions, DialogContent } from '@mui/material';
import { type ReactNode, useEffect, useMemo } from 'react';
import { ApiFailure } from '../../data/api_failure.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { type StackRoute, useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { PopupGroup } from '../../toolkit/popup_group.ts';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';

/** The dialogs that a card opens. They close with the card. */
export interface CardDialogs {
  show<T>(render: (route: StackRoute) => ReactNode): Promise<T | undefined>;
  /** Shows a message, unless another page covers the card by then. */
  notice(text: string): void;
  /** Shows why an action failed, on whatever page the user is by then. */
  refusal(error: unknown): void;
}

export function useCardDialogs(controller: LiveProfileCardController): CardDialogs {
  const navigator = useNavigator();
  const card = useRoute();
  const popups = useMemo(() => new PopupGroup(navigator), [navigator]);
  useEffect(() => () => popups.closeAll(), [popups]);
  return useMemo(() => {
    const show = <T,>(render: (route: StackRoute) => ReactNode) =>
      popups.record((navigator) => showOrvikDialog<T>(navigator, render));
    const notice = (text: string) => {
      if (controller.active && card.isTop) void show((route) => <Notice text={text} onClose={() => route.close()} />);
    };
    const showOutcome = outcomeSnackBar(controller.api);
    const refusal = (error: unknown) => (card.isActive && card.isTop ? notice : showOutcome)(refusalText(error));
    return { show, notice, refusal };
  }, [popups, controller, card]);
}

function Notice({ text, onClose }: { text: string; onClose: () => void }) {
  const tr = useTr();
  return (
    <>
      <DialogContent>{text}</DialogContent>
      <DialogActions>
        <Button onClick={onClose}>{tr('Entendi')}</Button>
      </DialogActions>
    </>
  );
}

/** The message of a 5xx response describes an internal error, which doesn't help the user. */
function refusalText(error: unknown): string {
  if (error instanceof ApiFailure && error.status < 500) return error.message;
  return tr('Não foi possível concluir a solicitação.');
}
