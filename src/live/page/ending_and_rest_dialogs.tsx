import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { RoomPage } from './room_page_types.ts';

type Answer = 'end' | 'leave' | undefined;

/**
 * Asks the host before the live ends for everybody. If the live runs on another device, or this page was reloaded, the
 * first button leaves the page and lets the live go on.
 */
export function askBeforeEnding(room: RoomPage): Promise<Answer> {
  const runsHere = room.controller.peerId !== undefined;
  return room.openDialog<Answer>((route) => <EndQuestion route={route} runsHere={runsHere} />);
}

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

/** Advises a host who has been live for very long to take a break. */
export async function showRestWarning(room: RoomPage, message: string | undefined): Promise<void> {
  await room.openDialog((route) => <RestWarning route={route} message={message} />);
}

function RestWarning({ route, message }: { route: StackRoute; message: string | undefined }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Que tal uma pausa?')}</DialogTitle>
      <DialogContent>
        {message ?? tr('Você já transmitiu por 12 horas. Pare um pouco para descansar e cuidar de você.')}
      </DialogContent>
      <DialogActions>
        <Button onClick={() => route.close()}>{tr('Entendi')}</Button>
      </DialogActions>
    </>
  );
}
