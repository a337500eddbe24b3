import type { ChatController } from '../chat/chat_controller.ts';
import { ApiFailure, connectionFailure, failureText } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { randomUuid } from '../data/uuid.ts';
import { runningCall } from '../device/running_call.ts';
import { tr } from '../i18n/locale.ts';
import { MediaCaptureLock } from '../media/capture/capture_lock.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { askBeforeLeaving } from '../toolkit/ask_before_leaving.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logFailure } from '../toolkit/step_log.ts';
import type { WebRtcCallMedia } from './call_media.ts';
import { CallRequests } from './call_requests.ts';
import { ChatCall } from './chat_call.ts';
import { type CreateCallMedia, captureObstacle, HeldCallMedia, type MediaRelease } from './held_call_media.ts';

const heartbeatSeconds = 10;
const refreshSeconds = { connected: 15, disconnected: 4 };
/** The back-end no longer lets this person at the call. */
const lostStatuses = [401, 403, 404, 410, 503];

/** The one call of the signed-in person: it rings, runs and ends here, whatever page is open. */
export class ChatCallController extends Notifier {
  call: ChatCall | undefined;
  /** What to say beside the call, in the person's language. */
  error: string | undefined;
  /** An answer, or taking the call back to this device, is under way. */
  accepting = false;

  readonly held: HeldCallMedia;
  private readonly requests: CallRequests;
  /** Outdated whenever the controller moves on: another call, an end, another person. */
  private readonly moves = new StaleGuard();
  private starting = false;
  private refreshing = false;
  private heartbeatBusy = false;
  private ticks = 0;
  /** The end of the running call about which the back-end was asked once more. */
  private doubted: number | undefined;
  private clockOffset = 0;
  private owner: string | undefined;
  private disposed = false;
  private readonly tabs = new BroadcastChannel('orvik.calls');
  private readonly endings: Array<() => void>;

  constructor(
    private readonly chat: ChatController,
    createMedia?: CreateCallMedia,
  ) {
    super();
    this.held = new HeldCallMedia(chat.api, (media) => this.mediaChanged(media), createMedia);
    this.requests = new CallRequests(chat);
    this.owner = chat.session.owner;
    const timer = setInterval(() => this.tick(), 1_000);
    this.tabs.onmessage = ({ data: { id, video } }) => {
      if (this.held.wanted && id === this.call?.id) this.letGo();
      // The audience of a live in this tab must not hear what is said in the call.
      else this.held.giveWay(video).catch(logFailure('call: not silent for another tab'));
    };
    this.endings = [
      // A page that is closed or loaded anew gives its call up.
      askBeforeLeaving(() => this.carries),
      () => clearInterval(timer),
      () => this.tabs.close(),
      chat.events.listen((event) => this.hear(event)),
      chat.addListener(() => this.followChat()),
      appLifecycle.addListener(() => this.followApp()),
      this.addListener(() => {
        runningCall.value = this.busy;
      }),
    ];
    queueMicrotask(() => void this.refresh());
  }

  get media(): WebRtcCallMedia | undefined {
    return this.held.media;
  }

  get busy(): boolean {
    return this.starting || (this.call !== undefined && !this.call.ended);
  }

  /**
   * The call is this page's to end. One that another tab or device carries goes on when this page is closed, and a page
   * that has slept knows nothing of it.
   */
  private get carries(): boolean {
    return this.starting || (this.busy && this.held.wanted);
  }

  get incoming(): boolean {
    return this.call?.status === 'ringing' && this.call.callee.id === this.userId;
  }

  /** The call runs, but not on this device: after a reload, or when another device answered. */
  get needsResume(): boolean {
    return this.call?.status === 'active' && !this.held.wanted;
  }

  get other() {
    return this.call?.other(this.userId);
  }

  get serverNow(): number {
    return Date.now() + this.clockOffset;
  }

  /** Milliseconds since the answer. */
  get duration(): number {
    const { acceptedAt, endedAt } = this.call ?? {};
    return acceptedAt === undefined ? 0 : Math.max(0, (endedAt ?? this.serverNow) - acceptedAt);
  }

  get userId(): string | undefined {
    return this.owner === undefined ? undefined : this.chat.session.user?.id;
  }

  /** Whoever opens camera or microphone while a call runs has to let go of them at once. */
  registerMediaRelease(release: MediaRelease): () => void {
    const { call } = this;
    if (call?.status === 'active' || (call && this.held.wanted)) {
      release(call.video).catch(logFailure('call: not silent from the start'));
    }
    return this.held.register(release);
  }

  /**
   * Calls the other person of a conversation, unless it turns out too late that this is `wanted` no more. Fails with the
   * reason when that isn't possible.
   */
  async start(conversationId: string, kind: string, wanted = () => true): Promise<void> {
    this.refuseStart(kind);
    this.moveOn();
    this.held.release();
    this.call = undefined;
    this.error = undefined;
    this.starting = true;
    this.notify();
    const unmoved = this.moves.watch();
    const { owner } = this;
    let id: string | undefined;
    try {
      const body = { conversationId, kind, clientCallId: randomUuid() };
      const answer = await this.requests.untilAnswered(() => this.chat.api.request('POST', '/chat/calls', { body }));
      const call = jsonMap(answer.call);
      id = jsonText(call.id);
      if (this.disposed || !unmoved() || !wanted() || !this.allows(kind)) {
        if (id !== undefined && this.owner === owner) void this.requests.finish(id, 'cancel');
        this.forget(id);
        return;
      }
      this.apply(call);
      if (id !== undefined && this.isCurrent(unmoved, id)) await this.carryMedia(unmoved, id);
    } catch (error) {
      if (this.disposed || !unmoved()) return;
      if (id === undefined && (await this.wasCalledMeanwhile(error, unmoved))) return;
      if (!unmoved()) return;
      this.error = failureText(error, tr('Não foi possível iniciar a chamada.'));
      if (id !== undefined && this.isCurrent(unmoved, id)) void this.end();
      else this.releaseIdleMedia();
      throw error;
    } finally {
      // An end outdates everything under way, and has cleared the flag itself.
      if (unmoved()) {
        this.starting = false;
        this.notify();
      }
    }
  }

  /** The back-end may have told of a call before it answered whoever began it. */
  private forget(id: string | undefined): void {
    if (this.call?.id === id) this.call = undefined;
  }

  /** Of two people who call each other at once only one gets through: the other one's call rings instead. */
  private async wasCalledMeanwhile(error: unknown, unmoved: () => boolean): Promise<boolean> {
    if (!(error instanceof ApiFailure) || error.status !== 409) return false;
    if (!this.call) {
      const { call } = await this.chat.api.request('GET', '/chat/calls/active').catch((): JsonMap => ({}));
      if (unmoved() && isJsonMap(call)) this.apply(call);
    }
    return this.call !== undefined && !this.call.ended;
  }

  private refuseStart(kind: string): void {
    const reason =
      captureObstacle('start') ??
      (this.busy || this.userId === undefined
        ? 'Finalize a chamada atual antes de iniciar outra.'
        : kind !== 'audio' && kind !== 'video'
          ? 'Tipo de chamada inválido.'
          : !this.allows(kind)
            ? 'Este tipo de chamada está temporariamente indisponível.'
            : undefined);
    if (reason !== undefined) throw connectionFailure(reason);
  }

  private async carryMedia(unmoved: () => boolean, id: string): Promise<void> {
    this.takeOver(this.call!);
    const canCapture = () => this.canCapture(unmoved, id);
    await this.held.prepare(this.call!, canCapture);
    if (!canCapture()) return;
    this.notify();
    if (this.call?.status === 'active') await this.connectMedia();
  }

  /** Answers. Never fails: what goes wrong stands in `error`. */
  async accept({ notificationEventId }: { notificationEventId?: string } = {}): Promise<void> {
    const { call, owner } = this;
    if (!call || !this.incoming || this.accepting || !this.allows(call.kind)) return;
    if (this.isHeldUp('accept')) return;
    const unmoved = this.beginAccepting();
    this.held.wanted = false;
    const current = () => this.isCurrent(unmoved, call.id);
    try {
      const event = notificationEventId ? { notificationEventId } : {};
      const answer = await this.requests.untilAnswered(() => this.requests.act(call.id, 'accept', event));
      const answered = jsonMap(answer.call);
      if (!current() || !this.allows(call.kind)) {
        if (this.owner === owner && answered.status === 'active') void this.requests.finish(call.id, 'end');
        if (current()) this.endHere('cancelled');
        return;
      }
      this.apply(answered);
      if (!current() || this.call?.status !== 'active') return;
      this.takeOver(call);
      await this.connectMedia();
    } catch (error) {
      if (!current()) return;
      this.error = failureText(error, tr('Não foi possível atender. Confira as permissões.'));
      if (this.call?.status === 'active') void this.end();
      else this.endHere('unavailable');
    } finally {
      this.endAccepting(unmoved);
    }
  }

  /** Whoever wanted to answer from a seat of an audio room can leave it from here: the call lies over the room. */
  get canLeaveSeat(): boolean {
    return this.incoming && this.error !== undefined && MediaCaptureLock.audioRoomOwner?.leaveSeat !== undefined;
  }

  async leaveSeatAndAccept(): Promise<void> {
    if (this.accepting) return;
    const unmoved = this.beginAccepting();
    await MediaCaptureLock.audioRoomOwner?.leaveSeat?.().catch(logFailure('call: seat not left'));
    this.endAccepting(unmoved);
    if (unmoved()) await this.accept();
  }

  /** Takes a running call to this device. */
  async resume(): Promise<void> {
    const { call } = this;
    if (!call || !this.needsResume || this.accepting || !this.allows(call.kind)) return;
    if (this.isHeldUp('resume')) return;
    const unmoved = this.beginAccepting();
    const current = () => this.isCurrent(unmoved, call.id);
    try {
      const answer = await this.requests.act(call.id, 'heartbeat');
      if (!current() || !this.allows(call.kind)) return;
      this.apply(jsonMap(answer.call));
      if (!current()) return;
      this.takeOver(call);
      await this.connectMedia();
    } catch (error) {
      if (!current()) return;
      this.held.release();
      this.error = failureText(error, tr('Não foi possível retomar esta chamada.'));
    } finally {
      this.endAccepting(unmoved);
    }
  }

  /** Says so, and leaves the call as it is: it can be answered as soon as the microphone is free. */
  private isHeldUp(step: 'accept' | 'resume'): boolean {
    const obstacle = captureObstacle(step);
    if (obstacle === undefined) return false;
    this.error = tr(obstacle);
    this.notify();
    return true;
  }

  /** This page carries the call from now on; another tab that did lets go of it. */
  private takeOver({ id, video }: ChatCall): void {
    this.held.wanted = true;
    this.tabs.postMessage({ id, video });
  }

  private beginAccepting(): () => boolean {
    this.accepting = true;
    this.error = undefined;
    this.notify();
    return this.moves.watch();
  }

  private endAccepting(unmoved: () => boolean): void {
    if (!unmoved()) return;
    this.accepting = false;
    this.notify();
  }

  /** Ends, cancels or rejects the call: here at once, then at the back-end. */
  async end(): Promise<void> {
    const { call } = this;
    if (!call || call.ended) {
      this.moveOn();
      this.held.release();
      this.notify();
      return;
    }
    const [action, outcome] = this.incoming
      ? (['reject', 'rejected'] as const)
      : call.status === 'ringing'
        ? (['cancel', 'cancelled'] as const)
        : (['end', 'ended'] as const);
    this.endHere(outcome);
    const unmoved = this.moves.watch();
    const answer = await this.requests.finish(call.id, action);
    if (answer && !this.disposed && unmoved() && this.call?.id === call.id) this.apply(jsonMap(answer.call));
  }

  /** Puts an ended call away. */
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
    const unmoved = this.moves.watch();
    const path = this.call && !this.call.ended ? encodeURIComponent(this.call.id) : 'active';
    try {
      const { call } = await this.chat.api.request('GET', `/chat/calls/${path}`);
      if (!this.disposed && unmoved() && isJsonMap(call)) this.apply(call);
    } catch (error) {
      const isLost = error instanceof ApiFailure && lostStatuses.includes(error.status);
      if (!this.disposed && unmoved() && this.busy && isLost) {
        this.error = error.message;
        this.endHere('unavailable');
      }
    } finally {
      if (unmoved()) this.refreshing = false;
    }
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.moves.end();
    for (const end of this.endings) end();
    this.held.release();
    runningCall.value = false;
    this.held.device?.dispose();
    this.clearListeners();
  }

  /** Every record of a call comes through here, by whatever road. */
  apply(json: JsonMap): void {
    const { userId, call } = this;
    const next = new ChatCall(json);
    if (this.disposed || userId === undefined || next.id === '' || !next.involves(userId)) return;
    const isSame = next.id === call?.id;
    // Nor does the end of a call come up again that its person has ended here and put away.
    if (this.requests.hasEnded(next.id) && !(next.ended && isSame)) return;
    if (!next.ended && this.held.device?.hasEnded(next.id)) return;
    // An ended call doesn't come back to life, and an old record doesn't undo a newer one.
    if (isSame && call.ended && !next.ended) return;
    if (isSame && next.revision > 0 && next.revision < call.revision) return;
    if (!isSame && call && !call.ended) return;
    if (!isSame) {
      if (call) this.moveOn();
      this.held.release();
      this.error = undefined;
    }
    this.call = next;
    if (next.serverTime !== undefined) this.clockOffset = next.serverTime - Date.now();
    if (next.ended) {
      this.moveOn();
      this.held.release();
    }
    this.notify();
    if (!next.ended && !this.settingsAllow(next.kind)) void this.end();
    else if (next.status === 'active' && this.held.wanted) void this.connectMedia();
  }

  private async connectMedia(): Promise<void> {
    const { call } = this;
    if (call?.status !== 'active') return;
    const unmoved = this.moves.watch();
    try {
      await this.held.connect(call, () => this.canCapture(unmoved, call.id));
    } catch (error) {
      if (!this.isCurrent(unmoved, call.id)) return;
      this.error = failureText(error, tr('Não foi possível conectar a chamada.'));
      void this.end();
    }
  }

  private mediaChanged(media: WebRtcCallMedia): void {
    if (media.error === undefined) {
      this.notify();
      return;
    }
    this.error = media.error;
    // Another device of this person may have taken the call, or the network is away: the call can be taken back. When
    // nobody does, the back-end ends it.
    if (media.hasConnected) this.letGo();
    else void this.end();
  }

  private letGo(): void {
    this.held.release();
    this.notify();
  }

  private tick(): void {
    const { call } = this;
    if (this.userId === undefined || this.isAway) return;
    this.ticks++;
    const hasExpired = call?.expiresAt !== undefined && !call.ended && this.serverNow >= call.expiresAt;
    if (hasExpired && (this.incoming || this.carries)) {
      // The other one may have come back at the last moment: the back-end knows.
      if (call.status === 'active' && this.doubted !== call.expiresAt) {
        this.doubted = call.expiresAt;
        void this.refresh();
        return;
      }
      this.error = call.status === 'active' ? tr('A conexão expirou. Inicie uma nova chamada.') : undefined;
      void this.end();
      return;
    }
    if (this.busy) this.notify();
    const interval = this.chat.connected ? refreshSeconds.connected : refreshSeconds.disconnected;
    if (this.ticks % heartbeatSeconds === 0 && call?.status === 'active' && this.held.wanted) void this.heartbeat(call);
    else if (this.ticks % interval === 0) void this.refresh();
  }

  private async heartbeat({ id }: ChatCall): Promise<void> {
    const unmoved = this.moves.watch();
    if (this.heartbeatBusy || !this.canCapture(unmoved, id)) return;
    this.heartbeatBusy = true;
    try {
      const answer = await this.requests.act(id, 'heartbeat');
      if (this.isCurrent(unmoved, id)) this.apply(jsonMap(answer.call));
      if (this.canCapture(unmoved, id)) this.held.device?.touch();
    } catch {
      if (this.isCurrent(unmoved, id)) void this.refresh();
    } finally {
      this.heartbeatBusy = false;
    }
  }

  private hear({ type, call, userId }: JsonMap): void {
    if (this.chat.api.sessionDemo.enabled) return;
    if (type === 'call') this.apply(jsonMap(call));
    else if (type === 'block' && this.busy && this.call && userId === this.other?.id) {
      this.error = tr('A chamada foi encerrada por uma alteração de privacidade.');
      void this.end();
    } else if (type === 'ready' || type === 'resync' || type === 'settings') void this.refresh();
  }

  private followChat(): void {
    const { owner } = this.chat.session;
    if (owner !== this.owner) {
      this.owner = owner;
      this.moveOn();
      this.call = undefined;
      this.error = undefined;
      this.held.release();
      this.notify();
      void this.refresh();
    } else if (this.call && !this.call.ended && this.chat.loaded && !this.settingsAllow(this.call.kind)) {
      this.error = tr('Esta chamada ficou indisponível.');
      void this.end();
    }
  }

  /** A hidden page goes on; only one that is closed, or an app that the device has paused, gives its call up. */
  private followApp(): void {
    if (!this.isAway) void this.refresh();
    else if (this.carries && !this.incoming) void this.end();
  }

  private get isAway(): boolean {
    return appLifecycle.asleep && !this.goesOnAsleep;
  }

  /** People put the phone away while they talk. A closed page has no sound to go on with. */
  private get goesOnAsleep(): boolean {
    const isShown = this.call?.status === 'active' && this.call.id === this.held.device?.shownId;
    return isShown && !this.call?.video && appLifecycle.state === 'paused';
  }

  /** As long as nobody knows, a call rings: the back-end lets only those through that are allowed. */
  private settingsAllow(kind: string): boolean {
    const { enabled, audioCalls, videoCalls } = this.chat.settings;
    return !this.chat.loaded || (enabled && (kind === 'video' ? videoCalls : audioCalls));
  }

  private allows(kind: string): boolean {
    return !this.isAway && this.settingsAllow(kind);
  }

  private isCurrent(unmoved: () => boolean, id: string): boolean {
    return !this.disposed && unmoved() && this.call?.id === id && !this.call.ended;
  }

  private canCapture(unmoved: () => boolean, id: string): boolean {
    return this.isCurrent(unmoved, id) && this.held.wanted && this.allows(this.call!.kind);
  }

  private releaseIdleMedia(): void {
    if (!this.call || this.call.ended) this.held.release();
  }

  private moveOn(): void {
    this.moves.end();
    this.starting = false;
    this.accepting = false;
    this.refreshing = false;
  }

  /** Ends the call on this device; the back-end learns of it by another road. */
  endHere(reason: string): void {
    this.moveOn();
    this.held.release();
    this.call = this.call?.endedHere(reason, this.serverNow);
    this.notify();
  }
}
