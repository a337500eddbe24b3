import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { EndQuestion } from '../shared/end_question.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';

type Answer = 'end' | 'leave' | undefined;

/**
 * Asks the host before the live ends for everybody. If the live runs on another device, or this page was reloaded, the
 * first button leaves the page and lets the live go on.
 */
export function askBeforeEnding(page: RoomPage): Promise<Answer> {
  const runsHere = page.controller.peerId !== undefined;
  return page.openDialog<Answer>((route) => <EndQuestion route={route} runsHere={runsHere} />);
}

/** Advises a host who has been live for very long to take a break. */
export async function showRestWarning(page: RoomPage, message: string | undefined): Promise<void> {
  await page.openDialog((route) => <RestWarning route={route} message={message} />);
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
