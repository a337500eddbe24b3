import { createRoot } from 'react-dom/client';
import { OrvikApp } from './app.tsx';
import { OrvikAppState } from './app_state.ts';
import { withTimeout } from './device/timeout.ts';
import { prepareLives } from './discovery/prepared_lives.ts';
import { OrvikLocale } from './i18n/locale.ts';
import type { SessionController } from './session/session_controller.ts';
import { prepareWideParts } from './shell/wide_screen.ts';
import { followBrowserHistory } from './toolkit/page_history.ts';

/** The lives were asked for long before the interface is there. If they are late, it shows itself without them. */
const patienceForLives = 100;

/** Nobody should see the app in Portuguese first who reads something else; nor nothing at all because texts are late. */
const patienceForTexts = 3000;

export async function startApp(session: SessionController): Promise<void> {
  const state = new OrvikAppState(session);
  state.start();
  await Promise.all([
    state.prepareMember(),
    prepareWideParts(),
    withTimeout(OrvikLocale.instance.initialize(), patienceForTexts).catch(() => {}),
    window.orvikEarly?.size && prepareLives(session.api, patienceForLives),
  ]);
  followBrowserHistory(state.navigator);
  createRoot(document.getElementById('root')!).render(<OrvikApp state={state} />);
}

// Nothing that anybody waits for; a purge that could not be loaded comes with the next start.
requestIdleCallback(() => {
  import('./media/old_diagnostics.ts').then((file) => file.initializeMediaDiagnosticRetention()).catch(() => {});
});
