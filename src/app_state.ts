import { AppearanceController } from './appearance/appearance_controller.ts';
import { ChatCallController } from './calls/call_controller.ts';
import { NativeCallActions } from './calls/native/native_call_actions.ts';
import { NativeCallNotifications } from './calls/native/native_call_notifications.ts';
import { nativeCallsEnabled } from './calls/native/native_calls_setting.ts';
import { ChatController } from './chat/chat_controller.ts';
import { hostChannel } from './host/host_channel.ts';
import { OrvikLocale } from './i18n/locale.ts';
import type { CallNotifications } from './push/push_calls.ts';
import { PushController } from './push/push_controller.ts';
import type { AppScopes } from './scopes.tsx';
import { closeWithSession } from './session/close_with_session.ts';
import { Drafts } from './session/drafts.ts';
import { LegalController } from './session/legal/legal_controller.ts';
import type { SessionController } from './session/session_controller.ts';
import { rejectNativeInvitationRoute } from './shell/invitation_links.ts';
import { parentOf } from './shell/route_table.tsx';
import { generateRoute } from './shell/session_gate.tsx';
import { watchKeyboard } from './toolkit/keyboard.ts';
import { PageNavigator } from './toolkit/navigator.tsx';
import { appLifecycle } from './toolkit/visibility.ts';

/** Owns every controller that lives as long as the app. They hear a session change in the order of their making. */
export class OrvikAppState implements AppScopes {
  readonly appearance: AppearanceController;
  readonly legal: LegalController;
  readonly drafts: Drafts;
  readonly chat: ChatController;
  readonly calls: ChatCallController;
  readonly push: PushController;
  readonly navigator = new PageNavigator({ generate: generateRoute, parentOf });

  private readonly endings: Array<() => void> = [];
  private disposed = false;

  /** The session may have been restored already. */
  constructor(readonly session: SessionController) {
    this.appearance = new AppearanceController(session);
    this.legal = new LegalController(session);
    this.drafts = new Drafts(session);
    this.chat = new ChatController(session);
    this.calls = new ChatCallController(this.chat);
    this.push = new PushController(session, () => this.openNotifications(), { calls: this.joinCallDevice() });
  }

  start(): void {
    void OrvikLocale.instance.initialize();
    this.endings.push(
      watchKeyboard(),
      closeWithSession(this.navigator, this.session),
      appLifecycle.addListener(() => {
        if (appLifecycle.state === 'resumed') this.resumed();
      }),
      hostChannel('orvik/life_cycle').listen(({ method }) => appLifecycle.pause(method === 'paused')),
      hostChannel('orvik/links').listen(({ method, args }) => {
        if (method === 'open' && typeof args.link === 'string') this.openLink(args.link);
      }),
    );
  }

  /** Only a native shell rings for calls. Where the build leaves it out, none of its code is there. */
  private joinCallDevice(): CallNotifications | undefined {
    if (!nativeCallsEnabled || !window.orvikHost) return undefined;
    const notifications = new NativeCallNotifications();
    this.calls.held.device = new NativeCallActions(this.chat, this.calls, notifications);
    return notifications;
  }

  private resumed(): void {
    // The device is registered for the session that the refresh has confirmed.
    this.session
      .refreshSession()
      .then(() => this.push.refresh())
      .catch(reportError);
    this.legal.refresh().catch(reportError);
  }

  /** A link that a native shell hands over. Only an invitation to a live, or a plain route, opens anything. */
  private openLink(link: string): void {
    if (!rejectNativeInvitationRoute(link)) void this.navigator.open(link);
  }

  /** After the next frame: the window that a notification brings to the front is still waking up. */
  private openNotifications(): void {
    const { owner } = this.session;
    requestAnimationFrame(() => {
      if (!this.disposed && owner !== undefined && owner === this.session.owner) {
        void this.navigator.open('/notificacoes');
      }
    });
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.endings.splice(0)) end();
    this.calls.dispose();
    this.chat.dispose();
    this.push.dispose();
    this.drafts.dispose();
    this.legal.dispose();
    this.appearance.dispose();
    this.session.dispose();
    this.session.api.close();
  }
}
