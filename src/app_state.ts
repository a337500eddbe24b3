import { OrvikApi } from './data/api.ts';
import { AppearanceController } from './data/appearance_controller.ts';
import { Drafts } from './data/drafts.ts';
import { LegalController } from './data/legal_controller.ts';
import { PushController } from './data/push_controller.ts';
import { SessionController } from './data/session_controller.ts';
import { OrvikLocale } from './i18n/locale.ts';
import { generateRoute } from './routes.tsx';
import type { AppScopes } from './scopes.tsx';
import { watchKeyboard } from './toolkit/keyboard.ts';
import { PageNavigator } from './toolkit/navigator.tsx';
import { appLifecycle } from './toolkit/visibility.ts';
import { parentOf } from './widgets/layout.tsx';

/** Owns every controller that lives as long as the app. They hear a session change in the order of their making. */
export class OrvikAppState implements AppScopes {
  readonly api = new OrvikApi();
  readonly session = new SessionController(this.api);
  readonly appearance = new AppearanceController(this.session);
  readonly legal = new LegalController(this.session);
  readonly drafts = new Drafts(this.session);
  readonly push = new PushController(this.session, () => this.openNotifications());
  readonly navigator = new PageNavigator({ generate: generateRoute, parentOf });

  private readonly endings: Array<() => void> = [];
  private disposed = false;

  /** Sends the session's first requests at once; the interface is drawn meanwhile. */
  start(): void {
    void OrvikLocale.instance.initialize();
    this.endings.push(
      watchKeyboard(),
      appLifecycle.addListener(() => {
        if (appLifecycle.state === 'resumed') this.resumed();
      }),
    );
    void this.session.restore();
  }

  private resumed(): void {
    // The device is registered for the session that the refresh has confirmed.
    this.session
      .refreshSession()
      .then(() => this.push.refresh())
      .catch(reportError);
    this.legal.refresh().catch(reportError);
  }

  /** After the next frame: the window that a notification brings to the front is still waking up. */
  private openNotifications(): void {
    const { sessionGeneration } = this.api;
    requestAnimationFrame(() => {
      const isSameSession = this.api.sessionGeneration === sessionGeneration;
      if (!this.disposed && isSameSession && this.session.phase === 'authenticated') {
        void this.navigator.open('/notificacoes');
      }
    });
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.endings.splice(0)) end();
    this.push.dispose();
    this.drafts.dispose();
    this.legal.dispose();
    this.appearance.dispose();
    this.session.dispose();
    this.api.close();
  }
}
