/*
 * Decides whether a sign-out may go ahead, looking for a running live first because that changes
 * both the need to ask and the words of the question.
 */
import { useTr } from '../i18n/locale.ts';
import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { Question } from '../widgets/question.tsx';
import { findOwnLive } from './own_live.ts';
import type { SessionController } from './session_controller.ts';

/** Asks the user to confirm the sign-out. With `onlyOnAir`, asks only if it would end the user's live. */
export async function confirmSignOut(
  navigator: PageNavigator,
  session: SessionController,
  { onlyOnAir = false } = {},
): Promise<boolean> {
  // Read before the first `await`, so that the end can tell whether the session has changed hands
  // meanwhile.
  const { owner, user } = session;
  const endsLive = user !== undefined && (await findOwnLive(user.id)) !== undefined;
  // With `onlyOnAir` and no live, this is false and the sign-out is agreed without a dialog.
  const isAsked = endsLive || !onlyOnAir;
  const agrees =
    !isAsked ||
    (await showOrvikDialog<boolean>(navigator, (route) => <SignOutQuestion route={route} endsLive={endsLive} />));
  // A dialog closed without an answer isn't `true`, so it counts as a refusal.
  return agrees === true && session.owner === owner;
}

function SignOutQuestion({ route, endsLive }: { route: StackRoute; endsLive: boolean }) {
  const tr = useTr();
  return (
    <Question
      route={route}
      title={tr('Sair da sua conta?')}
      text={
        endsLive
          ? tr('Sua transmissão termina para todas as pessoas na sala.')
          : tr('Você poderá entrar novamente usando uma das formas de acesso disponíveis.')
      }
      no={tr('Continuar aqui')}
      yes={tr('Sair')}
    />
  );
}
