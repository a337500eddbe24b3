import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import styles from './join_consent.module.css';

/** Tells the user what an agency can see of its members, and asks for consent. */
export function askForConsent(navigator: PageNavigator, agency: string): Promise<boolean | undefined> {
  return showOrvikDialog<boolean>(navigator, (route) => (
    <Consent agency={agency} onAnswer={(agreed) => route.close(agreed)} />
  ));
}

function Consent({ agency, onAnswer }: { agency: string; onAnswer: (agreed: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle className={styles.title}>{tr('Entrar em {0}?', [agency])}</DialogTitle>
      <DialogContent>
        <DialogContentText>
          {tr(
            'A agência poderá acompanhar suas transmissões e os presentes recebidos durante o vínculo. Suas mensagens privadas e sua carteira não serão compartilhadas. Você pode sair da agência pelo aplicativo.',
          )}
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Agora não')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr('Concordar e entrar')}
        </Button>
      </DialogActions>
    </>
  );
}
