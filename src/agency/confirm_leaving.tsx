import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';

/** Source texts. */
const questions = {
  application: {
    title: 'Cancelar solicitação?',
    text: 'Você poderá preparar uma nova solicitação depois.',
    action: 'Cancelar solicitação',
  },
  request: {
    title: 'Cancelar solicitação?',
    text: 'Você poderá solicitar entrada novamente depois.',
    action: 'Confirmar',
  },
  membership: {
    title: 'Sair da agência?',
    text: 'Seu histórico de participação fica registrado e seu saldo permanece intacto.',
    action: 'Confirmar',
  },
};

/** Asks the user to confirm cancelling an application or a request to join, or leaving an agency. */
export function confirmEnd(navigator: PageNavigator, what: keyof typeof questions): Promise<boolean | undefined> {
  return showOrvikDialog<boolean>(navigator, (route) => (
    <EndQuestion what={what} onAnswer={(agreed) => route.close(agreed)} />
  ));
}

interface EndQuestionProps {
  what: keyof typeof questions;
  onAnswer: (agreed: boolean) => void;
}

function EndQuestion({ what, onAnswer }: EndQuestionProps) {
  const tr = useTr();
  const { title, text, action } = questions[what];
  return (
    <>
      <DialogTitle>{tr(title)}</DialogTitle>
      <DialogContent>
        <DialogContentText>{tr(text)}</DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Voltar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr(action)}
        </Button>
      </DialogActions>
    </>
  );
}
