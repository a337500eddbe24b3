import { createRoot } from 'react-dom/client';
import { OrvikApp } from './app.tsx';
import { OrvikAppState } from './app_state.ts';
import type { SessionController } from './session/session_controller.ts';
import { followBrowserHistory } from './toolkit/page_history.ts';

export function startApp(session: SessionController): void {
  const state = new OrvikAppState(session);
  state.start();
  followBrowserHistory(state.navigator);
  createRoot(document.getElementById('root')!).render(<OrvikApp state={state} />);
}

// Nothing that anybody waits for; a purge that could not be loaded comes with the next start.
requestIdleCallback(() => {
  import('./live/media/old_diagnostics.ts').then((file) => file.initializeMediaDiagnosticRetention()).catch(() => {});
});
