import { useTr } from '../../i18n/locale.ts';
import type { PageNavigator, StackRoute } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { Question } from '../../widgets/question.tsx';

/** Tells the user what an agency can see of its members, and asks for consent. */
export function askForConsent(navigator: PageNavigator, agency: string): Promise<boolean | undefined> {
  return showOrvikDialog<boolean>(navigator, (route) => <Consent route={route} agency={agency} />);
}

function Consent({ route, agency }: { route: StackRoute; agency: string }) {
  const tr = useTr();
  return (
    <Question
      route={route}
      title={tr('Entrar em {0}?', [agency])}
      text={tr(
        'A agência poderá acompanhar suas transmissões e os presentes recebidos durante o vínculo. Suas mensagens privadas e sua carteira não serão compartilhadas. Você pode sair da agência pelo aplicativo.',
      )}
      no={tr('Agora não')}
      yes={tr('Concordar e entrar')}
    />
  );
}
