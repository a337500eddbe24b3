import { openTabChannel } from '../device/tab_channel.ts';
import { logFailure } from '../toolkit/step_log.ts';
import type { SessionController } from './session_controller.ts';

const personOf = (session: SessionController) => (session.owner === undefined ? undefined : session.user?.id);

/**
 * Signs out all tabs together. The other tabs check their session at once instead of when they become visible: until
 * the response came, the next user of the device would see the previous user's balance. Returns an unsubscribe
 * function.
 */
export function signOutWithOtherTabs(session: SessionController): () => void {
  const tabs = openTabChannel('orvik.session');
  let person = personOf(session);
  const stop = session.subscribe(() => {
    const before = person;
    person = personOf(session);
    if (before !== undefined && before !== person) tabs.postMessage(before);
  });
  tabs.onmessage = ({ data }) => {
    if (data === person)
      session.refreshSession().catch(logFailure('session: not checked after a sign-out in another tab'));
  };
  return () => {
    stop();
    tabs.close();
  };
}
