import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { requestId } from '../../data/request_id.ts';
import { tr } from '../../i18n/locale.ts';
import { AudioRoomCapture } from '../../media/audio_room/audio_room_capture.ts';
import type { AudioRoomTransport, SpeakingLevels } from '../../media/audio_room/audio_room_transport.ts';
import { createAudioRoomTransport } from '../../media/audio_room/choose_transport.ts';
import { playsMusic } from '../../media/audio_room/music_output.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { LiveMediaSession } from '../../media/media_session.ts';
import { Latest } from '../../toolkit/latest.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { RoomSight } from '../page/room_in_sight.ts';
import type { JoinedRoom, LiveCore, StillCurrent } from '../room/live_core.ts';
import type { RoomMedia } from '../room/room_media.ts';
import { MicrophoneSwitching } from './microphone_switching.ts';
import { AudioRoomMusicController } from './music/music_player.ts';
import { changedAuthorization, checkMicrophone, checkSeat } from './seat_checks.ts';
import { AudioRoomState } from './seats_and_requests.ts';

const refreshInterval = 3_000;
/** Whose microphone can't be had gives the seat back within this time. */
const longestArrival = 30_000;

/** What the media have told already, in the person's language. */
class MediaTrouble extends ApiFailure {
  constructor(told: string) {
    super(told, 'media', 0);
  }
}

const noOutput: SpeakingLevels = new Map();

/**
 * Who sits where in an audio room, and the media that belong to it. The back-end decides about seats; whenever the one
 * that it names isn't the one that the media use, the room is joined anew.
 */
export class RoomSeats {
  state = new AudioRoomState({});
  /** Something about a seat or the microphone is on its way; one thing at a time. */
  actionBusy = false;
  /** Who speaks, and how loud. */
  readonly levels = new ValueNotifier<SpeakingLevels>(noOutput);
  /** What the host plays to the room. */
  readonly music: AudioRoomMusicController;

  /** Tests put their own vendors here. */
  createTransport = createAudioRoomTransport;

  private capture: AudioRoomCapture | undefined;
  private transport: AudioRoomTransport | undefined;
  private refreshing: Promise<void> | undefined;
  private rejoining = false;
  private sight: RoomSight = 'seen';
  /** The request of the guest's own seat, as it was last joined with. */
  private seatedBy: unknown;
  /** The guest was let onto the seat while they saw nothing of the room: nobody hears them until they do. */
  private speaksWhenSeen = false;
  /** The request of a seat that was given up. Until the back-end knows of it, a join would lead back onto the seat. */
  private givenUp: string | undefined;
  private timer: ReturnType<typeof setInterval> | undefined;
  /** Whom the host has let onto a seat, and until when they may turn out to be unable to take it. */
  private readonly welcomed = new Map<string, { name: string; until: number }>();
  private readonly switches = new Latest();
  private readonly microphone = new MicrophoneSwitching((enabled) => this.post('/microphone', { enabled }));

  constructor(
    private readonly core: LiveCore,
    private readonly media: RoomMedia,
  ) {
    this.music = new AudioRoomMusicController(core.api, () => core.room?.id ?? '');
  }

  get mySeat(): number | undefined {
    return this.state.mySeat;
  }

  /** The session sends a voice: a host or a seated guest. */
  get publishing(): boolean {
    return this.isAudioRoom && this.config?.publisher === true;
  }

  private get isAudioRoom(): boolean {
    return this.core.room?.audioOnly === true;
  }

  private get config(): LiveMediaConfig | undefined {
    return this.media.session?.config;
  }

  private path(rest = ''): string {
    return `/lives/${encodeURIComponent(this.core.room?.id ?? '')}/audio${rest}`;
  }

  // Joining

  /** Opens the host's microphone, before the room is created. `drop` gives it back. */
  async prepareHost(): Promise<void> {
    this.capture = this.newCapture();
    await this.capture.prepare();
  }

  private newCapture(): AudioRoomCapture {
    const capture = new AudioRoomCapture(this.core.api.base);
    capture.onMicrophoneLost = () => {
      this.media.tell('O microfone não está disponível.');
      this.switchMicrophone(false)
        .then(() => this.refresh())
        .catch(logFailure('audio room: lost microphone not told'));
    };
    return capture;
  }

  /** The media half of a join. A guest whose voice doesn't get through gives the seat back: somebody else may want it. */
  async open(joined: JoinedRoom, media: JsonMap): Promise<void> {
    const config = new LiveMediaConfig(media);
    try {
      await this.openMedia(joined, config);
    } catch (error) {
      const { mySeatRequestId } = config.audio;
      if (!this.core.hosting && config.publisher && isId(mySeatRequestId)) {
        // The room goes on at once, without a word on it.
        if (joined.current()) {
          showSnackBar(this.core.failureMessage(error, tr('Não foi possível ajustar o microfone. Tente novamente.')));
          await this.core.dropPeer();
        }
        await this.giveSeatBack(mySeatRequestId).catch(logFailure('seat: not given back'));
      }
      throw error;
    }
  }

  private async openMedia({ roomId, peerId, answer, current }: JoinedRoom, config: LiveMediaConfig): Promise<void> {
    const { core, media } = this;
    const isNewGuest = this.takeSeat(config);
    const microphoneEnabled = this.microphone.pending ?? config.audio.microphoneEnabled;
    if (typeof microphoneEnabled === 'boolean') media.local.microphoneEnabled = microphoneEnabled;
    // Only here: the guest may see the room in another window, and speak there.
    if (this.speaksWhenSeen) media.local.microphoneEnabled = false;
    checkSeat(config);
    const capture = config.publisher ? await this.openCapture(current) : undefined;
    if (!current()) return;

    const lives = `/lives/${encodeURIComponent(roomId)}`;
    const transport = await this.createTransport(config.provider, capture, {
      iceServers: jsonList(answer.iceServers) as RTCIceServer[],
      exchange: async (sdp) => {
        const body = { peerId, description: { type: 'offer', sdp } };
        const description = jsonMap((await core.api.request('POST', `${lives}/media`, { body })).description);
        if (description.type !== 'answer' || typeof description.sdp !== 'string') throw new Error('audio answer');
        return description.sdp;
      },
    });
    if (!current()) return void transport.close();
    const session = new LiveMediaSession(
      config,
      transport,
      () => core.serverNow,
      async () => {
        const next = await core.api.request('POST', `${lives}/media/token`, { body: { peerId } });
        return new LiveMediaConfig(jsonMap(next.media));
      },
    );
    this.transport = transport;
    transport.levels.addListener(() => {
      this.levels.value = transport.levels.value;
    });
    await media.runSession(session, {
      camera: false,
      microphone: media.microphoneEnabled,
      sound: media.sound.choice,
    });
    if (!current()) return;
    if (core.phase === 'failed' || session.state === 'failed' || session.state === 'closed') {
      if (core.hosting || !config.publisher) return;
      const told = core.statusMessage ?? session.message;
      throw told === undefined
        ? connectionFailure('Não foi possível entrar na sala. Tente novamente.')
        : new MediaTrouble(told);
    }
    if (isNewGuest && this.speaksWhenSeen && this.sight === 'under a page') {
      showSnackBar(tr('O microfone é seu. Volte à sala para falar.'));
    }
    await this.bindMusic(config, transport, capture);
    await this.refresh({ rejoin: false });
    if (!this.goesOn(current)) return;
    await core.startRoomSync(current);
    if (!this.goesOn(current)) return;
    clearInterval(this.timer);
    this.timer = setInterval(() => void this.refresh(), refreshInterval);
  }

  /** Whether a guest comes to this seat for the first time. */
  private takeSeat({ publisher, audio }: LiveMediaConfig): boolean {
    const { core, microphone, seatedBy } = this;
    this.seatedBy = publisher && !core.hosting ? audio.mySeatRequestId : undefined;
    if (!publisher) microphone.pending = undefined;
    if (this.seatedBy === seatedBy) return false;
    this.speaksWhenSeen = publisher && this.sight !== 'seen';
    return publisher;
  }

  /** Whoever is on the air already knows it, and goes on speaking when they look elsewhere. */
  setSight(sight: RoomSight): void {
    this.sight = sight;
    if (sight === 'seen' && this.speaksWhenSeen) void this.speakAsSeen();
  }

  private async speakAsSeen(): Promise<void> {
    await this.refreshing;
    await this.refresh();
    if (this.sight === 'seen' && this.speaksWhenSeen) this.switchOrTell(true);
  }

  private goesOn(current: StillCurrent): boolean {
    return current() && !this.core.room?.ended && this.core.phase !== 'failed';
  }

  private async openCapture(current: StillCurrent): Promise<AudioRoomCapture | undefined> {
    if (!this.capture || this.capture.isClosed) this.capture = this.newCapture();
    const { capture } = this;
    if (!this.core.hosting) capture.leaveSeat = () => this.leaveSeat();
    await capture.prepare();
    if (current()) return capture;
    await capture.close();
    return undefined;
  }

  /** Only the host plays music: into what is sent of the voice, or through the vendor who has the microphone. */
  private async bindMusic(
    config: LiveMediaConfig,
    transport: AudioRoomTransport,
    capture: AudioRoomCapture | undefined,
  ): Promise<void> {
    if (!this.core.hosting || !config.publisher) return;
    await this.music.bind(playsMusic(transport) ? transport : capture);
    await this.music.setMicrophone(this.media.microphoneEnabled);
    void this.music.loadCatalog();
  }

  // What the back-end says

  /** Never fails. `rejoin`: a seat that changed leads to a new join. */
  private async refresh({ rejoin = true } = {}): Promise<void> {
    const { core } = this;
    const isInside = this.isAudioRoom && core.isOpen && core.peerId !== undefined && core.phase !== 'ended';
    if (!isInside || this.refreshing || (rejoin && this.rejoining)) return;
    this.refreshing = this.askState(rejoin).finally(() => {
      this.refreshing = undefined;
    });
    await this.refreshing;
  }

  private async askState(rejoin: boolean): Promise<void> {
    const { core } = this;
    const { room } = core;
    const current = core.currentJoin();
    const isHere = () => current() && core.room?.id === room?.id;
    const isSpeaking = this.speaksUndisturbed;
    const askedAt = Date.now();
    try {
      const { audio } = await core.api.request('GET', this.path());
      if (!isHere()) return;
      this.state = new AudioRoomState(jsonMap(audio));
      if (rejoin && this.config && this.config.audioSeat !== this.state.mySeat) {
        void this.rejoin();
        return;
      }
      const { speakers } = jsonMap(audio);
      if (Array.isArray(speakers)) this.transport?.updateSpeakers(speakers.filter(isJsonMap));
      if (this.speaksWhenSeen || (isSpeaking && this.speaksUndisturbed)) await this.followOtherWindow();
      this.missWelcomed(askedAt);
      core.notify();
      this.microphone.repeat().catch(logFailure('audio room: microphone still not told'));
    } catch (error) {
      if (isHere()) await this.refused(error, rejoin);
    }
  }

  /** A seat that its guest couldn't take is simply free again: the host would wait for their voice. */
  private missWelcomed(askedAt: number): void {
    for (const [userId, { name, until }] of this.welcomed) {
      // What was asked before they were let in knows nothing of them.
      if (until - longestArrival > askedAt) continue;
      if (this.isSeated(userId) && Date.now() < until) continue;
      this.welcomed.delete(userId);
      if (!this.isSeated(userId)) showSnackBar(tr('{0} não está mais no microfone.', [name]));
    }
  }

  private isSeated(userId: string): boolean {
    return this.state.seats.some(({ user }) => user.id === userId);
  }

  /** A guest with the microphone on, who isn't just switching it. */
  private get speaksUndisturbed(): boolean {
    const { core, media, microphone } = this;
    const isOn = this.publishing && media.microphoneEnabled;
    return isOn && !core.hosting && !this.actionBusy && microphone.pending === undefined;
  }

  /** Off in one window is off in all of them: nobody hears the seat, so nobody should be told that it is on. */
  private async followOtherWindow(): Promise<void> {
    const seat = this.state.seats.find(({ user }) => user.id === this.core.userId);
    if (seat?.microphoneEnabled !== false) return;
    this.speaksWhenSeen = false;
    this.media.local.microphoneEnabled = false;
    await this.transport?.setMicrophone(false);
  }

  private async refused(error: unknown, rejoin: boolean): Promise<void> {
    const { core } = this;
    logStep('audio room: not refreshed', error);
    if (!(error instanceof ApiFailure)) {
      this.media.tell('Não foi possível atualizar a sala. Tente novamente.');
    } else if (rejoin && this.canRecover(error)) {
      void this.rejoin();
    } else if (error.status === 401 || error.status === 403) {
      core.statusMessage = error.message;
      core.phase = 'failed';
      await core.close();
      core.notify();
    }
  }

  /** Whether a refused refresh means a lost membership that a new join brings back. */
  canRecover({ status, code }: ApiFailure): boolean {
    const { core } = this;
    const isGuest = this.isAudioRoom && !core.hosting && core.peerId !== undefined && core.isOpen && !core.room?.ended;
    return isGuest && status === 403 && code === 'LIVE_MEMBERSHIP_REQUIRED';
  }

  /** Joins the same room again, on the seat that the back-end gives now. A host can't: the room would be gone. */
  async rejoin(): Promise<void> {
    const { core } = this;
    if (!core.isOpen || this.rejoining || core.room?.ended) return;
    if (core.hosting) {
      core.phase = 'failed';
      core.statusMessage = tr('A transmissão foi interrompida. Encerre esta sala e prepare uma nova.');
      await core.dropPeer();
      core.notify();
      return;
    }
    this.rejoining = true;
    const current = core.outdateJoins();
    core.phase = 'connecting';
    core.notify();
    try {
      await core.leavePeer();
      await this.returnGivenUp();
      if (current()) await core.joinAndConnect();
    } catch (error) {
      if (!current()) return;
      logStep('audio room: not joined again', error);
      core.phase = 'failed';
      core.statusMessage = core.failureMessage(error, tr('Não foi possível entrar na sala. Tente novamente.'));
      const isShutOut = error instanceof ApiFailure && (error.status === 401 || error.status === 403);
      await (isShutOut ? core.close() : core.dropPeer());
      core.notify();
    } finally {
      this.rejoining = false;
    }
  }

  // What people do. Each fails with what is to be told.

  async requestSeat(): Promise<void> {
    await checkMicrophone();
    const isDone = () => this.state.requestPending || this.mySeat !== undefined;
    await this.act(() => this.post('/requests', { idempotencyKey: requestId() }), isDone);
  }

  reviewRequest(id: string, accept: boolean): Promise<void> {
    const path = `/requests/${encodeURIComponent(id)}/review`;
    const user = this.state.requests.find((request) => request.id === id)?.user;
    const isDone = () => !this.state.requests.some((request) => request.id === id);
    return this.act(async () => {
      await this.post(path, { decision: accept ? 'accept' : 'reject' });
      if (accept && user) this.welcomed.set(user.id, { name: user.name, until: Date.now() + longestArrival });
    }, isDone);
  }

  removeFromSeat(userId: string): Promise<void> {
    this.welcomed.delete(userId);
    return this.act(
      () => this.post(`/seats/${encodeURIComponent(userId)}/remove`, {}),
      () => !this.isSeated(userId),
    );
  }

  /** Whatever goes wrong, nobody hears the guest from now on, and they come back as a listener. */
  async leaveSeat(): Promise<void> {
    if (this.core.hosting || !this.publishing || this.rejoining) return;
    const { mySeatRequestId } = this.config!.audio;
    const leave = async () => {
      if (isId(mySeatRequestId)) this.givenUp = mySeatRequestId;
      await this.rejoin();
      if (!isId(mySeatRequestId)) throw changedAuthorization();
    };
    // It waits for nothing else that is on its way.
    await (this.actionBusy ? leave() : this.act(leave));
  }

  /** Switching off waits for nothing else that is on its way. */
  toggleMicrophone(): void {
    if (this.media.microphoneEnabled) this.switchOrTell(false);
    else if (this.publishing && !this.actionBusy) this.switchOrTell(true);
  }

  private switchOrTell(enabled: boolean): void {
    const change = () => this.switchMicrophone(enabled);
    (this.actionBusy ? change() : this.act(change)).catch((error) => {
      logStep('audio room: microphone not switched', error);
      // Nothing is left to adjust for whoever has left the seat meanwhile.
      if (this.publishing) this.media.tell('Não foi possível ajustar o microfone. Tente novamente.');
    });
  }

  async silence(): Promise<void> {
    const isSpeaker = this.publishing || this.core.hosting || this.mySeat !== undefined;
    // It may be on its way to being switched on.
    const mayBeHeard = this.media.microphoneEnabled || this.speaksWhenSeen || this.actionBusy;
    if (isSpeaker && mayBeHeard) await this.switchMicrophone(false);
  }

  private async switchMicrophone(enabled: boolean): Promise<void> {
    const { core, media, transport } = this;
    const newest = this.switches.begin();
    this.speaksWhenSeen = false;
    if (!this.publishing) {
      // The next connection to the seat begins with it, and the room hears of it then.
      this.microphone.pending = enabled;
      media.local.microphoneEnabled = enabled;
      core.notify();
      return;
    }
    if (core.hosting) await this.music.setMicrophone(enabled);
    // Also that of a host whose music isn't there yet.
    if (!this.music.output) await transport?.setMicrophone(enabled);
    if (!core.isOpen || transport !== this.transport || !newest()) return;
    media.local.microphoneEnabled = enabled;
    core.notify();
    await this.microphone.tell(enabled);
  }

  /** `isDone` tells from the room's state whether something that was never answered has happened all the same. */
  private async act(action: () => Promise<unknown>, isDone?: () => boolean): Promise<void> {
    if (!this.isAudioRoom || !this.core.isOpen || this.actionBusy) return;
    this.actionBusy = true;
    this.core.notify();
    let unanswered: unknown;
    try {
      await action().catch((error) => {
        if (!isDone || isFinalRefusal(error)) throw error;
        unanswered = error;
      });
      // What was asked earlier knows nothing of it yet.
      await this.refreshing;
      await this.refresh();
      if (unanswered && !isDone?.()) throw unanswered;
    } finally {
      this.actionBusy = false;
      this.core.notify();
    }
  }

  private post(path: string, body: JsonMap): Promise<JsonMap> {
    return this.core.api.request('POST', this.path(path), { body });
  }

  /** Fails as long as nobody knows whether it has arrived. */
  private async returnGivenUp(): Promise<void> {
    if (this.givenUp === undefined) return;
    await this.giveSeatBack(this.givenUp).catch((error) => {
      if (!isFinalRefusal(error)) throw error;
    });
    this.givenUp = undefined;
  }

  private giveSeatBack(id: string): Promise<JsonMap> {
    return this.post('/seat/leave', { requestId: id });
  }

  // Giving back

  /** The peer is gone: timers stop, the music lets go of its output. */
  async drop(): Promise<void> {
    clearInterval(this.timer);
    const { capture } = this;
    this.capture = undefined;
    this.transport = undefined;
    this.levels.value = noOutput;
    await Promise.allSettled([this.music.bind(undefined), capture?.close()]);
  }

  /** The room is closed: the music ends for good. */
  async close(): Promise<void> {
    clearInterval(this.timer);
    await this.music.close();
  }
}

function isId(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
