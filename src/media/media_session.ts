import { ApiFailure, connectionFailure } from '../data/api_failure.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { tr } from '../i18n/locale.ts';
import { callAt } from '../toolkit/call_at.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { logFailure, logStep } from '../toolkit/step_log.ts';
import type { LiveMediaConfig } from './media_config.ts';
import type { LiveMediaTransport, MediaConnection, MediaSwitches } from './media_transport.ts';

const renewalLead = 30_000;
const minRenewalDelay = 1_000;
const retryDelay = 3_000;
/**
 * Interruptions shorter than this aren't reported: vendors report every lost connection at once, though the picture may
 * go on.
 */
const unnoticedInterruption = 4_000;

const expired = () => connectionFailure('A autorização do vídeo expirou. Reconecte à sala.');

/**
 * Runs one transport with one authorisation: connects it once, renews the authorisation before it expires, and closes
 * the transport when it is lost.
 */
export class LiveMediaSession extends Notifier {
  closed = false;
  /** Translated. Once set, the session can't recover. */
  authorizationError: string | undefined;

  private cancelRenewal = () => {};
  private stopAwaitingExpiry = () => {};
  private wasConnected = false;
  /** Runs while an interruption isn't reported yet. */
  private interruption: ReturnType<typeof setTimeout> | undefined;
  private started: Promise<void> | undefined;
  private renewing: Promise<void> | undefined;
  private closing: Promise<void> | undefined;
  private transportClosing: Promise<void> | undefined;
  private readonly unsubscribe: () => void;

  constructor(
    public config: LiveMediaConfig,
    readonly transport: LiveMediaTransport,
    /** The server's clock, which decides when an authorisation expires. The device's clock may be hours off. */
    private readonly now: () => number,
    private readonly fetchConfig: () => Promise<LiveMediaConfig>,
  ) {
    super();
    this.unsubscribe = transport.subscribe(() => this.follow());
    transport.requestRenewal = () => void this.renew();
  }

  get state(): MediaConnection {
    if (this.closed) return 'closed';
    if (this.authorizationError !== undefined) return 'failed';
    return this.interruption === undefined ? this.transport.state : 'connected';
  }

  get message(): string | undefined {
    return this.authorizationError ?? this.transport.message;
  }

  get video(): MediaStream | undefined {
    return this.usable ? this.transport.video : undefined;
  }

  private get usable(): boolean {
    return !this.closed && this.authorizationError === undefined;
  }

  start(switches: MediaSwitches): Promise<void> {
    this.started ??= this.connect(switches);
    return this.started;
  }

  private async connect(switches: MediaSwitches): Promise<void> {
    if (this.closed) return;
    const { expiresAt, publisher } = this.config;
    if (expiresAt === undefined || expiresAt <= this.now()) throw expired();
    this.armExpiry();
    await this.transport.connect(this.config, {
      ...switches,
      camera: publisher && switches.camera,
      microphone: publisher && switches.microphone,
    });
    if (!this.usable) return;
    this.armRenewal();
    this.follow();
  }

  private follow(): void {
    const { state, video, output } = this.transport;
    if (state !== 'interrupted') this.forgetInterruption();
    // Without a picture, the user notices the interruption anyway.
    else if (this.wasConnected && (video || output)) {
      this.interruption = setTimeout(() => {
        this.forgetInterruption();
        this.notify();
      }, unnoticedInterruption);
    }
    this.wasConnected = state === 'connected';
    this.notify();
  }

  private forgetInterruption(): void {
    clearTimeout(this.interruption);
    this.interruption = undefined;
  }

  async setMicrophone(on: boolean): Promise<void> {
    await this.ready(on);
    if (!this.closed && this.config.publisher) await this.transport.setMicrophone(on);
  }

  async setCamera(on: boolean): Promise<void> {
    await this.ready(on);
    if (!this.closed && this.config.publisher) await this.transport.setCamera(on);
  }

  async setSound(on: boolean): Promise<void> {
    await this.ready(on);
    if (!this.closed) await this.transport.setSound(on);
  }

  private async ready(on: boolean): Promise<void> {
    await this.started;
    // Without an authorisation the transport is closed, so switching off succeeds. A call waits for that.
    if (on && this.authorizationError !== undefined) throw connectionFailure(this.authorizationError);
  }

  /** Never rejects. An error shows in `authorizationError`. */
  renew(): Promise<void> {
    this.renewing ??= this.runRenewal().finally(() => {
      this.renewing = undefined;
    });
    return this.renewing;
  }

  private async runRenewal(): Promise<void> {
    if (!this.usable) return;
    try {
      const next = await this.fetchConfig().catch((error) => {
        if (error instanceof ApiFailure && !isFinalRefusal(error)) return undefined;
        throw error;
      });
      if (!this.usable) return;
      if (!next) {
        // The response was lost. Retries until the authorisation expires, because the network may come back.
        this.renewAfter(retryDelay);
        return;
      }
      if (!this.config.sameSession(next) || next.expiresAt === undefined || next.expiresAt <= this.now()) {
        throw connectionFailure('A autorização desta transmissão mudou. Reconecte à sala.');
      }
      await this.transport.renew(next);
      if (!this.usable) return;
      this.config = next;
      this.armRenewal();
    } catch (error) {
      logStep('media session: not renewed', error);
      this.failAuthorization(
        error instanceof ApiFailure
          ? error.message
          : tr('Não foi possível renovar o acesso ao vídeo. Reconecte à sala.'),
      );
    }
  }

  private armRenewal(): void {
    const { expiresAt } = this.config;
    if (!this.usable || expiresAt === undefined) return;
    this.armExpiry();
    this.renewAfter(Math.max(expiresAt - this.now() - renewalLead, minRenewalDelay));
  }

  /** Doesn't wait for the server's clock, because a late response sets that back for a while. */
  private renewAfter(delay: number): void {
    const now = () => performance.now();
    this.cancelRenewal();
    this.cancelRenewal = callAt(now() + delay, () => void this.renew(), now);
  }

  private armExpiry(): void {
    this.stopAwaitingExpiry();
    const { expiresAt } = this.config;
    if (!this.usable || expiresAt === undefined) return;
    this.stopAwaitingExpiry = callAt(expiresAt, () => this.failAuthorization(expired().message), this.now);
  }

  private failAuthorization(text: string): void {
    if (!this.usable) return;
    this.authorizationError = text;
    this.stopRenewing();
    this.notify();
    void this.closeTransport();
  }

  private stopRenewing(): void {
    this.cancelRenewal();
    this.stopAwaitingExpiry();
    this.transport.requestRenewal = undefined;
  }

  private closeTransport(): Promise<void> {
    this.transportClosing ??= this.transport.close().catch(logFailure('media session: not closed'));
    return this.transportClosing;
  }

  /** Closes the transport. Listeners aren't notified any more. */
  close(): Promise<void> {
    if (!this.closing) {
      this.closed = true;
      this.stopRenewing();
      this.forgetInterruption();
      this.unsubscribe();
      this.clearListeners();
      this.closing = this.closeTransport();
    }
    return this.closing;
  }
}
