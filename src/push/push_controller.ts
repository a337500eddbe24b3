import { isJsonMap, type JsonMap, jsonMap } from '../data/json.ts';
import { withTimeout } from '../device/timeout.ts';
import { OrvikLocale } from '../i18n/locale.ts';
import type { SessionController } from '../session/session_controller.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { RecentIds } from '../toolkit/recent_ids.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logStep } from '../toolkit/step_log.ts';
import { type CallNotifications, noCallNotifications } from './push_calls.ts';
import { FcmPushGateway, type PushGateway } from './push_gateway.ts';
import { pushInstallationId } from './push_installation.ts';
import { isCallPush, isOrvikPush } from './push_message.ts';
import { pushEnabled } from './push_settings.ts';

export type PushPhase =
  /** Reading the permission and the token. */
  | 'checking'
  /** The user hasn't been asked for permission yet. */
  | 'available'
  /** The user has blocked notifications. */
  | 'denied'
  | 'registered'
  /** Pushes can't be used now, for example after an error. */
  | 'unavailable'
  /** The back-end has disabled pushes, or no user is signed in. */
  | 'disabled';

interface PushParts {
  enabled?: boolean;
  gateway?: PushGateway;
  installationId?: () => Promise<string>;
  calls?: CallNotifications;
}

/** The back-end uses this platform for native apps and for browsers. */
const platform = 'android';
const requestTimeout = 10_000;
/** Signing out waits no longer than this for the push registration to be removed. */
const signOutTimeout = 4000;

/**
 * Registers the device for pushes and handles those that arrive. A registration belongs to one session; work that was
 * started for another session stops after its next wait.
 */
export class PushController extends Notifier {
  phase: PushPhase = 'disabled';
  /** The number of pushes about notifications that have arrived while the app was visible. */
  receivedPushes = 0;

  /** The session that owns the registration, or `undefined` after signing out. */
  private owner: string | undefined;
  private installationId: string | undefined;
  private registeredToken: string | undefined;
  private registration: JsonMap | undefined;
  /** The back-end's settings for call pushes. */
  private callOptions: JsonMap = {};
  private gatewayStarted = false;
  private disposed = false;

  private readonly work = new StaleGuard();
  /** Keeps registrations and removals from overlapping. */
  private readonly queue = new SerialQueue();
  private readonly openedIds = new RecentIds(64);
  private gatewayUnsubscribers: Array<() => void> = [];
  private unsubscribeFromCalls: (() => void) | undefined;
  private readonly cleanups: Array<() => void>;

  private readonly enabled: boolean;
  private readonly gateway: PushGateway;
  private readonly loadInstallationId: () => Promise<string>;
  private readonly calls: CallNotifications;

  constructor(
    private readonly session: SessionController,
    private readonly onOpenNotifications: () => void,
    parts: PushParts = {},
  ) {
    super();
    this.enabled = parts.enabled ?? pushEnabled;
    this.gateway = parts.gateway ?? new FcmPushGateway();
    this.loadInstallationId = parts.installationId ?? pushInstallationId;
    this.calls = parts.calls ?? noCallNotifications;
    let { code } = OrvikLocale.instance;
    this.cleanups = [
      session.subscribe(() => this.sessionChanged()),
      // When the language changes, the service worker gets its text in the new language. It shows pushes while the app
      // is closed.
      OrvikLocale.instance.subscribe(() => {
        if (code === OrvikLocale.instance.code) return;
        code = OrvikLocale.instance.code;
        void this.refresh();
      }),
    ];
    session.signOutHooks.add(this.detachBeforeSignOut);
    queueMicrotask(() => this.sessionChanged());
  }

  /** Updates the registration. Never rejects. */
  async refresh(requestPermission = false): Promise<void> {
    const isCurrent = this.watch();
    if (!isCurrent()) return;
    if (requestPermission) {
      // Outside the queue, because a sign-out must not wait until the user has answered the prompt.
      await this.gateway.permission(true).catch(() => {});
    }
    await this.enqueue(async () => {
      if (isCurrent()) await this.start(isCurrent);
    });
  }

  /** Removes the registration while the session can still do so. Never rejects. */
  readonly detachBeforeSignOut = async (): Promise<void> => {
    const { api, owner } = this.session;
    const { installationId } = this;
    this.changeOwner(undefined);
    void this.calls.clear();
    this.stopGatewayListeners();
    this.enter('disabled');
    const leaving = this.enqueue(async () => {
      if (installationId !== undefined && this.session.owner === owner) {
        // `keepalive`, because this device would otherwise keep receiving the user's pushes if the page is closed now.
        await api.request('DELETE', devicePath(installationId), { keepalive: true }).catch(() => {});
      }
      await this.disable();
    });
    await withTimeout(leaving, signOutTimeout).catch(() => {});
  };

  dispose(): void {
    this.disposed = true;
    this.changeOwner(undefined);
    for (const end of this.cleanups) end();
    this.session.signOutHooks.delete(this.detachBeforeSignOut);
    this.stopGatewayListeners();
    this.unsubscribeFromCalls?.();
    void this.enqueue(() => this.disable());
    this.clearListeners();
  }

  private sessionChanged(): void {
    if (!this.enabled || this.disposed) return;
    const { owner } = this.session;
    if (owner === this.owner) return;
    // During a sign-out the session still exists, but must not register again. If the sign-out fails, it does.
    if (this.owner === undefined && this.session.busy) return;
    this.changeOwner(owner);
    if (owner !== undefined) {
      void this.refresh();
      return;
    }
    this.stopGatewayListeners();
    this.enter('disabled');
    void this.enqueue(() => this.disable());
  }

  private async start(isCurrent: () => boolean): Promise<void> {
    try {
      const response = await this.session.api.request('GET', '/push/options', { auth: false });
      if (!isCurrent()) return;
      const options = jsonMap(response[platform]);
      if (response.enabled !== true || options.enabled !== true || options.ready !== true) {
        if (this.registeredToken !== undefined) await this.deleteBinding(isCurrent);
        return await this.withdraw('disabled', isCurrent);
      }
      if (options.provider !== 'fcm') return await this.withdraw('unavailable', isCurrent);
      this.callOptions = jsonMap(jsonMap(response.calls)[platform]);
      this.unsubscribeFromCalls ??= this.calls.listen((event) => {
        if (event.type === 'token') void this.refresh();
      });
      this.installationId = await withTimeout(this.loadInstallationId(), requestTimeout);
      if (!isCurrent()) return;
      await this.openGateway(options, isCurrent);
      if (isCurrent()) await this.register(options, isCurrent);
    } catch (error) {
      logStep('push: start failed', error);
      await this.disable();
      if (isCurrent()) this.enter('unavailable');
    }
  }

  private async openGateway(options: JsonMap, isCurrent: () => boolean): Promise<void> {
    this.stopGatewayListeners();
    this.gatewayStarted = true;
    await withTimeout(this.gateway.initialize(options), requestTimeout);
    if (!isCurrent()) return this.disable();
    this.gatewayUnsubscribers = [
      this.gateway.tokenChanges.listen(() => {
        if (isCurrent()) void this.refresh();
      }),
      this.gateway.messages.listen((data) => this.receive(data, isCurrent)),
      this.gateway.opened.listen((data) => this.open(data, isCurrent)),
    ];
  }

  private async register(options: JsonMap, isCurrent: () => boolean): Promise<void> {
    try {
      this.enter('checking');
      const permission = await withTimeout(this.gateway.permission(false), requestTimeout);
      if (!isCurrent()) return;
      if (permission !== 'allowed') {
        if (this.registeredToken !== undefined) await this.deleteBinding(isCurrent);
        if (isCurrent()) this.enter(permission === 'denied' ? 'denied' : 'available');
        return;
      }
      const token = await withTimeout(this.gateway.token(), requestTimeout);
      if (!isCurrent()) return;
      if (!token) return this.enter('unavailable');
      await this.registerToken(token, options, isCurrent);
      if (isCurrent()) this.enter('registered');
    } catch (error) {
      logStep('push: registration failed', error);
      if (isCurrent()) this.enter('unavailable');
    }
  }

  private async registerToken(token: string, options: JsonMap, isCurrent: () => boolean): Promise<void> {
    const { installationId } = this;
    const { api } = this.session;
    if (token !== this.registeredToken) {
      const registration = await api.request('POST', '/push/devices', {
        body: { installationId, platform, provider: options.provider, token },
      });
      if (!isCurrent()) return;
      this.registration = registration;
      this.registeredToken = token;
    }
    const { registration } = this;
    if (!registration || installationId === undefined) return;
    await this.calls.registered({
      api,
      options: this.callOptions,
      isCurrent,
      installationId,
      platform,
      registration,
    });
  }

  private async deleteBinding(isCurrent: () => boolean): Promise<void> {
    if (!isCurrent() || this.installationId === undefined) return;
    await this.session.api.request('DELETE', devicePath(this.installationId));
    await this.calls.clear();
    if (isCurrent()) this.registeredToken = undefined;
  }

  private async withdraw(phase: PushPhase, isCurrent: () => boolean): Promise<void> {
    this.stopGatewayListeners();
    await this.disable();
    if (isCurrent()) this.enter(phase);
  }

  private async disable(): Promise<void> {
    await this.calls.clear();
    if (!this.gatewayStarted) return;
    await withTimeout(this.gateway.disable(), requestTimeout).catch(() => {});
    this.gatewayStarted = false;
  }

  private receive(data: JsonMap, isCurrent: () => boolean): void {
    if (!isCurrent() || !isJsonMap(data)) return;
    if (isCallPush(data)) void this.calls.receive(data);
    if (!isOrvikPush(data)) return;
    this.receivedPushes++;
    this.notify();
  }

  private open(data: JsonMap, isCurrent: () => boolean): void {
    if (isCurrent() && isJsonMap(data) && isOrvikPush(data) && this.openedIds.add(data.notificationId)) {
      this.onOpenNotifications();
    }
  }

  private changeOwner(owner: string | undefined): void {
    this.owner = owner;
    this.work.end();
    this.registeredToken = undefined;
    this.registration = undefined;
  }

  /** Returns a check that is false once the session has changed. */
  private watch(): () => boolean {
    const isLatest = this.work.watch();
    return () => !this.disposed && isLatest() && this.owner !== undefined && this.owner === this.session.owner;
  }

  private enqueue(task: () => Promise<void>): Promise<void> {
    return this.queue.run(task).catch(() => {});
  }

  private stopGatewayListeners(): void {
    for (const stop of this.gatewayUnsubscribers.splice(0)) stop();
  }

  private enter(phase: PushPhase): void {
    this.phase = phase;
    if (!this.disposed) this.notify();
  }
}

function devicePath(installationId: string): string {
  return `/push/devices/${encodeURIComponent(installationId)}`;
}
