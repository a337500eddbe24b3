import { AppearanceController } from './appearance/appearance_controller.ts';
import { deviceChannel } from './device/device_channel.ts';
import type { MemberControllers } from './member_controllers.ts';
import type { AppScopes } from './scopes.tsx';
import { closeWithSession } from './session/close_with_session.ts';
import { Drafts } from './session/drafts.ts';
import { LegalController } from './session/legal/legal_controller.ts';
import { signOutWithOtherTabs } from './session/other_tabs.ts';
import type { SessionController } from './session/session_controller.ts';
import { rejectNativeInvitationRoute } from './shell/incoming_links.ts';
import { parentOf } from './shell/route_table.tsx';
import { generateRoute } from './shell/session_gate.tsx';
import { appLifecycle } from './toolkit/app_lifecycle.ts';
import { watchKeyboard } from './toolkit/keyboard.ts';
import { loadWithRetry } from './toolkit/load_with_retry.ts';
import { PageNavigator } from './toolkit/navigator.tsx';
import { ValueNotifier } from './toolkit/notifier.ts';

/**
 * Owns every controller that lives as long as the app. They hear a session change in the order of their making. What
 * guests can't use belongs to `MemberControllers`: a first visit doesn't wait for its code.
 */
export class OrvikAppState implements AppScopes {
  readonly appearance: AppearanceController;
  readonly legal: LegalController;
  readonly drafts: Drafts;
  readonly member = new ValueNotifier<MemberControllers | undefined>(undefined);
  readonly navigator = new PageNavigator({ generate: generateRoute, parentOf });

  private readonly endings: Array<() => void>;
  private memberArrives: Promise<void> | undefined;
  private disposed = false;

  /** The session may have been restored already. */
  constructor(readonly session: SessionController) {
    this.appearance = new AppearanceController(session);
    this.legal = new LegalController(session);
    this.drafts = new Drafts(session);
    this.endings = [session.addListener(() => void this.prepareMember())];
    void this.prepareMember();
  }

  start(): void {
    this.endings.push(
      watchKeyboard(),
      closeWithSession(this.navigator, this.session),
      signOutWithOtherTabs(this.session),
      appLifecycle.addListener(() => {
        if (appLifecycle.state === 'resumed') this.resumed();
      }),
      deviceChannel('orvik/life_cycle').listen(({ method }) => appLifecycle.pause(method === 'paused')),
      deviceChannel('orvik/links').listen(({ method, args }) => {
        if (method === 'open' && typeof args.link === 'string') this.openLink(args.link);
      }),
    );
  }

  /** Done when whoever is signed in, or about to be found signed in, has what members need; for guests at once. */
  async prepareMember(): Promise<void> {
    if (this.session.mayBeMember) this.memberArrives ??= this.createMember();
    await this.memberArrives;
  }

  private async createMember(): Promise<void> {
    const { createMemberControllers } = await loadWithRetry(() => import('./member_controllers.ts'));
    if (!this.disposed) this.member.value = createMemberControllers(this.session, () => this.openNotifications());
  }

  private resumed(): void {
    // The device is registered for the session that the refresh has confirmed.
    this.session
      .refreshSession()
      .then(() => this.member.value?.push.refresh())
      .catch(reportError);
    this.legal.refresh().catch(reportError);
  }

  /** A link that a native app hands over. Only an invitation to a live, or a plain route, opens anything. */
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
    for (const controller of Object.values(this.member.value ?? {}).toReversed()) controller.dispose();
    this.drafts.dispose();
    this.legal.dispose();
    this.appearance.dispose();
    this.session.dispose();
    this.session.api.close();
  }
}
