import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../../data/json.ts';
import type { SocketChannel } from '../../data/reconnecting_socket.ts';
import { isFinalRefusal, isGone } from '../../data/refusal.ts';
import { ServerClock } from '../../data/server_clock.ts';
import { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import { tr } from '../../i18n/locale.ts';
import { SvipArrivalQueue } from '../../svip/arrivals/arrival_queue.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { RoomChat } from '../chat/room_chat.ts';
import { GiftCatalog } from '../gifts/gift_catalog.ts';
import { GiftSending } from '../gifts/gift_sending.ts';
import { LiveLikeEffectFeed } from '../likes/hearts/live_like_effects.ts';
import { LikeSending } from '../likes/like_sending.ts';
import { GoingLive } from '../start/going_live.ts';
import { type LivePhase, nextPhases } from './live_phase.ts';
import { LiveRoom } from './live_room.ts';
import { Reconnecting } from './reconnecting.ts';
import { RoomEnding } from './room_ending.ts';
import { RoomFacts } from './room_facts.ts';
import { type RoomFeatures, roomFeatures } from './room_features.ts';
import { RoomMedia } from './room_media.ts';
import { RoomSocket } from './room_socket.ts';
import { RoomSync } from './room_sync.ts';
import { SupportersAndFollowing } from './supporters_and_following.ts';
import { lostRoom, unendedRoom } from './unended_room.ts';

/** Returns false once a newer join has begun or the live was closed: what was awaited is stale then. */
export type StillCurrent = () => boolean;

/** The result of a successful join. */
export interface JoinedRoom {
  readonly roomId: string;
  readonly peerId: string;
  /** The complete response. `RoomMedia` reads "media", "iceServers" and "live.mediaProvider" from it. */
  readonly response: JsonMap;
  readonly isCurrent: StillCurrent;
}

/** What the caller already knows about a live that it opens. */
export interface KnownLive {
  /** The response of `GET /lives/:id`, if it was requested before. */
  response?: Promise<JsonMap>;
  hostId?: string;
}

/** Dependencies that tests and `LiveHeadStart` replace. */
export interface LiveSources {
  createMedia(controller: LiveController): RoomMedia;
  openSocket(address: string): SocketChannel;
}

const deviceSources: LiveSources = {
  createMedia: (controller) => new RoomMedia(controller),
  openSocket: (address) => new WebSocket(address),
};

/**
 * A live that the user watches or hosts. This class joins, leaves and reconnects, owns the `phase`, and tells
 * asynchronous work whether its join is still current. Everything else (chat, media, gifts…) is in its members, which
 * the screens use directly. The members call `notify()` after they have changed something.
 */
export class LiveController extends Notifier {
  /** `GoingLive` sets it to the live that it has created, and clears it when the start fails. */
  room: LiveRoom | undefined;
  /** This user broadcasts the room. */
  isHosting = false;
  /** Set from the join response until `leavePeer()`. */
  peerId: string | undefined;
  closed = false;
  disposed = false;
  readonly features: RoomFeatures;

  readonly media: RoomMedia;
  readonly giftPlayback = new GiftPlaybackQueue(() => void this.sync.refresh());
  readonly svipArrivals = new SvipArrivalQueue(this.giftPlayback, () => this.serverNow);
  readonly chat = new RoomChat(this);
  readonly likeEffects = new LiveLikeEffectFeed();
  readonly likeSending = new LikeSending(this);
  readonly social = new SupportersAndFollowing(this);
  readonly giftCatalog = new GiftCatalog(this);
  readonly facts = new RoomFacts(this);
  readonly ending = new RoomEnding(this);
  readonly sync = new RoomSync(this);
  readonly publishing = new GoingLive(this);
  readonly giftSending: GiftSending;
  private readonly socket: RoomSocket;
  private readonly recovery = new Reconnecting(this);

  /** The id given to `watch`. */
  private liveId: string | undefined;
  private currentPhase: LivePhase = 'preparing';
  private phaseMessage: string | undefined;
  private readonly serverClock = new ServerClock();
  private readonly joins = new StaleGuard();
  private rejoining: StillCurrent | undefined;
  private leftWithPage = false;
  private closing: Promise<void> | undefined;
  private unsubscribe: (() => void) | undefined;

  constructor(
    readonly api: OrvikApi,
    readonly userId: string,
    sources: Partial<LiveSources> = {},
  ) {
    super();
    const { createMedia, openSocket } = { ...deviceSources, ...sources };
    this.media = createMedia(this);
    // Created here, because they read `api` and `userId`, which aren't set yet when fields are initialised.
    this.giftSending = new GiftSending(this);
    this.socket = new RoomSocket(this, openSocket);
    this.features = roomFeatures(this);
  }

  get phase(): LivePhase {
    return this.currentPhase;
  }

  /** An error of camera or microphone, which is shown for a few seconds, or else the text of the phase. */
  get statusMessage(): string | undefined {
    return this.media.deviceMessage ?? this.phaseMessage;
  }

  /**
   * Changes the phase, and the translated text that is shown with it, such as the reason of a failure. Ignores changes
   * that `nextPhases` doesn't allow, such as an error that arrives after the live has ended.
   */
  changePhase(phase: LivePhase, message?: string): void {
    const isSame = phase === this.phase;
    if (isSame && message === this.phaseMessage) return;
    const isAllowed = isSame || nextPhases[this.phase].includes(phase);
    if (!isSame) logStep(isAllowed ? `live: ${phase}` : `live: ${phase} ignored after ${this.phase}`);
    if (!isAllowed) return;
    this.phaseMessage = message;
    this.media.deviceMessage = undefined;
    if (isSame) return;
    this.currentPhase = phase;
    this.recovery.phaseChanged(phase);
    if (phase === 'ended') void this.giftSending.liveEnded();
  }

  /** Neither closed nor disposed. */
  get isOpen(): boolean {
    return !this.closed && !this.disposed;
  }

  /** Neither left nor ended. */
  get isRunning(): boolean {
    return this.isOpen && this.phase !== 'ended';
  }

  /** The server's time in milliseconds. The device's own time until the first response. */
  get serverNow(): number {
    return this.serverClock.now ?? Date.now();
  }

  /** Updates `serverNow` from the "serverTime" of a response that has just arrived. */
  syncClock(serverTime: unknown): void {
    this.serverClock.sync(serverTime);
  }

  /**
   * The user broadcasts from this tab, not from another tab or device. Only then can they switch camera and microphone.
   */
  get isSentFromHere(): boolean {
    return this.leavingEndsLive && this.peerId !== undefined;
  }

  /** Hosts must confirm before they leave, because the live ends for everybody. */
  get leavingEndsLive(): boolean {
    return this.isRunning && this.isHosting && !this.ending.pending;
  }

  /** The user watches another host's live, so the buttons to follow and to like are shown. */
  get watchesSomebody(): boolean {
    return !this.isHosting && this.room !== undefined && this.room.host.id !== this.userId;
  }

  get reconnecting(): boolean {
    return this.rejoining?.() ?? false;
  }

  /**
   * Asynchronous methods call this before their first `await`, and the returned check after each one. When it returns
   * false, they release what the `await` returned (a stream, a peer connection, a peer id) and stop.
   */
  currentJoin(): StillCurrent {
    return this.whileOpen(this.joins.watch());
  }

  /** Makes every earlier `currentJoin()` return false. Returns the check for the work that follows. */
  invalidateJoins(): StillCurrent {
    return this.whileOpen(this.joins.begin());
  }

  override notify(): void {
    if (!this.disposed) super.notify();
  }

  /** The message of an `ApiFailure`, a fixed text for timeouts, else the fallback. */
  failureMessage(error: unknown, fallback: string): string {
    if (error instanceof ApiFailure) return error.message;
    const timedOut = error instanceof Error && error.name === 'TimeoutError';
    return timedOut ? tr('A conexão com o vídeo demorou demais. Confira sua rede e tente novamente.') : fallback;
  }

  /** Joins a live as a viewer (or as the host of a screen live that runs on another device). */
  async watch(liveId: string, known?: KnownLive): Promise<void> {
    if (!this.isOpen) return;
    this.liveId = liveId;
    const isCurrent = this.invalidateJoins();
    this.recovery.reset();
    this.recovery.start();
    this.chat.visit(liveId);
    this.giftSending.visit(liveId);
    this.forgetGifts();
    if (this.peerId !== undefined) await this.leavePeer();
    if (isCurrent()) await this.enter(liveId, isCurrent, known);
  }

  /**
   * Joins the same live again after a lost connection. Unlike `watch()`, keeps the chat history. Does nothing once the
   * live has ended.
   */
  async reconnect(): Promise<void> {
    const isSentElsewhere = this.isHosting && this.peerId === undefined;
    if (!this.isOpen || isSentElsewhere || this.reconnecting || this.phase === 'ended' || this.room?.ended) return;
    if (this.room?.audioOnly) return this.features.seats.rejoin();
    const roomId = this.room?.id ?? (this.phase === 'failed' ? this.liveId : undefined);
    if (this.isHosting || roomId === undefined) return;
    const isCurrent = this.invalidateJoins();
    this.rejoining = isCurrent;
    this.forgetGifts();
    await this.leavePeer();
    if (isCurrent()) await this.enter(roomId, isCurrent);
    if (this.rejoining === isCurrent) this.rejoining = undefined;
  }

  private async enter(liveId: string, isCurrent: StillCurrent, known: KnownLive = {}): Promise<void> {
    this.changePhase('connecting');
    this.notify();
    // Viewers join in parallel with loading the live. Hosts must not: joining would replace their broadcast from
    // another tab or device.
    const isGuest = known.hostId !== undefined && known.hostId !== this.userId;
    let joining = isGuest ? this.requestJoin(liveId) : undefined;
    joining?.catch(() => {});
    try {
      const asked = known.response ?? this.api.request('GET', `/lives/${encodeURIComponent(liveId)}`);
      this.media.warmUp();
      const { live } = await asked;
      if (!isCurrent()) return;
      this.room = new LiveRoom(jsonMap(live));
      this.isHosting = this.room.host.id === this.userId && !this.room.screenContent;
      if (this.room.ended || this.isHosting) return await this.stayOutside(this.room, isCurrent);
      // From here on, `joinAndConnect` releases the peer of an overtaken join. Until then, `finally` does.
      const taken = joining;
      joining = undefined;
      await this.joinAndConnect(taken);
    } catch (error) {
      if (!isCurrent()) return;
      logStep('live: not joined', error);
      if (isGone(error)) return await this.ending.accept();
      if (isFinalRefusal(error)) this.recovery.giveUp();
      this.changePhase('failed', this.failureMessage(error, tr('Não foi possível entrar na live. Tente novamente.')));
      this.notify();
      await this.leavePeer();
      this.notify();
    } finally {
      joining?.then(({ peerId }) => this.releasePeer(liveId, String(peerId))).catch(() => {});
    }
  }

  /** Shows that a live has ended, or why its own host can't join it here. */
  private async stayOutside(room: LiveRoom, isCurrent: StillCurrent): Promise<void> {
    // The host has already ended this live, but the back-end hasn't confirmed it.
    if (!room.ended && unendedRoom.read(this.userId) === room.id) return this.ending.request();
    if (room.ended) this.changePhase('ended');
    else if (lostRoom.read() === room.id) {
      this.changePhase('failed', tr('A transmissão foi interrompida. Encerre esta sala e prepare uma nova.'));
    } else {
      const reason = tr('Esta live está transmitindo em outra sessão. Encerre-a antes de começar uma nova.');
      this.changePhase('failed', reason);
    }
    this.notify();
    await this.dropPeer();
    if (!room.ended) void this.ending.awaitElsewhere(room.id, isCurrent);
  }

  private requestJoin(liveId: string): Promise<JsonMap> {
    return this.api.request('POST', `/lives/${encodeURIComponent(liveId)}/join`, { body: {} });
  }

  /**
   * Joins the live in `room`, connects its media and starts syncing. Rejects when a step fails; the caller then changes
   * the phase.
   */
  async joinAndConnect(joining?: Promise<JsonMap>): Promise<void> {
    const { room } = this;
    if (!room) return;
    const isCurrent = this.currentJoin();
    this.chat.visitIfOther(room.id);
    this.giftSending.visit(room.id);
    this.facts.holdOwnArrival(undefined);
    this.unsubscribe ??= appLifecycle.subscribe(() => this.followApp());
    this.recovery.start();
    this.changePhase('connecting');
    this.notify();

    const response = await (joining ?? this.requestJoin(room.id));
    const { peerId } = response;
    if (typeof peerId !== 'string') throw new TypeError('peerId must be text');
    if (!isCurrent()) return this.releasePeer(room.id, peerId);
    this.peerId = peerId;
    this.handleJoinResponse(room, response);
    await this.media.open({ roomId: room.id, peerId, response, isCurrent });
  }

  private handleJoinResponse(room: LiveRoom, response: JsonMap): void {
    this.syncClock(response.serverTime);
    this.likeEffects.reset({ roomId: room.id, after: response.likeAfter });
    this.chat.admit(response.chatAfter);
    this.facts.holdOwnArrival(response.arrival);
    if (isJsonMap(response.live)) this.room = new LiveRoom(response.live);
    const { audioOnly, host } = this.room!;
    this.isHosting = audioOnly ? host.id === this.userId : response.role === 'publisher';
  }

  /** Starts heartbeats, polls and the socket once the media are set up. Never rejects. */
  async startRoomSync(isCurrent: StillCurrent): Promise<void> {
    const isLive = () => isCurrent() && this.phase !== 'ended' && !this.room?.ended;
    if (!isLive()) return;
    this.media.watchConnecting();
    await this.sync.start();
    if (!isLive()) return;
    this.facts.showOwnArrival();
    void this.socket.connect();
  }

  /** Stops automatic reconnecting. The user can still reconnect with the button. */
  stopReconnecting(): void {
    this.recovery.giveUp();
  }

  /** Fetches missed events at once when the network returns during a live. */
  fetchMissedEvents(): void {
    if (this.peerId === undefined || this.ending.pending) return;
    this.socket.connectNow();
    void this.sync.refresh({ heartbeat: true });
  }

  /**
   * Rejoins if `failure` means that the back-end has dropped this peer. Returns false if it means something else, or if
   * the user hosts a video live, which can't be rejoined.
   */
  async recoverPeer(failure: ApiFailure): Promise<boolean> {
    const expired = failure.code === 'LIVE_PEER_EXPIRED';
    const { seats } = this.features;
    if (this.room?.audioOnly) {
      if (!(expired || seats.canRecover(failure))) return false;
      await seats.rejoin().catch(logFailure('audio room: not joined again'));
      return true;
    }
    if (!expired || this.isHosting) return false;
    await this.reconnect();
    return true;
  }

  /** Closes the media connection, the socket and all else that belongs to the peer. The camera preview stays on. */
  async dropPeer(): Promise<void> {
    this.likeSending.cancel();
    this.likeEffects.reset();
    this.features.battles.stop();
    this.features.hostPhotoChecks.stop();
    this.socket.disconnect();
    await Promise.allSettled([this.features.seats.drop(), this.media.drop()]);
  }

  /** Stops syncing, drops the peer and tells the back-end, without waiting for the response. */
  async leavePeer(): Promise<void> {
    this.sync.stop();
    const { peerId, room } = this;
    this.peerId = undefined;
    if (peerId !== undefined && room) this.releasePeer(room.id, peerId);
    await this.dropPeer();
  }

  /** Doesn't wait for the response, which would delay leaving when the network is down. */
  private releasePeer(roomId: string, peerId: string): void {
    const path = `/lives/${encodeURIComponent(roomId)}/leave`;
    this.api
      .request('POST', path, { body: { peerId }, keepalive: true })
      .catch(logFailure('live: request to leave failed'));
  }

  /** Leaves the live. The controller can't be used again. */
  close(): Promise<void> {
    this.closing ??= this.closeOnce();
    return this.closing;
  }

  private async closeOnce(): Promise<void> {
    this.closed = true;
    this.joins.end();
    this.chat.visit();
    this.giftPlayback.setEnabled(false);
    this.svipArrivals.setEnabled(false);
    this.recovery.stop();
    this.unsubscribe?.();
    await Promise.allSettled([this.features.seats.close(), this.media.stopLocal(), this.leavePeer()]);
  }

  dispose(): void {
    this.disposed = true;
    void this.close();
    this.svipArrivals.dispose();
    this.giftPlayback.dispose();
    this.giftSending.dispose();
    this.clearListeners();
  }

  /** Leaves when the page is closed, and rejoins when the browser restores it from its back/forward cache. */
  private followApp(): void {
    if (appLifecycle.state === 'detached') {
      if (this.peerId === undefined || !this.room) return;
      if (this.isHosting) lostRoom.write(this.room.id);
      this.releasePeer(this.room.id, this.peerId);
      this.leftWithPage = true;
    } else if (this.leftWithPage) {
      this.leftWithPage = false;
      void this.reconnect();
    }
  }

  /** Gifts that were given while the user was away are not played. */
  private forgetGifts(): void {
    this.sync.animateGifts = false;
    this.facts.giftAfter = undefined;
  }

  private whileOpen(isLatest: StillCurrent): StillCurrent {
    return () => this.isOpen && isLatest();
  }
}
