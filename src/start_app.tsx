import { createRoot } from 'react-dom/client';
import { OrvikApp } from './app.tsx';
import { OrvikAppState } from './app_state.ts';
import { withTimeout } from './device/timeout.ts';
import { prepareLives } from './discovery/prepared_lives.ts';
import { OrvikLocale } from './i18n/locale.ts';
import type { SessionController } from './session/session_controller.ts';
import { prepareWideParts } from './shell/wide_screen.ts';
import { followBrowserHistory } from './toolkit/page_history.ts';
import { allowPageTranslation } from './toolkit/page_translation.ts';
import { ignoreStrayTaps } from './toolkit/stray_taps.ts';

/**
 * The lives were requested long before. If they take longer than this many milliseconds, the app appears without them.
 */
const livesTimeout = 100;

/** Waits this long for the translations, so that the app doesn't appear in Portuguese first. */
const translationsTimeout = 3000;

export async function startApp(session: SessionController): Promise<void> {
  const state = new OrvikAppState(session);
  state.start();
  await Promise.all([
    state.prepareMember(),
    prepareWideParts(),
    withTimeout(OrvikLocale.instance.initialize(), translationsTimeout).catch(() => {}),
    window.orvikEarly?.size && prepareLives(session.api, livesTimeout),
  ]);
  followBrowserHistory(state.navigator);
  allowPageTranslation();
  ignoreStrayTaps();
  createRoot(document.getElementById('root')!).render(<OrvikApp state={state} />);
}

// Nothing depends on this cleanup. If it can't be loaded, the next start runs it.
requestIdleCallback(() => {
  import('./media/old_diagnostics.ts').then((file) => file.initializeMediaDiagnosticRetention()).catch(() => {});
});
