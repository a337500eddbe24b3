/*
 * Takes a user through one live, from the first request to the release of the media. `watch()` and
 * `reconnect()` outdate earlier joins and call `enter()`, which loads the room; `joinAndConnect()`
 * then obtains a peer and hands it to the media, and `startRoomSync()` brings in room events.
 * Because these steps wait on the network, they carry a `StillCurrent` check and ask it again
 * after waiting, so an overtaken join can't overwrite a newer one. Leaving, ending and closing
 * share `dropPeer()` for the local cleanup.
 */
import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal, isGone } from '../../data/refusal.ts';
import { tr } from '../../i18n/locale.ts';
import { SvipArrivalQueue } from '../../svip/arrival_queue.ts';
import { Latest } from '../../toolkit/latest.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { appLifecycle } from '../../toolkit/visibility.ts';
import { RoomChat } from '../chat/room_chat.ts';
import { GiftPlaybackQueue } from '../gifts/gift_playback_queue.ts';
import { RoomGiftCatalog } from '../gifts/room_gift_catalog.ts';
import { RoomGiftSending } from '../gifts/room_gift_sending.ts';
import { RoomLikes } from '../likes/like_sending.ts';
import { type LivePhase, LiveRoom } from './live_models.ts';
import type { LiveRoomCore, RoomFeatures, RoomMedia, RoomPublishing, StillCurrent } from './live_parts.ts';
import { endRoom, requestEnd } from './room_ending.ts';
import { RoomEvents } from './room_events.ts';
import { RoomRecovery } from './room_recovery.ts';
import { RoomSocial } from './room_social.ts';
import { RoomSocket, type SocketChannel } from './room_socket.ts';
import { RoomSync, type SyncedRoom } from './room_sync.ts';

/** What a room needs from outside. */
export interface LiveRoomSources {
  /**
   * Called while the core is still being constructed: its `publishing` and socket aren't set yet,
   * so keep the reference and read those later.
   */
  createMedia(core: LiveRoomCore): RoomMedia;
  createPublishing(core: LiveRoomCore, media: RoomMedia): RoomPublishing;
  openSocket(address: string): SocketChannel;
}

/** Joining, leaving and ending one live, the phase it is in, and the one question that all waits ask. */
export class LiveRoomSpine extends Notifier implements SyncedRoom {
  room: LiveRoom | undefined;
  statusMessage: string | undefined;
  /** This user broadcasts the room. */
  hosting = false;
  /**
   * Set from the join answer and cleared by `leavePeer()`. `catchUp()` does nothing without it.
   */
  peerId: string | undefined;
  /**
   * Closing stops joins but still lets `notify()` through; only `disposed` silences it.
   */
  closed = false;
  disposed = false;
  /** The host has ended the live and the back-end hasn't answered yet. The page can be left: the asking goes on. */
  ending = false;
  readonly features: RoomFeatures = {};

  readonly media: RoomMedia;
  readonly publishing: RoomPublishing;
  /**
   * Field initialisers run from top to bottom. `sync` doesn't exist yet here, so it is reached
   * through a function that runs later.
   */
  readonly giftPlayback = new GiftPlaybackQueue(() => void this.sync.refresh());
  readonly svipArrivals = new SvipArrivalQueue(this.giftPlayback, () => this.serverNow);
  readonly chat = new RoomChat(this);
  readonly likes = new RoomLikes(this, this.chat);
  readonly social = new RoomSocial(this);
  readonly catalog = new RoomGiftCatalog(this);
  readonly events = new RoomEvents(this, this);
  readonly sync = new RoomSync(this, this);
  /**
   * Must stay below `catalog` and `sync`, which are passed as finished objects.
   */
  readonly giftSending = new RoomGiftSending(this, this.catalog, this, this.sync);
  private readonly socket: RoomSocket;
  private readonly recovery = new RoomRecovery(this);

  /** The id given to `watch`. */
  private liveId: string | undefined;
  private currentPhase: LivePhase = 'preparing';
  /**
   * Milliseconds to add to the device's clock to get the server's.
   */
  private serverOffset = 0;
  private readonly joins = new Latest();
  /**
   * The check of the latest `reconnect()`. It turns false by itself when another join overtakes
   * that one, so `reconnecting` can't get stuck.
   */
  private rejoining: StillCurrent | undefined;
  private leftWithPage = false;
  private closing: Promise<void> | undefined;
  private endRequest: Promise<void> | undefined;
  private stopFollowingApp: (() => void) | undefined;

  constructor(
    readonly api: OrvikApi,
    readonly userId: string,
    sources: LiveRoomSources,
  ) {
    super();
    // The order counts: publishing needs the finished media, and `socketReady` would throw before
    // the socket is assigned below. The helpers made by the field initialisers already exist.
    this.media = sources.createMedia(this);
    this.publishing = sources.createPublishing(this, this.media);
    this.socket = new RoomSocket(this, this, this.sync, (address) => sources.openSocket(address));
  }

  get phase(): LivePhase {
    return this.currentPhase;
  }

  /**
   * Recovery hears of real changes only, so setting 'failed' twice reports one failure. Listeners
   * aren't told here; callers set the message as well and then call `notify()`.
   */
  set phase(phase: LivePhase) {
    if (phase === this.currentPhase) return;
    this.currentPhase = phase;
    this.recovery.phaseChanged(phase);
  }

  get isOpen(): boolean {
    return !this.closed && !this.disposed;
  }

  get serverNow(): number {
    return Date.now() + this.serverOffset;
  }

  /**
   * With a server time of 10,000 and a device time of 9,400 the offset is 600. When the device
   * reaches 9,900, `serverNow` gives 10,500.
   */
  syncClock(serverTime: number): void {
    this.serverOffset = serverTime - Date.now();
  }

  get socketReady(): boolean {
    return this.socket.ready;
  }

  get reconnecting(): boolean {
    return this.rejoining?.() ?? false;
  }

  /**
   * Follows the join that is under way without outdating it, unlike `outdateJoins()`, which starts
   * a new one.
   */
  currentJoin(): StillCurrent {
    return this.whileOpen(this.joins.watch());
  }

  outdateJoins(): StillCurrent {
    return this.whileOpen(this.joins.begin());
  }

  /**
   * Requests and cleanup can finish after `dispose()`, and their notifications must then go
   * nowhere.
   */
  override notify(): void {
    if (!this.disposed) super.notify();
  }

  /**
   * An `ApiFailure` brings its own text for the user. Timeouts are recognised by name, and other
   * errors show the caller's fallback.
   */
  failureMessage(error: unknown, fallback: string): string {
    if (error instanceof ApiFailure) return error.message;
    const timedOut = error instanceof Error && ['TimeLimitError', 'TimeoutError'].includes(error.name);
    return timedOut ? tr('A conexão com o vídeo demorou demais. Confira sua rede e tente novamente.') : fallback;
  }

  /**
   * Joins a live as a viewer (or as the host of a screen live that runs on another device). `answer`: what the back-end
   * says about the live, when it has been asked already.
   */
  async watch(liveId: string, answer?: Promise<JsonMap>): Promise<void> {
    if (!this.isOpen) return;
    this.liveId = liveId;
    // Comes before the first wait, so that an `enter()` still running for an earlier live gives
    // way at its next check.
    const current = this.outdateJoins();
    this.recovery.reset();
    this.recovery.start();
    this.chat.visit(liveId);
    this.forgetGifts();
    if (this.peerId !== undefined) await this.leavePeer();
    // Leaving the old peer takes time, and another `watch()` or `close()` may have come in
    // between.
    if (current()) await this.enter(liveId, current, answer);
  }

  /** Joins the same live again after it was lost. The chat stays. */
  async reconnect(): Promise<void> {
    if (!this.isOpen || this.reconnecting || this.phase === 'ended' || this.room?.ended) return;
    if (this.room?.audioOnly && this.features.seats) return this.features.seats.rejoin();
    // If no room was ever loaded, a failed first request can still be repeated with the id from
    // `watch()`.
    const roomId = this.room?.id ?? (this.phase === 'failed' ? this.liveId : undefined);
    if (this.hosting || roomId === undefined) return;
    const current = this.outdateJoins();
    this.rejoining = current;
    this.forgetGifts();
    await this.leavePeer();
    if (current()) await this.enter(roomId, current);
    // A newer reconnect may have registered itself in the meantime; its check must not be cleared.
    if (this.rejoining === current) this.rejoining = undefined;
  }

  private async enter(liveId: string, current: StillCurrent, answer?: Promise<JsonMap>): Promise<void> {
    this.phase = 'connecting';
    this.statusMessage = undefined;
    this.notify();
    try {
      this.media.warmUp();
      const { live } = await (answer ?? this.api.request('GET', `/lives/${encodeURIComponent(liveId)}`));
      if (!current()) return;
      this.room = new LiveRoom(jsonMap(live));
      // The host's own camera or audio live isn't joined from here and fails with a message. A
      // screen live passes, because its host may follow it on this device.
      this.hosting = this.room.host.id === this.userId && !this.room.screenContent;
      // The `await` keeps a failed join inside this `try`; returning the bare promise would skip
      // the `catch` below.
      if (!this.room.ended && !this.hosting) return await this.joinAndConnect();
      this.phase = this.room.ended ? 'ended' : 'failed';
      if (!this.room.ended) {
        this.statusMessage = tr('Esta live está transmitindo em outra sessão. Encerre-a antes de começar uma nova.');
      }
      this.notify();
      await this.dropPeer();
    } catch (error) {
      // The failure of an overtaken join says nothing about the current one, so phase and message
      // stay untouched.
      if (!current()) return;
      if (isGone(error)) return await this.acceptEnded();
      // Must precede the change to 'failed', because the phase setter informs recovery at once.
      if (isFinalRefusal(error)) this.recovery.giveUp();
      this.statusMessage = this.failureMessage(error, tr('Não foi possível entrar na live. Tente novamente.'));
      this.phase = 'failed';
      this.notify();
      await this.leavePeer();
      this.notify();
    }
  }

  /**
   * Expects `room` to be set and does nothing without it. Errors go to the caller, which decides
   * on phase and message.
   */
  async joinAndConnect(): Promise<void> {
    const { room } = this;
    if (!room) return;
    const current = this.currentJoin();
    this.chat.visitIfOther(room.id);
    this.events.holdOwnArrival(undefined);
    // Rejoining keeps the first listener, so a closed page is handled once.
    this.stopFollowingApp ??= appLifecycle.addListener(() => this.followApp());
    this.recovery.start();
    this.phase = 'connecting';
    this.notify();

    const answer = await this.api.request('POST', `/lives/${encodeURIComponent(room.id)}/join`, { body: {} });
    const { peerId } = answer;
    if (typeof peerId !== 'string') throw new TypeError('peerId must be text');
    // The back-end has already admitted this peer although the join is outdated. It has to be
    // handed back, or it would stay there unused.
    if (!current()) return this.releasePeer(room.id, peerId);
    // Stored before the media opens, so that `leavePeer()` can release the peer if opening fails.
    this.peerId = peerId;
    this.takeJoinAnswer(room, answer);
    await this.media.open({ roomId: room.id, peerId, answer, current });
  }

  private takeJoinAnswer(room: LiveRoom, answer: JsonMap): void {
    const serverTime = readInstant(answer.serverTime);
    if (serverTime !== undefined) this.syncClock(serverTime);
    this.likes.feed.reset({ roomId: room.id, after: answer.likeAfter });
    this.chat.admit(answer.chatAfter);
    this.events.holdOwnArrival(answer.arrival);
    if (isJsonMap(answer.live)) this.room = new LiveRoom(answer.live);
    const { audioOnly, host } = this.room!;
    // In audio rooms the host's id decides. Elsewhere the role in the answer does, so a host who
    // follows a screen live from a second device isn't taken for its broadcaster.
    this.hosting = audioOnly ? host.id === this.userId : answer.role === 'publisher';
  }

  async startRoomSync(current: StillCurrent): Promise<void> {
    // Asked before and after the first sync, because that sync may itself report the end of the
    // live.
    const isLive = () => current() && this.phase !== 'ended' && !this.room?.ended;
    if (!isLive()) return;
    this.media.watchConnecting();
    await this.sync.start();
    if (!isLive()) return;
    this.events.showOwnArrival();
    void this.socket.connect();
  }

  stopRoomSync(): void {
    this.sync.stop();
  }

  /** The network is back. */
  catchUp(): void {
    if (this.peerId === undefined) return;
    this.socket.connectNow();
    void this.sync.refresh({ heartbeat: true });
  }

  /**
   * Returns true when the failure has been dealt with by rejoining, even if a rejoin through the
   * seats fails. False leaves the failure to the caller, as for a broadcaster outside audio rooms.
   */
  async recoverPeer(failure: ApiFailure): Promise<boolean> {
    const expired = failure.code === 'LIVE_PEER_EXPIRED';
    const { seats } = this.features;
    if (this.room?.audioOnly) {
      if (!seats || !(expired || seats.canRecover(failure))) return false;
      await seats.rejoin().catch(() => {});
      return true;
    }
    if (!expired || this.hosting) return false;
    await this.reconnect();
    return true;
  }

  /**
   * Cleans up on this device only and tells the back-end nothing. A rejected promise from the
   * seats or the media doesn't hold up the other.
   */
  async dropPeer(): Promise<void> {
    this.likes.cancel();
    this.features.battles?.stop();
    this.features.presence?.stop();
    this.socket.disconnect();
    await Promise.allSettled([this.features.seats?.drop(), this.media.drop()]);
  }

  async leavePeer(): Promise<void> {
    this.stopRoomSync();
    const { peerId, room } = this;
    // Cleared before anything waits, so a second call can't release the same peer again. `room`
    // stays, because `reconnect()` needs its id.
    this.peerId = undefined;
    if (peerId !== undefined && room) this.releasePeer(room.id, peerId);
    await this.dropPeer();
  }

  /** Nobody waits for this answer: without a network it would hold up the way out. */
  private releasePeer(roomId: string, peerId: string): void {
    const path = `/lives/${encodeURIComponent(roomId)}/leave`;
    this.api.request('POST', path, { body: { peerId }, keepalive: true }).catch(() => {});
  }

  async acceptEnded(): Promise<void> {
    if (this.phase === 'ended') return;
    this.joins.end();
    // The host of an audio room that never came up reads why; for everybody else the live is simply over.
    const isFailedStart = this.hosting && this.room?.audioOnly === true;
    // Read before `finish()`, which overwrites both the phase and the message.
    const reason = this.phase === 'failed' ? this.statusMessage : this.startingMessage();
    await this.finish(isFailedStart ? reason : undefined);
  }

  private startingMessage(): string | undefined {
    return this.publishing.starting ? tr('Não foi possível iniciar a sala. Tente novamente.') : undefined;
  }

  private async finish(message?: string): Promise<void> {
    this.phase = 'ended';
    this.statusMessage = message;
    this.ending = false;
    this.stopRoomSync();
    // Shows the end at once; the second notification follows when the media has been given back.
    this.notify();
    await this.giveMediaBack();
    this.notify();
  }

  private async giveMediaBack(): Promise<void> {
    await Promise.allSettled([this.media.stopLocal(), this.dropPeer()]);
  }

  end(): Promise<void> {
    if (!this.room || !this.hosting || !this.isOpen || this.ending || this.phase === 'ended') return Promise.resolve();
    // Calls made while a request runs share its promise. It is cleared afterwards, so the host can
    // try again after a failure.
    this.endRequest ??= this.endOnce(this.room).finally(() => {
      this.endRequest = undefined;
    });
    return this.endRequest;
  }

  private async endOnce(room: LiveRoom): Promise<void> {
    // Nothing more of a screen or a microphone goes out once the host has said "end".
    if (room.audioOnly || room.fromMobileScreen || this.publishing.screenLive) return this.endPatiently(room);
    // Here the broadcast runs on until the back-end answers. If the request fails, the phase is
    // unchanged and the caller gets the error.
    await this.takeEnd(await requestEnd(this.api, room.id));
  }

  /** Done when the live has ended, or when it is clear that this takes longer; the asking goes on then. */
  private endPatiently(room: LiveRoom): Promise<void> {
    this.ending = true;
    this.phase = 'interrupted';
    this.statusMessage = tr('Encerrando a transmissão…');
    this.stopRoomSync();
    this.notify();
    // Not awaited, so that slow devices don't delay the request to end the live.
    void this.giveMediaBack();
    // Settles once: after `tellDelay` has resolved it, a later refusal still changes the phase and
    // message, but the caller no longer sees a rejection.
    return new Promise((resolve, reject) => {
      const tellDelay = () => {
        this.statusMessage = tr('Sem conexão: a live ainda não foi encerrada. Continuamos tentando.');
        this.notify();
        resolve();
      };
      endRoom(this.api, room.id, tellDelay)
        .then((answer) => this.takeEnd(answer))
        .then(resolve, (error) => {
          this.ending = false;
          this.phase = 'failed';
          this.statusMessage = this.failureMessage(error, tr('Não foi possível concluir. Tente novamente.'));
          this.notify();
          reject(error);
        });
    });
  }

  private async takeEnd(answer: JsonMap): Promise<void> {
    // After the page is left the request may still succeed, but there is no room to update.
    if (!this.isOpen) return;
    try {
      this.events.apply(answer);
    } catch {
      // The live is over all the same; only its last numbers are missing.
    }
    this.events.summary = jsonMap(answer.summary);
    await this.finish();
  }

  /** Leaves the room for good; a controller is never opened again. */
  close(): Promise<void> {
    this.closing ??= this.closeOnce();
    return this.closing;
  }

  private async closeOnce(): Promise<void> {
    // Set before anything waits: from here on each check made by `whileOpen()` answers false, and
    // running joins stop.
    this.closed = true;
    this.joins.end();
    this.chat.visit();
    this.giftPlayback.setEnabled(false);
    this.svipArrivals.setEnabled(false);
    this.recovery.stop();
    this.stopFollowingApp?.();
    await Promise.allSettled([this.features.seats?.close(), this.media.stopLocal(), this.leavePeer()]);
  }

  dispose(): void {
    // Comes before `close()`, whose cleanup would otherwise still notify listeners. `closeOnce()`
    // switches both queues off before its first wait, thus before they are disposed of below.
    this.disposed = true;
    void this.close();
    this.svipArrivals.dispose();
    this.giftPlayback.dispose();
    this.clearListeners();
  }

  /** A closed tab leaves the room; one that the browser kept and brings back joins again. */
  private followApp(): void {
    if (appLifecycle.state === 'detached') {
      if (this.peerId === undefined || !this.room) return;
      this.releasePeer(this.room.id, this.peerId);
      // Limits rejoining to pages that really left; merely switching tabs doesn't set it.
      this.leftWithPage = true;
    } else if (this.leftWithPage) {
      this.leftWithPage = false;
      void this.reconnect();
    }
  }

  /** Gifts that were given while the user was away are not played. */
  private forgetGifts(): void {
    this.sync.animateGifts = false;
    this.events.giftAfter = undefined;
  }

  /**
   * Adds the state of this object to a join's own check, so closing invalidates checks that were
   * handed out earlier.
   */
  private whileOpen(latest: StillCurrent): StillCurrent {
    return () => this.isOpen && latest();
  }
}
