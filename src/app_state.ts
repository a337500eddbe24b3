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
import { loadOrReload } from './toolkit/load_with_retry.ts';
import { PageNavigator } from './toolkit/navigator.tsx';
import { ValueNotifier } from './toolkit/notifier.ts';

/**
 * Creates every controller that lives as long as the app. They are notified of a session change in the order of their
 * creation. Controllers that guests don't need are in `MemberControllers`, whose code a first visit doesn't load.
 */
export class OrvikAppState implements AppScopes {
  readonly appearance: AppearanceController;
  readonly legal: LegalController;
  readonly drafts: Drafts;
  readonly member = new ValueNotifier<MemberControllers | undefined>(undefined);
  readonly navigator = new PageNavigator({ generate: generateRoute, parentOf });

  private readonly cleanups: Array<() => void>;
  private memberArrives: Promise<void> | undefined;
  private disposed = false;

  /** The session may be restored already, so this doesn't wait for a change. */
  constructor(readonly session: SessionController) {
    this.appearance = new AppearanceController(session);
    this.legal = new LegalController(session);
    this.drafts = new Drafts(session);
    this.cleanups = [session.subscribe(() => void this.prepareMember())];
    void this.prepareMember();
  }

  start(): void {
    this.cleanups.push(
      watchKeyboard(),
      closeWithSession(this.navigator, this.session),
      signOutWithOtherTabs(this.session),
      appLifecycle.subscribe(() => {
        if (appLifecycle.state === 'resumed') this.resumed();
      }),
      deviceChannel('orvik/life_cycle').listen(({ method }) => appLifecycle.pause(method === 'paused')),
      deviceChannel('orvik/links').listen(({ method, args }) => {
        if (method === 'open' && typeof args.link === 'string') this.openLink(args.link);
      }),
    );
  }

  /**
   * Resolves when the controllers for members are ready, or immediately for guests. A stored session counts as a
   * member, even if it isn't confirmed yet.
   */
  async prepareMember(): Promise<void> {
    if (this.session.mayBeMember) this.memberArrives ??= this.createMember();
    await this.memberArrives;
  }

  private async createMember(): Promise<void> {
    const { createMemberControllers } = await loadOrReload(() => import('./member_controllers.ts'));
    if (!this.disposed) this.member.value = createMemberControllers(this.session, () => this.openNotifications());
  }

  private resumed(): void {
    // Waits until the session is confirmed, because the device is registered for it.
    this.session
      .refreshSession()
      .then(() => this.member.value?.push.refresh())
      .catch(reportError);
    this.legal.refresh().catch(reportError);
  }

  /** Opens a link from a native app, if it is a route or an invitation to a live. */
  private openLink(link: string): void {
    if (!rejectNativeInvitationRoute(link)) void this.navigator.open(link);
  }

  /** Waits for a frame, because a window that a notification brings to the front isn't ready yet. */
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
    for (const end of this.cleanups.splice(0)) end();
    for (const controller of Object.values(this.member.value ?? {}).toReversed()) controller.dispose();
    this.drafts.dispose();
    this.legal.dispose();
    this.appearance.dispose();
    this.session.dispose();
    this.session.api.close();
  }
}
