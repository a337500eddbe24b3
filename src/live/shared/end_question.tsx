import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';

/** Asks whether to end a live. Closes with 'end', 'leave' or nothing. */
export function EndQuestion({ route, runsHere }: { route: StackRoute; runsHere: boolean }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Encerrar este encontro?')}</DialogTitle>
      <DialogContent>{tr('Sua transmissão termina para todas as pessoas na sala.')}</DialogContent>
      <DialogActions>
        {runsHere ? (
          <Button onClick={() => route.close()}>{tr('Continuar ao vivo')}</Button>
        ) : (
          <Button onClick={() => route.close('leave')}>{tr('Sair da live')}</Button>
        )}
        <Button variant="contained" onClick={() => route.close('end')}>
          {tr('Encerrar live')}
        </Button>
      </DialogActions>
    </>
  );
}
