import './toolkit/idle_callback.ts';
import './theme.css';
import { fetchEarlyCovers } from './discovery/early_covers.ts';
import { OrvikLocale } from './i18n/locale.ts';
import { RelayLink } from './media/relay/relay_link.ts';
import { SessionApi } from './session/session_api.ts';
import { SessionController } from './session/session_controller.ts';
import { loadOrReload } from './toolkit/load_with_retry.ts';
import { pause } from './toolkit/pause.ts';

/**
 * Loading the app's interface would delay the first video frame of a live, so it waits for that, but at most this many
 * milliseconds.
 */
const maxHeadStart = 700;

// These requests run while the interface is still loading.
void OrvikLocale.instance.initialize();
const session = new SessionController(new SessionApi());
const restored = session.restore();
const asked = session.api.initialize().catch(() => {});

const liveId = /^\/live\/([a-zA-Z0-9-]+)$/.exec(location.pathname)?.[1];
if (liveId === undefined) {
  // Parses the largest part of the interface while the rest is loading. This blocks a slow phone for long, so the
  // requests about the session are sent first.
  asked.then(() => import('react-dom/client')).catch(() => {});
  // The covers are requested after the interface, so that they don't compete with it for bandwidth.
  fetchEarlyCovers(restored).catch(() => {});
  void showInterface();
} else {
  void Promise.race([openLive(liveId), pause(maxHeadStart)]).then(() => {
    // Loads the page of the live in parallel. It would otherwise wait until it is rendered.
    import('./live/page/live_room_screen.tsx').catch(() => {});
    return showInterface();
  });
}

async function showInterface(): Promise<void> {
  void asked.then(() => {
    // Guests don't need these controllers.
    if (session.mayBeMember) import('./member_controllers.ts').catch(() => {});
    // Requested early, because a tab that appears later moves the others while the user taps them.
    void session.refreshRankingAvailability();
  });
  const { startApp } = await loadOrReload(() => import('./start_app.tsx'));
  // The script is `async`, so the document may not be parsed yet.
  if (document.readyState === 'loading') await new Promise((resolve) => addEventListener('DOMContentLoaded', resolve));
  await startApp(session);
}

/** Resolves when the first video frame is shown, or when there is nothing to wait for. */
function openLive(id: string): Promise<void> {
  const { api } = session;
  const link = new RelayLink();
  // The request only needs the access token. The media connection is prepared while the device loads that.
  const response = api.initialize().then(() => api.request('GET', `/lives/${encodeURIComponent(id)}`));
  link.warmUp();
  response.catch(() => {});
  return new Promise((resolve) => {
    import('./live/page/head_start.ts')
      .then(({ LiveHeadStart }) => new LiveHeadStart(session, id, { link, response }, resolve))
      .catch(() => {
        link.close();
        resolve();
      });
  });
}
