import { openTabChannel } from '../device/tab_channel.ts';
import { logFailure } from '../toolkit/step_log.ts';
import type { SessionController } from './session_controller.ts';

const personOf = (session: SessionController) => (session.owner === undefined ? undefined : session.user?.id);

interface Departure {
  person: string;
  /** The access token, if it is no longer valid. */
  endedToken: string | undefined;
}

/**
 * Signs out all tabs together. Tabs with the same access token end their session at once, also without a network:
 * otherwise, the next user of the device could read the previous user's messages there. Other tabs of the user check
 * their session. Returns an unsubscribe function.
 */
export function signOutWithOtherTabs(session: SessionController): () => void {
  const { api } = session;
  const tabs = openTabChannel('orvik.session');
  let person = personOf(session);
  let token = api.accessToken;
  const stop = session.subscribe(() => {
    const before = person;
    person = personOf(session);
    const endedToken = api.accessToken === undefined ? token : undefined;
    token = api.accessToken ?? token;
    if (before !== undefined && before !== person) {
      tabs.postMessage({ person: before, endedToken } satisfies Departure);
    }
  });
  tabs.onmessage = ({ data }: MessageEvent<Departure>) => {
    if (data.person !== person) return;
    if (data.endedToken !== undefined && data.endedToken === api.accessToken) {
      api.clearSession().catch(logFailure('session: token not deleted after a sign-out in another tab'));
      api.onSessionLost?.();
    } else {
      session.refreshSession().catch(logFailure('session: not checked after a sign-out in another tab'));
    }
  };
  return () => {
    stop();
    tabs.close();
  };
}
