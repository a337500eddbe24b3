import { useTr } from '../i18n/locale.ts';
import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { Question } from '../widgets/question.tsx';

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
  return showOrvikDialog<boolean>(navigator, (route) => <EndQuestion route={route} what={what} />);
}

function EndQuestion({ route, what }: { route: StackRoute; what: keyof typeof questions }) {
  const tr = useTr();
  const { title, text, action } = questions[what];
  return <Question route={route} title={tr(title)} text={tr(text)} no={tr('Voltar')} yes={tr(action)} />;
}
