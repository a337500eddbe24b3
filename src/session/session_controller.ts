import { ApiFailure, connectionFailure } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap } from '../data/json.ts';
import type { DemoPersona } from '../data/public_demo.ts';
import { tr } from '../i18n/locale.ts';
import type { OrvikUser } from '../people/orvik_user.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../toolkit/step_log.ts';
import { DeletionReceipts, deletionIsConfirmed, sendDeletion } from './deletion/deletion_receipts.ts';
import { RankingAvailability } from './ranking_availability.ts';
import type { SessionApi } from './session_api.ts';
import { AuthOptions } from './sign_in/auth_options.ts';

export type SessionPhase =
  /** The session is being restored. */
  | 'checking'
  | 'anonymous'
  | 'authenticated'
  /** The back-end can't be reached, or refuses this device or account. */
  | 'unavailable';

/**
 * The session and its user. Every new action makes the running ones stale (`generation`): their responses are ignored.
 */
export class SessionController extends Notifier {
  phase: SessionPhase = 'checking';
  user: OrvikUser | undefined;
  /** The user of a session that is still being restored. */
  restoringUser: OrvikUser | undefined;
  authOptions = AuthOptions.initial;
  /** The back-end has put this device or account under review. */
  accessReview = false;
  /** The user has asked for the sign-in page, although guests may look around. */
  loginRequested = false;
  /** A sign-out, demo sign-in or account deletion is running. */
  busy = false;
  /** Run before every sign-out. If a hook fails, the sign-out continues. */
  readonly signOutHooks = new Set<() => Promise<void>>();

  /** Increases with every session action and every change of the user. */
  generation = 0;

  private messageSource: string | undefined;
  private readonly refreshes = new StaleGuard();
  private userRevision = 0;
  private disposed = false;
  private signingOut = false;
  private readonly deletions: DeletionReceipts;
  private readonly rankings: RankingAvailability;

  constructor(readonly api: SessionApi) {
    super();
    this.deletions = new DeletionReceipts(api);
    this.rankings = new RankingAvailability(api, () => this.notify());
    api.onUserFound = (user) => this.userFound(user);
    api.onSessionLost = () => this.sessionLost();
    api.onAccessReview = (message) => this.putUnderReview(message);
  }

  /** The session's message, translated. */
  get message(): string | undefined {
    return this.messageSource === undefined ? undefined : tr(this.messageSource);
  }

  /** Identifies the session. Changes with every sign-in, even of the same user. */
  get owner(): string | undefined {
    return this.phase === 'authenticated' && this.user ? `${this.user.id}:${this.api.sessionGeneration}` : undefined;
  }

  /** Whether a user is signed in, or a stored session is being restored. */
  get mayBeMember(): boolean {
    return this.phase === 'checking' ? this.api.accessToken !== undefined : this.user !== undefined;
  }

  /** The user must complete the profile before using the app. */
  get needsProfile(): boolean {
    const demo = this.api.effectiveDemo;
    return this.user?.profileCompleted === false && (!demo.enabled || demo.canCompleteProfile);
  }

  /** Whether the ranking can be opened; `undefined` until the back-end has responded. */
  get rankingAvailable(): boolean | undefined {
    return this.rankings.available;
  }

  /** The back-end's receipt for the last deleted account, until a user signs in. */
  get deletionReceipt(): JsonMap | undefined {
    return this.deletions.confirmed;
  }

  get isDeletionReceiptSeen(): boolean {
    return this.deletions.isSeen;
  }

  /**
   * Restores the session that is stored on the device. After `patience` milliseconds, the phase is "unavailable", but a
   * late response still restores the session.
   */
  async restore(patience?: number): Promise<void> {
    const isCurrent = this.begin();
    this.phase = 'checking';
    this.restoringUser = undefined;
    this.accessReview = false;
    this.messageSource = undefined;
    this.notify();
    if (patience !== undefined) {
      setTimeout(() => {
        if (!isCurrent() || this.phase !== 'checking') return;
        this.phase = 'unavailable';
        this.notify();
      }, patience);
    }
    try {
      await this.api.initialize();
      // The token is loaded now, so `mayBeMember` may have changed.
      if (isCurrent()) this.notify();
      // Sends all three requests at once. If several fail, the first in this order decides.
      const requests = [this.api.checkAccess(), this.api.authOptions(), this.api.currentUser()] as const;
      void Promise.allSettled(requests);
      await requests[0];
      const options = await requests[1];
      if (!isCurrent()) return;
      this.authOptions = options;
      const user = await requests[2];
      if (!isCurrent()) return;
      this.user = user;
      this.phase = 'authenticated';
    } catch (error) {
      logStep('session: not restored', error);
      if (!isCurrent()) return;
      this.restoreFailed(error);
    }
    this.notify();
  }

  private restoreFailed(error: unknown): void {
    if (!(error instanceof ApiFailure)) {
      this.phase = 'unavailable';
      this.messageSource = 'Não foi possível recuperar sua sessão. Tente novamente.';
      return;
    }
    this.user = undefined;
    this.phase = error.status === 401 ? 'anonymous' : 'unavailable';
    // Set here too, because the client calls `onAccessReview` only if the session has not changed during the request.
    this.accessReview = error.code === 'ACCESS_REVIEW';
    this.messageSource = error.status === 401 ? undefined : error.source;
    if (this.phase === 'anonymous') void this.findLostReceipt();
  }

  /**
   * Loads the options and the user again, for example when the app returns to the foreground. API errors are ignored.
   */
  async refreshSession(): Promise<void> {
    if (this.busy) return;
    const isLatest = this.refreshes.begin();
    const sameSession = this.watchSession();
    const isCurrent = () => sameSession() && isLatest();
    try {
      const options = await this.api.authOptions();
      if (!isCurrent()) return;
      this.authOptions = options;
      this.notify();
      // A listener may have changed the session.
      if (!isCurrent() || this.phase !== 'authenticated') return;
      const revision = this.userRevision;
      const user = await this.api.currentUser();
      if (!isCurrent() || this.phase !== 'authenticated') return;
      const isSamePerson = user.id === this.user?.id;
      // The profile was completed during the request, so this response is stale.
      if (isSamePerson && this.userRevision !== revision) return;
      if (!isSamePerson) this.generation++;
      this.user = user;
      this.notify();
    } catch (error) {
      if (!(error instanceof ApiFailure)) throw error;
    }
  }

  /**
   * Sends one step of signing in. Opens the session if the response contains one; the caller reads any other response.
   */
  async authenticateAction(action: string, body: JsonMap): Promise<JsonMap> {
    const isCurrent = this.begin();
    try {
      const response = await this.api.authAction(action, body);
      if (!isCurrent()) return response;
      if (isJsonMap(response.user)) {
        const user = await this.api.acceptSession(response);
        if (isCurrent()) this.enter(user);
      }
      return response;
    } finally {
      this.endBusy(isCurrent);
    }
  }

  async loginDemo(persona: DemoPersona): Promise<boolean> {
    if (this.busy) return false;
    const isCurrent = this.beginBusy();
    try {
      const user = await this.api.authenticateDemo(persona);
      if (!isCurrent()) return false;
      this.enter(user);
      return true;
    } catch (error) {
      if (isCurrent()) {
        this.messageSource = error instanceof ApiFailure ? error.source : 'Não foi possível entrar. Tente novamente.';
      }
      return false;
    } finally {
      this.endBusy(isCurrent);
    }
  }

  /** Saves name and photo. Without `avatarDataUrl` the photo stays as it is. */
  async completeProfile(displayName: string, avatarDataUrl?: string): Promise<void> {
    const sameSession = this.watchSession();
    const userId = this.user?.id;
    const knownPhoto = this.user?.avatarUrl;
    let user: OrvikUser;
    try {
      user = await this.api.completeProfile(displayName, avatarDataUrl);
    } catch (error) {
      // The profile may be saved although the response was lost. A demonstration would refuse a retry.
      await this.refreshSession();
      const hasPhoto = avatarDataUrl === undefined || this.user?.avatarUrl !== knownPhoto;
      if (sameSession() && this.user?.profileCompleted && this.user.displayName === displayName.trim() && hasPhoto)
        return;
      throw error;
    }
    if (!sameSession() || this.phase !== 'authenticated') return;
    if (this.user?.id !== userId || user.id !== userId) return;
    this.userRevision++;
    this.user = user;
    this.notify();
  }

  async signOut(): Promise<void> {
    if (this.busy) return;
    const isCurrent = this.beginBusy();
    this.signingOut = true;
    const sameSession = this.watchSession();
    try {
      const farewells = [...this.signOutHooks].map((hook) => hook().catch(logFailure('session: sign-out hook failed')));
      // When the page is closed, the hooks' responses no longer arrive, and the session would stay open.
      const pageClosed = new Promise((resolve) => addEventListener('pagehide', resolve, { once: true }));
      await Promise.race([Promise.all(farewells), pageClosed]);
      if (!sameSession()) return;
      const hasEnded = await this.api.logout();
      if (!hasEnded || this.disposed) return;
      this.user = undefined;
      this.phase = 'anonymous';
      if (isCurrent()) this.loginRequested = false;
      else this.notify();
    } catch (error) {
      if (!(error instanceof ApiFailure)) throw error;
      if (isCurrent()) this.messageSource = error.source;
    } finally {
      this.signingOut = false;
      this.endBusy(isCurrent);
    }
  }

  /** Deletes the account. Returns the back-end's confirmation, or `undefined` if the session has changed meanwhile. */
  async deleteAccount(proof: JsonMap, requestId: string): Promise<JsonMap | undefined> {
    if (this.busy || this.phase !== 'authenticated' || !this.user) return undefined;
    const userId = this.user.id;
    const sessionGeneration = this.api.sessionGeneration;
    const request = this.deletions.begin([userId, sessionGeneration, requestId].join(':'), requestId);
    const isCurrent = this.beginBusy();
    const { generation } = this;
    try {
      const response = await sendDeletion(this.api, { ...request, proof });
      // The deletion may have ended the session already, so that a 401 response arrived before the receipt.
      const alreadyDropped = this.wasDroppedSince(generation, sessionGeneration);
      const unchanged = isCurrent() && this.api.sessionGeneration === sessionGeneration && this.user?.id === userId;
      if (this.disposed || (!alreadyDropped && !unchanged)) return undefined;
      if (!deletionIsConfirmed(response, requestId)) {
        throw connectionFailure('O servidor não confirmou a exclusão. Sua sessão foi mantida.');
      }
      const clearing = alreadyDropped ? undefined : this.api.clearSession();
      this.leave();
      this.keepReceipt(response);
      await clearing?.catch(() => {});
      return response;
    } catch (error) {
      this.deletions.failed(request, error);
      throw error;
    } finally {
      this.endBusy(isCurrent);
    }
  }

  browseAsGuest(): void {
    if (!this.authOptions.guestEnabled) return;
    this.loginRequested = false;
    this.deletions.isSeen = true;
    this.clearMessage();
  }

  requestLogin(): void {
    this.loginRequested = true;
    this.clearMessage();
  }

  clearMessage(): void {
    this.messageSource = undefined;
    this.notify();
  }

  refreshRankingAvailability(force = false): Promise<void> {
    return this.rankings.refresh(force);
  }

  dispose(): void {
    this.disposed = true;
    this.generation++;
    this.api.onUserFound = undefined;
    this.api.onSessionLost = undefined;
    this.api.onAccessReview = undefined;
    this.clearListeners();
  }

  private userFound(user: OrvikUser): void {
    if (this.phase !== 'checking') return;
    this.restoringUser = user;
    this.notify();
  }

  private sessionLost(): void {
    // No user was signed in. `restore()` handles this case.
    if (!this.user) return;
    logStep('session: ended by the back-end');
    this.generation++;
    this.leave();
    // The back-end may refuse another request of this session before it responds to the sign-out.
    if (!this.signingOut) this.messageSource = 'Sua sessão terminou. Entre novamente para continuar.';
    this.notify();
    void this.findLostReceipt();
  }

  /**
   * The session may have ended because of a deletion whose response was lost. Then the receipt is shown instead of the
   * message.
   */
  private async findLostReceipt(): Promise<void> {
    const response = await this.deletions.findUnconfirmed();
    if (!response || this.disposed || this.user) return;
    this.messageSource = undefined;
    this.keepReceipt(response);
  }

  private keepReceipt(response: JsonMap): void {
    this.loginRequested = true;
    this.deletions.keep(response);
    this.notify();
  }

  private putUnderReview(message: string): void {
    this.generation++;
    this.leave();
    this.accessReview = true;
    this.phase = 'unavailable';
    this.messageSource = message;
    this.notify();
  }

  private enter(user: OrvikUser): void {
    this.user = user;
    this.deletions.clear();
    this.phase = 'authenticated';
    this.loginRequested = false;
    this.messageSource = undefined;
  }

  private leave(): void {
    this.user = undefined;
    this.phase = 'anonymous';
    this.busy = false;
    this.messageSource = undefined;
  }

  /**
   * Begins an action and makes the running ones stale. Returns a function that tells whether this action is still the
   * latest.
   */
  private begin(): () => boolean {
    const generation = ++this.generation;
    // The stale action won't reset `busy`.
    this.busy = false;
    return () => !this.disposed && this.generation === generation;
  }

  private beginBusy(): () => boolean {
    const isCurrent = this.begin();
    this.busy = true;
    this.messageSource = undefined;
    this.notify();
    return isCurrent;
  }

  private endBusy(isCurrent: () => boolean): void {
    if (!isCurrent()) return;
    this.busy = false;
    this.notify();
  }

  /** Whether the loss of the session is the only change since then. */
  private wasDroppedSince(generation: number, sessionGeneration: number): boolean {
    const onlyTheLoss = this.generation === generation + 1 && this.api.sessionGeneration === sessionGeneration + 1;
    return onlyTheLoss && this.phase === 'anonymous' && !this.user;
  }

  /**
   * Returns a function that tells whether the session is unchanged, both here and in the API client. Doesn't make
   * running actions stale.
   */
  private watchSession(): () => boolean {
    const { generation } = this;
    const { sessionGeneration } = this.api;
    return () => !this.disposed && this.generation === generation && this.api.sessionGeneration === sessionGeneration;
  }
}
