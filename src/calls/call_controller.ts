import type { ChatController } from '../chat/chat_controller.ts';
import { ApiFailure, connectionFailure, failureText } from '../data/api_failure.ts';
import { readInstant } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { retryOnce } from '../data/retry.ts';
import { randomUuid } from '../data/uuid.ts';
import { runningCall } from '../device/running_call.ts';
import { openTabChannel } from '../device/tab_channel.ts';
import { tr } from '../i18n/locale.ts';
import { MediaCaptureLock } from '../media/capture/capture_lock.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { askBeforeLeaving } from '../toolkit/ask_before_leaving.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logFailure } from '../toolkit/step_log.ts';
import { CallClock } from './call_clock.ts';
import type { WebRtcCallMedia } from './call_media.ts';
import { CallMediaOwner, type CreateCallMedia, captureObstacle, type MediaRelease } from './call_media_owner.ts';
import { CallRequests } from './call_requests.ts';
import { callSwitches } from './call_switches.ts';
import { ChatCall } from './chat_call.ts';

/** Responses after which the user can't continue the call. */
const lostStatuses = [401, 403, 404, 410, 503];

/** The call of the signed-in user, incoming or outgoing. There is at most one, and it goes on whatever page is open. */
export class ChatCallController extends Notifier {
  call: ChatCall | undefined;
  /** The message shown on the call screen, already translated. */
  error: string | undefined;
  /** The user is answering the call or resuming it on this device. */
  accepting = false;
  /** The call is being loaded from the back-end. */
  refreshing = false;

  readonly mediaOwner: CallMediaOwner;
  readonly requests: CallRequests;
  private readonly clock = new CallClock(this);
  /** Makes pending work stale when the call ends, another call replaces it or the user changes. */
  private readonly staleGuard = new StaleGuard();
  private starting = false;
  /** The user has resumed the call here. If that fails, it may still go on on another device. */
  private isResumed = false;
  /** The server's time when the call came to this device. Earlier messages that it is elsewhere are out of date. */
  private cameAt: number | undefined;
  private owner: string | undefined;
  private disposed = false;
  private readonly tabs = openTabChannel('orvik.calls');
  private readonly cleanups: Array<() => void>;

  constructor(
    readonly chat: ChatController,
    createMedia?: CreateCallMedia,
  ) {
    super();
    this.mediaOwner = new CallMediaOwner(chat.api, (media) => this.mediaChanged(media), createMedia);
    this.requests = new CallRequests(chat.api);
    this.owner = chat.session.owner;
    this.tabs.onmessage = ({ data: { id, video } }) => {
      if (this.mediaOwner.ownsCall && id === this.call?.id) this.releaseMedia();
      // Mutes a live in this tab, so that its viewers don't hear the call.
      else this.mediaOwner.releaseOtherMedia(video).catch(logFailure('call: live not muted for a call in another tab'));
    };
    this.cleanups = [
      // Closing or reloading the page ends the call.
      askBeforeLeaving(() => this.isOnThisPage),
      () => this.clock.dispose(),
      () => this.tabs.close(),
      chat.events.subscribe((event) => this.handleEvent(event)),
      chat.subscribe(() => this.followChat()),
      appLifecycle.subscribe(() => this.followApp()),
      this.subscribe(() => {
        runningCall.value = this.busy;
      }),
    ];
    queueMicrotask(() => void this.refresh());
  }

  get media(): WebRtcCallMedia | undefined {
    return this.mediaOwner.media;
  }

  get busy(): boolean {
    return this.starting || (this.call !== undefined && !this.call.isEnded);
  }

  /** This page carries the call and ends it when it is closed. A call that another tab or device carries goes on. */
  get isOnThisPage(): boolean {
    return this.starting || (this.busy && this.mediaOwner.ownsCall);
  }

  get incoming(): boolean {
    return this.call?.status === 'ringing' && this.call.callee.id === this.userId;
  }

  /** The call is active, but not on this page: after a reload, or when another device has answered. */
  get needsResume(): boolean {
    return this.call?.status === 'active' && !this.mediaOwner.ownsCall;
  }

  /** For `CallClock`: redraws the running time. */
  changed(): void {
    this.notify();
  }

  get other() {
    return this.call?.other(this.userId);
  }

  get serverNow(): number {
    return this.clock.now;
  }

  /** Milliseconds since the call was answered. */
  get duration(): number {
    const { acceptedAt, endedAt } = this.call ?? {};
    return acceptedAt === undefined ? 0 : Math.max(0, (endedAt ?? this.serverNow) - acceptedAt);
  }

  get userId(): string | undefined {
    return this.owner === undefined ? undefined : this.chat.session.user?.id;
  }

  /**
   * Registers a function that releases the camera and microphone for a call. It runs at once if a call is active.
   * Returns a function that removes it.
   */
  registerMediaRelease(release: MediaRelease): () => void {
    const { call } = this;
    if (call?.status === 'active' || (call && this.mediaOwner.ownsCall)) {
      release(call.video).catch(logFailure('call: microphone not released'));
    }
    return this.mediaOwner.register(release);
  }

  /**
   * Calls the other user of a conversation. If `wanted` has become false by the time of the response, the call is
   * cancelled. Rejects with the reason if the call can't start.
   */
  async start(conversationId: string, kind: string, wanted = () => true): Promise<void> {
    this.refuseStart(kind);
    this.reset();
    this.starting = true;
    this.notify();
    const isCurrent = this.staleGuard.watch();
    const { owner } = this;
    let id: string | undefined;
    try {
      const body = { conversationId, kind, clientCallId: randomUuid() };
      const { api } = this.chat;
      // The call may have started although the response was lost.
      const response = await retryOnce(api, () => api.request('POST', '/chat/calls', { body }));
      const call = jsonMap(response.call);
      id = jsonText(call.id);
      if (!isCurrent() || !wanted() || !this.allows(kind)) {
        if (id !== undefined && this.owner === owner) void this.requests.finish(id, 'cancel');
        this.forget(id);
        return;
      }
      this.apply(call);
      // Another call may have come in meanwhile.
      if (isCurrent() && this.call && this.call.id === id) await this.startMedia(this.call);
    } catch (error) {
      if (!isCurrent()) return;
      if (id === undefined && (await this.wasCalledMeanwhile(error, isCurrent))) return;
      if (!isCurrent()) return;
      this.error = failureText(error, tr('Não foi possível iniciar a chamada.'));
      if (id !== undefined && this.call?.id === id) void this.end();
      else this.releaseIdleMedia();
      throw error;
    } finally {
      // If this is stale, `discardPendingWork()` has already reset the flag.
      if (isCurrent()) {
        this.starting = false;
        this.notify();
      }
    }
  }

  /** Removes a cancelled call that the socket has already reported. */
  private forget(id: string | undefined): void {
    if (this.call?.id === id) this.call = undefined;
  }

  /**
   * If two users call each other at once, the back-end refuses the second call. That user gets the other's call
   * instead.
   */
  private async wasCalledMeanwhile(error: unknown, isCurrent: () => boolean): Promise<boolean> {
    if (!(error instanceof ApiFailure) || error.status !== 409) return false;
    if (!this.call) {
      const { call } = await this.chat.api.request('GET', '/chat/calls/active').catch((): JsonMap => ({}));
      if (isCurrent() && isJsonMap(call)) this.apply(call);
    }
    return this.call !== undefined && !this.call.isEnded;
  }

  private refuseStart(kind: string): void {
    const obstacle = captureObstacle('start');
    if (obstacle !== undefined) throw connectionFailure(obstacle);
    if (this.busy || this.userId === undefined) {
      throw connectionFailure('Finalize a chamada atual antes de iniciar outra.');
    }
    if (kind !== 'audio' && kind !== 'video') throw connectionFailure('Tipo de chamada inválido.');
    if (!this.allows(kind)) {
      throw connectionFailure('Este tipo de chamada está temporariamente indisponível.');
    }
  }

  private async startMedia(call: ChatCall): Promise<void> {
    this.isResumed = false;
    this.takeOver(call);
    const { canCapture } = this.watchCall(call);
    await this.mediaOwner.prepare(call, canCapture);
    if (!canCapture()) return;
    this.notify();
    if (this.call?.status === 'active') await this.connectMedia();
  }

  /** Answers the call. Never rejects: errors are in `error`. */
  async accept({ notificationEventId }: { notificationEventId?: string } = {}): Promise<void> {
    const { call, owner } = this;
    if (!call || !this.incoming || this.accepting || !this.allows(call.kind)) return;
    if (this.showObstacle('accept')) return;
    const isCurrent = this.beginAccepting();
    this.mediaOwner.ownsCall = false;
    try {
      const event = notificationEventId ? { notificationEventId } : {};
      const response = await retryOnce(this.chat.api, () => this.requests.act(call.id, 'accept', event));
      const answered = jsonMap(response.call);
      if (!isCurrent() || !this.allows(call.kind)) {
        if (this.owner === owner && answered.status === 'active') void this.requests.finish(call.id, 'end');
        if (isCurrent()) this.endHere('cancelled');
        return;
      }
      this.apply(answered);
      if (!isCurrent() || this.call?.status !== 'active') return;
      this.isResumed = false;
      this.takeOver(call);
      await this.connectMedia();
    } catch (error) {
      if (!isCurrent()) return;
      this.error = failureText(error, tr('Não foi possível atender. Confira as permissões.'));
      if (this.call?.status === 'active') void this.end({ unlessElsewhere: true });
      // Without a response, the call keeps ringing, so that the user can answer it when the network is back.
      else if (isFinalRefusal(error)) this.endHere('unavailable');
      // If the back-end has answered it nevertheless, the user resumes it, with the microphone on.
      else callSwitches.write(call.id, { microphoneOn: true, cameraOn: true });
    } finally {
      this.endAccepting(isCurrent);
    }
  }

  /**
   * The user has to leave the seat in an audio room before answering. The call screen offers that, because it covers
   * the room.
   */
  get canLeaveSeat(): boolean {
    return this.incoming && this.error !== undefined && MediaCaptureLock.audioRoomOwner?.leaveSeat !== undefined;
  }

  async leaveSeatAndAccept(): Promise<void> {
    if (this.accepting) return;
    const isCurrent = this.beginAccepting();
    await MediaCaptureLock.audioRoomOwner?.leaveSeat?.().catch(logFailure('call: leaving the seat failed'));
    this.endAccepting(isCurrent);
    if (isCurrent()) await this.accept();
  }

  /** Continues an active call on this device. */
  async resume(): Promise<void> {
    const { call } = this;
    if (!call || !this.needsResume || this.accepting || !this.allows(call.kind)) return;
    if (this.showObstacle('resume')) return;
    const isCurrent = this.beginAccepting();
    try {
      const response = await this.requests.act(call.id, 'heartbeat');
      if (!isCurrent() || !this.allows(call.kind)) return;
      this.apply(jsonMap(response.call));
      if (!isCurrent()) return;
      this.isResumed = true;
      // Microphone and camera start off, because they may be off on the other device. The response to the media offer
      // says which of them were on.
      if (this.call?.isElsewhere || !callSwitches.read(call.id)) {
        callSwitches.write(call.id, { microphoneOn: false, cameraOn: false });
      }
      this.takeOver(call);
      await this.connectMedia();
    } catch (error) {
      if (!isCurrent()) return;
      this.mediaOwner.release();
      this.error = failureText(error, tr('Não foi possível retomar esta chamada.'));
    } finally {
      this.endAccepting(isCurrent);
    }
  }

  /** Shows what occupies the microphone. The call keeps ringing and can be answered later. */
  private showObstacle(step: 'accept' | 'resume'): boolean {
    const obstacle = captureObstacle(step);
    if (obstacle === undefined) return false;
    this.error = tr(obstacle);
    this.notify();
    return true;
  }

  /** From now on this page carries the call. Other tabs are told to release it. */
  private takeOver({ id, video }: ChatCall): void {
    this.mediaOwner.ownsCall = true;
    this.cameAt = undefined;
    this.tabs.postMessage({ id, video });
  }

  private beginAccepting(): () => boolean {
    this.accepting = true;
    this.error = undefined;
    this.notify();
    return this.staleGuard.watch();
  }

  private endAccepting(isCurrent: () => boolean): void {
    if (!isCurrent()) return;
    this.accepting = false;
    this.notify();
  }

  /**
   * Rejects, cancels or ends the call, first on this device and then at the back-end. With `unlessElsewhere`, the call
   * goes on if the user has continued it on another device. This one may not have noticed that while it was offline.
   */
  async end({ unlessElsewhere = this.media?.hasConnected === true } = {}): Promise<void> {
    const { call } = this;
    if (!call || call.isEnded) {
      this.discardPendingWork();
      this.mediaOwner.release();
      this.notify();
      return;
    }
    const [action, outcome] = this.incoming
      ? (['reject', 'rejected'] as const)
      : call.status === 'ringing'
        ? (['cancel', 'cancelled'] as const)
        : (['end', 'ended'] as const);
    this.endHere(outcome);
    const isCurrent = this.staleGuard.watch();
    const response = await this.requests.finish(call.id, action, { unlessElsewhere });
    if (response && isCurrent() && this.call?.id === call.id) this.apply(jsonMap(response.call));
  }

  /** Closes the screen of an ended call. */
  dismiss(): void {
    if (this.busy) return;
    this.call = undefined;
    this.error = undefined;
    this.notify();
  }

  async refresh(): Promise<void> {
    if (this.chat.api.sessionDemo.enabled || this.disposed || this.userId === undefined || this.refreshing) return;
    if (this.isAway || (!this.chat.settings.enabled && !this.busy)) return;
    this.refreshing = true;
    const isCurrent = this.staleGuard.watch();
    const path = this.call && !this.call.isEnded ? encodeURIComponent(this.call.id) : 'active';
    try {
      const { call } = await this.chat.api.request('GET', `/chat/calls/${path}`);
      if (isCurrent() && isJsonMap(call)) this.apply(call);
    } catch (error) {
      const isLost = error instanceof ApiFailure && lostStatuses.includes(error.status);
      if (isCurrent() && this.busy && isLost) {
        this.error = error.message;
        this.endHere('unavailable');
      }
    } finally {
      if (isCurrent()) this.refreshing = false;
    }
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.staleGuard.end();
    for (const end of this.cleanups) end();
    this.mediaOwner.release();
    runningCall.value = false;
    this.mediaOwner.device?.dispose();
    this.clearListeners();
  }

  /** Takes a call's state from any source: socket, response or push. Stale states are ignored. */
  apply(json: JsonMap): void {
    const { userId, call } = this;
    const next = new ChatCall(json);
    if (this.disposed || userId === undefined || next.id === '' || !next.involves(userId)) return;
    const isSame = next.id === call?.id;
    // The user has ended this call. While its screen is open, only the confirmed end still replaces it.
    if (this.requests.hasEnded(next.id) && !(next.isEnded && isSame)) return;
    if (!next.isEnded && this.mediaOwner.device?.hasEnded(next.id)) return;
    // A call can't become active again, and an older revision can't replace a newer one.
    if (isSame && call.isEnded && !next.isEnded) return;
    if (isSame && next.revision > 0 && next.revision < call.revision) return;
    if (!isSame && call && !call.isEnded) return;
    if (!isSame) {
      if (call) this.discardPendingWork();
      this.mediaOwner.release();
      this.error = undefined;
    }
    this.call = next;
    this.clock.sync(next);
    if (next.isEnded) {
      // A message about a lost connection no longer matters. If the call was ended here, its message gives the reason.
      if (!call?.isEnded) this.error = undefined;
      this.discardPendingWork();
      this.mediaOwner.release();
    }
    const isLeft = next.isElsewhere && this.cameAt !== undefined && (readInstant(next.serverTime) ?? 0) > this.cameAt;
    if (isLeft) this.mediaOwner.release();
    this.notify();
    const hasBegun = next.status === 'active' && !(isSame && call.status === 'active');
    if (!next.isEnded && !this.settingsAllow(next.kind)) void this.end();
    else if (next.status === 'active' && this.mediaOwner.ownsCall) void this.connectMedia();
    else if (hasBegun && !this.accepting) {
      // The user talks on another device, probably beside this one. Viewers of a live here must not hear it.
      this.mediaOwner.releaseOtherMedia(false).catch(logFailure('call: live not muted for a call on another device'));
    }
  }

  private async connectMedia(): Promise<void> {
    const { call } = this;
    if (call?.status !== 'active') return;
    const { isCurrent, canCapture } = this.watchCall(call);
    try {
      await this.mediaOwner.connect(call, canCapture);
    } catch (error) {
      if (!isCurrent()) return;
      this.error = failureText(error, tr('Não foi possível conectar a chamada.'));
      if (this.isResumed) this.releaseMedia();
      else void this.end({ unlessElsewhere: true });
    }
  }

  private mediaChanged(media: WebRtcCallMedia): void {
    if (media.hasJoined) this.cameAt ??= this.serverNow;
    if (media.error === undefined) {
      this.notify();
      return;
    }
    // Ending the call, as the message advises, would also end it on the other device.
    this.error = media.isElsewhere ? undefined : media.error;
    if (!media.hasConnected && !media.isElsewhere && !this.isResumed) {
      void this.end({ unlessElsewhere: true });
      return;
    }
    // Connecting has failed, or the user has continued the call on another device. The user can resume it here until
    // the back-end ends it. It may have ended already. An earlier `refresh()` may still hang on the old network.
    this.discardPendingWork();
    this.releaseMedia();
    void this.refresh();
  }

  private releaseMedia(): void {
    this.mediaOwner.release();
    this.notify();
  }

  private handleEvent({ type, call, userId }: JsonMap): void {
    if (this.chat.api.sessionDemo.enabled) return;
    if (type === 'call') {
      this.apply(jsonMap(call));
      this.handOver(jsonMap(call));
    } else if (type === 'block' && this.busy && this.call && userId === this.other?.id) {
      this.error = tr('A chamada foi encerrada por uma alteração de privacidade.');
      void this.end();
    } else if (type === 'ready' || type === 'resync' || type === 'settings') void this.refresh();
  }

  /** Tells the device where the user has continued the call which of microphone and camera were on here. */
  private handOver(call: JsonMap): void {
    const { id, isElsewhere } = new ChatCall(call);
    const switches = isElsewhere && !this.mediaOwner.ownsCall ? callSwitches.take(id) : undefined;
    if (!switches) return;
    this.requests.act(id, 'hand_over', { ...switches }).catch(logFailure('call: switches not handed over'));
  }

  private followChat(): void {
    const { owner } = this.chat.session;
    if (owner !== this.owner) {
      this.owner = owner;
      this.reset();
      this.notify();
      void this.refresh();
    } else if (this.call && !this.call.isEnded && this.chat.loaded && !this.settingsAllow(this.call.kind)) {
      this.error = tr('Esta chamada ficou indisponível.');
      void this.end();
    }
  }

  /** A call goes on while the page is hidden. It ends when the page is closed or the device pauses the app. */
  private followApp(): void {
    if (!this.isAway) void this.refresh();
    else if (this.isOnThisPage && !this.incoming) void this.end({ unlessElsewhere: true });
  }

  get isAway(): boolean {
    return appLifecycle.isSuspended && !this.continuesWhileSuspended;
  }

  /**
   * An audio call that the device shows goes on while the app is paused, since users lock their phones during calls.
   */
  private get continuesWhileSuspended(): boolean {
    const isShown = this.call?.status === 'active' && this.call.id === this.mediaOwner.device?.shownId;
    return isShown && !this.call?.video && appLifecycle.state === 'paused';
  }

  /** Until the settings are loaded, every call is allowed here, because the back-end refuses those that aren't. */
  private settingsAllow(kind: string): boolean {
    const { enabled, audioCalls, videoCalls } = this.chat.settings;
    return !this.chat.loaded || (enabled && (kind === 'video' ? videoCalls : audioCalls));
  }

  private allows(kind: string): boolean {
    return !this.isAway && this.settingsAllow(kind);
  }

  /** Returns checks that become false when this call is over, or when this page no longer carries it. */
  watchCall({ kind }: ChatCall): { isCurrent: () => boolean; canCapture: () => boolean } {
    const isCurrent = this.staleGuard.watch();
    return { isCurrent, canCapture: () => isCurrent() && this.mediaOwner.ownsCall && this.allows(kind) };
  }

  private releaseIdleMedia(): void {
    if (!this.call || this.call.isEnded) this.mediaOwner.release();
  }

  private discardPendingWork(): void {
    this.staleGuard.end();
    this.starting = false;
    this.accepting = false;
    this.refreshing = false;
  }

  private reset(): void {
    this.discardPendingWork();
    this.mediaOwner.release();
    this.call = undefined;
    this.error = undefined;
  }

  /** Ends the call on this device only. The caller makes sure that the back-end learns of it. */
  endHere(reason: string): void {
    this.discardPendingWork();
    this.mediaOwner.release();
    this.call = this.call?.endedHere(reason, this.serverNow);
    this.notify();
  }
}
