import { ApiFailure } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { JoinedRoom, LiveController, StillCurrent } from '../room/live_controller.ts';
import type { RoomMedia } from '../room/room_media.ts';
import { AudioRoomMedia } from './audio_room_media.ts';
import { changedAuthorization, checkMicrophone, checkSeat } from './seat_checks.ts';
import { SeatMicrophone } from './seat_microphone.ts';
import { AudioRoomState, type AudioSeatRequest } from './seats_and_requests.ts';
import { leftSeat, silencedSeat } from './silenced_seat.ts';

const refreshInterval = 3_000;
/** A guest whose microphone can't be opened gives the seat back within this time. */
const maxArrivalTime = 30_000;

/**
 * Who has which seat in an audio room. The back-end assigns the seats. When the user's seat
 * differs from the one that the media connection was authorised for, the room is joined again.
 */
export class RoomSeats {
  state = new AudioRoomState({});
  /** True while `act` runs a request about a seat or the microphone. Muting and leaving a seat don't wait for it. */
  isBusy = false;
  readonly audio: AudioRoomMedia;
  readonly microphone: SeatMicrophone;

  private refreshing: Promise<void> | undefined;
  /** Returns true while the room is being joined again. */
  private rejoining: StillCurrent | undefined;
  /**
   * The id of the request that led to a seat which the guest has left. Until the back-end has confirmed that, joining
   * would put the guest back on the seat.
   */
  private leftSeatRequestId: string | undefined;
  private timer: ReturnType<typeof setInterval> | undefined;
  /** Guests whom the host has accepted, by user id. If a guest loses the seat before `until`, the host is told. */
  private readonly acceptedGuests = new Map<string, { name: string; until: number }>();

  constructor(
    private readonly controller: LiveController,
    private readonly media: RoomMedia,
  ) {
    this.microphone = new SeatMicrophone(controller, media, this);
    this.audio = new AudioRoomMedia(controller, media, this);
  }

  get mySeat(): number | undefined {
    return this.state.mySeat;
  }

  /** The id of the request that led to the guest's seat, also while the room is still being joined on it. */
  get requestId(): string | undefined {
    return this.microphone.seatedBy ?? this.state.myRequest?.id;
  }

  /** Whether this connection sends a voice: that of the host or of a guest on a seat. */
  get publishing(): boolean {
    return this.isAudioRoom && this.config?.publisher === true;
  }

  private get isAudioRoom(): boolean {
    return this.controller.room?.audioOnly === true;
  }

  private get config(): LiveMediaConfig | undefined {
    return this.media.session?.config;
  }

  private path(rest = ''): string {
    return `/lives/${encodeURIComponent(this.controller.room?.id ?? '')}/audio${rest}`;
  }

  // Joining

  /**
   * Connects the media after a join. A guest whose microphone fails gives the seat back, so that it is free for others.
   */
  async open(joined: JoinedRoom, media: JsonMap): Promise<void> {
    const config = new LiveMediaConfig(media);
    const { seatRequestId } = config;
    if (leftSeat.is(seatRequestId)) {
      this.leftSeatRequestId = seatRequestId;
      return this.joinAgain();
    }
    try {
      await this.openMedia(joined, config);
    } catch (error) {
      if (!this.controller.isHosting && config.publisher && seatRequestId !== undefined) {
        // Shows the reason in a snack bar, because the room then reconnects as a listener, which clears its status
        // message.
        if (joined.isCurrent()) {
          showSnackBar(
            this.controller.failureMessage(error, tr('Não foi possível ajustar o microfone. Tente novamente.')),
          );
          await this.controller.dropPeer();
        }
        await this.releaseSeat(seatRequestId)
          .then(() => {
            if (joined.isCurrent()) this.state = this.state.without(this.controller.userId);
          })
          .catch(logFailure('seat: not released'));
      }
      throw error;
    }
  }

  private async openMedia(joined: JoinedRoom, config: LiveMediaConfig): Promise<void> {
    const { isCurrent } = joined;
    const isNewGuest = this.microphone.prepare(config);
    checkSeat(config);
    addEventListener('storage', this.microphone.followOtherTabs);
    // The room may hear the guest before it sends the seats, and the guest must be able to mute and to leave.
    this.state.mySeat = config.audioSeat;
    this.controller.notify();
    if (!(await this.audio.connect(joined, config))) return;
    if (isNewGuest) this.microphone.announceSeat();
    await this.refresh({ rejoin: false });
    if (!this.isStillInRoom(isCurrent)) return;
    await this.controller.startRoomSync(isCurrent);
    if (!this.isStillInRoom(isCurrent)) return;
    clearInterval(this.timer);
    this.timer = setInterval(() => void this.refresh(), refreshInterval);
  }

  private isStillInRoom(isCurrent: StillCurrent): boolean {
    return isCurrent() && !this.controller.room?.ended && this.controller.phase !== 'failed';
  }

  /** Shows a lost microphone as off. */
  microphoneLost(): void {
    this.media.showMessage('O microfone não está disponível.');
    this.microphone
      .switch(false)
      .then(() => this.refresh())
      .catch(logFailure('audio room: lost microphone not reported'));
  }

  // State from the back-end

  /** Never rejects. With `rejoin`, a changed seat leads to a new join. */
  private async refresh({ rejoin = true } = {}): Promise<void> {
    const { controller } = this;
    const isInside =
      this.isAudioRoom && controller.isOpen && controller.peerId !== undefined && controller.phase !== 'ended';
    if (!isInside || this.refreshing || (rejoin && this.rejoining?.())) return;
    this.refreshing = this.requestState(rejoin).finally(() => {
      this.refreshing = undefined;
    });
    await this.refreshing;
  }

  /** Loads the state again after the refresh that is in flight, whose response may be stale. Never rejects. */
  async refreshAgain(): Promise<void> {
    await this.refreshing;
    await this.refresh();
  }

  private async requestState(rejoin: boolean): Promise<void> {
    const { controller } = this;
    const { room } = controller;
    const isCurrent = controller.currentJoin();
    const isHere = () => isCurrent() && controller.room?.id === room?.id;
    const { isUndisturbed, mayUnmute } = this.microphone;
    const askedAt = Date.now();
    try {
      const { audio } = await controller.api.request('GET', this.path());
      if (!isHere()) return;
      const { myRequest } = this.state;
      this.state = new AudioRoomState(jsonMap(audio));
      this.reportDecision(myRequest);
      if (rejoin && this.config && this.config.audioSeat !== this.state.mySeat) {
        void this.rejoin();
        return;
      }
      const { speakers } = jsonMap(audio);
      if (Array.isArray(speakers)) this.audio.updateSpeakers(speakers.filter(isJsonMap));
      const ownSeat = this.state.seats.find(({ user }) => user.id === controller.userId);
      await this.microphone.applyRemoteState(ownSeat?.microphoneEnabled, { isUndisturbed, mayUnmute });
      this.reportMissingGuests(askedAt);
      controller.notify();
      this.microphone.repeat().catch(logFailure('audio room: microphone state not sent'));
    } catch (error) {
      if (isHere()) await this.refused(error, rejoin);
    }
  }

  /** Tells a guest that the host has declined the request, or taken back the seat. */
  private reportDecision(earlier: AudioSeatRequest | undefined): void {
    const { myRequest } = this.state;
    if (!earlier || myRequest?.id !== earlier.id || myRequest.status === earlier.status) return;
    if (myRequest.status === 'rejected') showSnackBar(tr('Solicitação recusada.'));
    if (myRequest.status === 'removed' && earlier.status === 'accepted')
      showSnackBar(tr('Você não está mais no microfone.'));
  }

  /** Tells the host about accepted guests who couldn't take their seat: the list would only show a free one. */
  private reportMissingGuests(askedAt: number): void {
    for (const [userId, { name, until }] of this.acceptedGuests) {
      // The response is stale for a guest who was accepted after the request.
      if (until - maxArrivalTime > askedAt) continue;
      if (this.isSeated(userId) && Date.now() < until) continue;
      this.acceptedGuests.delete(userId);
      if (!this.isSeated(userId)) showSnackBar(tr('{0} não está mais no microfone.', [name]));
    }
  }

  private isSeated(userId: string): boolean {
    return this.state.seats.some(({ user }) => user.id === userId);
  }

  private async refused(error: unknown, rejoin: boolean): Promise<void> {
    const { controller } = this;
    logStep('audio room: not refreshed', error);
    if (!(error instanceof ApiFailure)) {
      this.media.showMessage('Não foi possível atualizar a sala. Tente novamente.');
    } else if (rejoin && this.canRecover(error)) {
      void this.rejoin();
    } else if (error.status === 401 || error.status === 403) {
      controller.changePhase('failed', error.message);
      await controller.close();
      controller.notify();
    }
  }

  /** Whether the error means a lost membership that a new join restores. */
  canRecover({ status, code }: ApiFailure): boolean {
    const { controller } = this;
    const isGuest =
      this.isAudioRoom &&
      !controller.isHosting &&
      controller.peerId !== undefined &&
      controller.isOpen &&
      !controller.room?.ended;
    return isGuest && status === 403 && code === 'LIVE_MEMBERSHIP_REQUIRED';
  }

  /** Joins the room again, on the seat that the back-end now assigns. Ignored while that is happening already. */
  async rejoin(): Promise<void> {
    if (!this.rejoining?.()) await this.joinAgain();
  }

  /**
   * Joins the room again, instead of a join in flight. A host can't rejoin an interrupted room, and is told to end it
   * and start a new one.
   */
  private async joinAgain(): Promise<void> {
    const { controller } = this;
    if (!controller.isOpen || controller.room?.ended) return;
    if (controller.isHosting) {
      controller.changePhase('failed', tr('A transmissão foi interrompida. Encerre esta sala e prepare uma nova.'));
      await controller.dropPeer();
      controller.notify();
      return;
    }
    const isCurrent = controller.invalidateJoins();
    this.rejoining = isCurrent;
    controller.changePhase('connecting');
    controller.notify();
    try {
      await controller.leavePeer();
      await this.releaseLeftSeat();
      if (isCurrent()) await controller.joinAndConnect();
    } catch (error) {
      if (!isCurrent()) return;
      logStep('audio room: not joined again', error);
      controller.changePhase(
        'failed',
        controller.failureMessage(error, tr('Não foi possível entrar na sala. Tente novamente.')),
      );
      const isShutOut = error instanceof ApiFailure && (error.status === 401 || error.status === 403);
      await (isShutOut ? controller.close() : controller.dropPeer());
      controller.notify();
    } finally {
      if (this.rejoining === isCurrent) this.rejoining = undefined;
    }
  }

  // What users do. Each method rejects with the message to show.

  async requestSeat(): Promise<void> {
    await checkMicrophone();
    const isDone = () => this.state.requestPending || this.mySeat !== undefined;
    await this.act(() => this.post('/requests', { idempotencyKey: randomUuid() }), isDone);
    if (this.state.requestPending) showSnackBar(tr('Solicitação enviada'));
  }

  reviewRequest(id: string, accept: boolean): Promise<void> {
    const path = `/requests/${encodeURIComponent(id)}/review`;
    const user = this.state.requests.find((request) => request.id === id)?.user;
    const isDone = () => !this.state.requests.some((request) => request.id === id);
    return this.act(async () => {
      await this.post(path, { decision: accept ? 'accept' : 'reject' });
      if (accept && user) this.acceptedGuests.set(user.id, { name: user.name, until: Date.now() + maxArrivalTime });
    }, isDone);
  }

  removeFromSeat(userId: string): Promise<void> {
    this.acceptedGuests.delete(userId);
    return this.act(
      () => this.post(`/seats/${encodeURIComponent(userId)}/remove`, {}),
      () => !this.isSeated(userId),
    );
  }

  /** Mutes the guest at once, even if requests fail, and rejoins as a listener. */
  async leaveSeat(): Promise<void> {
    if (this.controller.isHosting || !(this.publishing || this.mySeat !== undefined)) return;
    const { requestId } = this;
    silencedSeat.write(requestId);
    leftSeat.write(requestId);
    const leave = async () => {
      if (requestId) this.leftSeatRequestId = requestId;
      this.state = this.state.without(this.controller.userId);
      await this.joinAgain();
      if (!requestId) throw changedAuthorization();
    };
    // Leaving doesn't wait for another action in flight.
    await (this.isBusy ? leave() : this.act(leave));
  }

  sendMicrophoneState(enabled: boolean): Promise<unknown> {
    return this.post('/microphone', { enabled });
  }

  /**
   * Runs an action, or does nothing while another one is running. When the response is lost, `isDone` tells from the
   * room's state whether the action took effect.
   */
  async act(action: () => Promise<unknown>, isDone?: () => boolean): Promise<void> {
    if (!this.isAudioRoom || !this.controller.isOpen || this.isBusy) return;
    this.isBusy = true;
    this.controller.notify();
    let lostResponse: unknown;
    try {
      await action().catch((error) => {
        if (!isDone || isFinalRefusal(error)) throw error;
        lostResponse = error;
      });
      await this.refreshAgain();
      if (lostResponse && !isDone?.()) throw lostResponse;
    } finally {
      this.isBusy = false;
      this.controller.notify();
    }
  }

  private post(path: string, body: JsonMap): Promise<JsonMap> {
    return this.controller.api.request('POST', this.path(path), { body });
  }

  /** Rejects while it is unknown whether the back-end has released the seat. */
  private async releaseLeftSeat(): Promise<void> {
    if (this.leftSeatRequestId === undefined) return;
    await this.releaseSeat(this.leftSeatRequestId).then(
      () => silencedSeat.write(undefined),
      (error) => {
        // The guest may still have the seat, and stays muted on it.
        if (!isFinalRefusal(error)) throw error;
      },
    );
    this.leftSeatRequestId = undefined;
    leftSeat.write(undefined);
  }

  private releaseSeat(id: string): Promise<JsonMap> {
    return this.post('/seat/leave', { requestId: id });
  }

  // Leaving

  /** Releases the media of a connection that has ended. */
  async drop(): Promise<void> {
    clearInterval(this.timer);
    removeEventListener('storage', this.microphone.followOtherTabs);
    this.microphone.retractAnnouncement();
    await this.audio.drop();
  }

  /** Called when the room is closed: the music can't be started again. */
  async close(): Promise<void> {
    clearInterval(this.timer);
    await this.audio.music.close();
  }
}
