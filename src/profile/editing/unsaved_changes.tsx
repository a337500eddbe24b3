import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator, usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';

export interface Editing {
  /** The editor can't be closed now. */
  busy: boolean;
  /** There are unsaved changes, so closing asks first. */
  isChanged: boolean;
  onDiscard: () => void;
}

/** Returns a function that closes the editor. Back, the close button and "Cancelar" ask before discarding changes. */
export function useLeaving({ busy, isChanged, onDiscard }: Editing): () => void {
  const navigator = useNavigator();
  const route = useRoute();
  const ask = async () => {
    const isSure = await showOrvikDialog<boolean>(navigator, (question) => (
      <LossQuestion onAnswer={(answer) => question.close(answer)} />
    ));
    if (!isSure) return;
    onDiscard();
    route.close(false);
  };
  usePopGuard(!busy && !isChanged, () => {
    if (!busy) void ask();
  });
  return () => {
    if (route.askGuards()) route.close(false);
  };
}

function LossQuestion({ onAnswer }: { onAnswer: (isSure: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Descartar as alterações?')}</DialogTitle>
      <DialogContent>
        <DialogContentText>{tr('O que você mudou ainda não foi salvo.')}</DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(true)}>{tr('Descartar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(false)}>
          {tr('Continuar editando')}
        </Button>
      </DialogActions>
    </>
  );
}
