import type { SessionApi } from './session_api.ts';
import type { SessionController } from './session_controller.ts';

/** Calls `welcome` whenever a user signs in or a stored session is restored. */
export function onSignIn(session: SessionController, welcome: (api: SessionApi, userId: string) => void): void {
  let owner: string | undefined;
  const check = () => {
    if (session.owner === owner) return;
    owner = session.owner;
    const { api, user } = session;
    if (owner && user) welcome(api, user.id);
  };
  session.subscribe(check);
  check();
}
