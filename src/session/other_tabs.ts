import { logFailure } from '../toolkit/step_log.ts';
import type { SessionController } from './session_controller.ts';

const personOf = (session: SessionController) => (session.owner === undefined ? undefined : session.user?.id);

/**
 * Whoever signs out in one tab is gone from all. The others ask the back-end at once, and not when they come to the
 * front: the next person at this device would see a balance there until the answer came. Returns what stops this.
 */
export function signOutWithOtherTabs(session: SessionController): () => void {
  const tabs = new BroadcastChannel('orvik.session');
  let person = personOf(session);
  const stop = session.addListener(() => {
    const before = person;
    person = personOf(session);
    if (before !== undefined && before !== person) tabs.postMessage(before);
  });
  tabs.onmessage = ({ data }) => {
    if (data === person) session.refreshSession().catch(logFailure('session: not asked after a sign-out elsewhere'));
  };
  return () => {
    stop();
    tabs.close();
  };
}
