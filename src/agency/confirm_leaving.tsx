import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { Retold } from '../i18n/retold.tsx';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';

/** Already translated. */
interface Question {
  title: string;
  text: string;
  action: string;
}

/** Asks before an application, a request or a membership ends. */
export function confirmEnd(navigator: PageNavigator, question: Question): Promise<boolean | undefined> {
  return showOrvikDialog<boolean>(navigator, (route) => (
    <EndQuestion {...question} onAnswer={(agreed) => route.close(agreed)} />
  ));
}

function EndQuestion({ title, text, action, onAnswer }: Question & { onAnswer: (agreed: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>
        <Retold text={title} />
      </DialogTitle>
      <DialogContent>
        <DialogContentText>
          <Retold text={text} />
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Voltar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {action}
        </Button>
      </DialogActions>
    </>
  );
}
