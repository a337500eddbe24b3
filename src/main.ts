import './toolkit/idle_callback.ts';
import './theme.css';
import { fetchEarlyCovers } from './discovery/early_covers.ts';
import { OrvikLocale } from './i18n/locale.ts';
import { RelayLink } from './media/relay/relay_link.ts';
import { SessionApi } from './session/session_api.ts';
import { SessionController } from './session/session_controller.ts';
import { loadWithRetry } from './toolkit/load_with_retry.ts';

/** The picture of a live goes before the interface, which would hold it up; but nobody looks at nothing for longer. */
const longestLead = 700;

// The language and who is signed in are found out while the interface is still on its way.
void OrvikLocale.instance.initialize();
const session = new SessionController(new SessionApi());
const restored = session.restore();
const asked = session.api.initialize().catch(() => {});

const liveId = /^\/live\/([a-zA-Z0-9-]+)$/.exec(location.pathname)?.[1];
if (liveId === undefined) {
  // The largest part of the interface is read while the rest is on its way. A slow phone is long busy with that: the
  // questions about the session go out before.
  asked.then(() => import('react-dom/client')).catch(() => {});
  // By the time that a cover is on its way, the interface has left the line free.
  fetchEarlyCovers(restored).catch(() => {});
  void showInterface();
} else {
  void Promise.race([openLive(liveId), pause(longestLead)]).then(() => {
    // The page of the live fetches its code only when it is drawn.
    import('./live/page/live_room_screen.tsx').catch(() => {});
    return showInterface();
  });
}

async function showInterface(): Promise<void> {
  void asked.then(() => {
    // Guests do without it.
    if (session.mayBeMember) import('./member_controllers.ts').catch(() => {});
    // A tab that comes later pushes the others away from under the finger.
    void session.refreshRankingAvailability();
  });
  const { startApp } = await loadWithRetry(() => import('./start_app.tsx'));
  // This script doesn't wait for the end of the page.
  if (document.readyState === 'loading') await new Promise((resolve) => addEventListener('DOMContentLoaded', resolve));
  await startApp(session);
}

/** Done when the picture is there, or when nothing speaks for waiting for it. */
function openLive(id: string): Promise<void> {
  const { api } = session;
  const link = new RelayLink();
  // The session's token is enough to ask about the live. While the device looks for it, the connection is prepared.
  const answer = api.initialize().then(() => api.request('GET', `/lives/${encodeURIComponent(id)}`));
  link.warmUp();
  answer.catch(() => {});
  return new Promise((resolve) => {
    import('./live/page/head_start.ts')
      .then(({ LiveHeadStart }) => new LiveHeadStart(session, id, { link, answer }, resolve))
      .catch(() => {
        link.close();
        resolve();
      });
  });
}

function pause(time: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, time));
}
