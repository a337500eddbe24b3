/*
 * Opens, watches and closes the media of one live, and switches the devices and the sound while it
 * runs. `open()` reads the join response and hands over to the audio room, the relay or a vendor.
 * The relay link and the session report their changes through subscriptions, which turn them into
 * the phase of the live, and a timer fails a connection that stays in `connecting`. A join can be
 * overtaken while it waits, so steps after an await check that it is still current. `drop()` ends
 * the connection and `stopLocal()` the capture, so the two can end separately.
 */
import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { LocalMedia } from '../../media/capture/local_media.ts';
import { closePausedDevices } from '../../media/capture/watch_device.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { LiveMediaSession } from '../../media/media_session.ts';
import type { MediaSwitches } from '../../media/media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../../media/native_audio_sessions.ts';
import { RelayLink } from '../../media/relay/relay_link.ts';
import { createLiveMediaTransport } from '../../media/vendors/create_media_transport.ts';
import type { LiveVideoView } from '../../media/video_view.tsx';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { JoinedRoom, LiveController } from './live_controller.ts';
import { endRoom } from './room_ending.ts';
import { RoomSound, setLivePlayback } from './room_sound.ts';

const deviceFailure = 'Não foi possível alterar o dispositivo. Tente novamente.';
const connectTimeout = 20_000;
/** How long messages of `showMessage()` stay on the screen. */
const deviceMessageTime = 6_000;

/**
 * The sound and picture of a live. `link` connects to our own relay, `session` to a vendor or an audio room. The state
 * of the connection sets the live's `phase`.
 */
export class RoomMedia {
  readonly local = new LocalMedia();
  readonly sound: RoomSound;
  /** Replaced in tests. */
  createTransport = createLiveMediaTransport;

  session: LiveMediaSession | undefined;
  /** Translated. Set by `showMessage()` for a few seconds, or until the phase of the live changes. */
  deviceMessage: string | undefined;
  /**
   * Separate guards, so that switching the camera doesn't make a pending switch of the microphone
   * stale. Within one guard, a new switch outdates the one before.
   */
  private readonly microphoneSwitches = new StaleGuard();
  private readonly cameraSwitches = new StaleGuard();
  private lease: NativeRtcAudioLease | undefined;
  private unsubscribe: (() => void) | undefined;
  private watchdog: ReturnType<typeof setTimeout> | undefined;
  private warming: ReturnType<typeof setTimeout> | undefined;
  private deviceMessageTimer: ReturnType<typeof setTimeout> | undefined;

  /** `link` may be a relay connection that was prepared before the join. Vendors and audio rooms don't use it. */
  constructor(
    protected readonly controller: LiveController,
    public link?: RelayLink,
  ) {
    this.sound = new RoomSound(controller);
    this.local.subscribe(() => controller.notify());
    this.local.onTrackReplaced = async (track) => {
      await (this.session ? this.session.transport.replaceTrack(track) : this.link?.replaceTrack(track));
    };
    this.local.onCameraClosing = () => this.session?.transport.releaseCamera();
    this.local.onDeviceLost = () => {
      this.showMessage(
        this.local.screen ? 'O microfone não está disponível.' : 'Câmera e microfone precisam estar disponíveis.',
      );
      // Viewers keep seeing the last frame until the vendor is told that the camera is off.
      if (!this.cameraEnabled) void this.setCamera(false);
    };
  }

  get microphoneEnabled(): boolean {
    return this.local.microphoneEnabled;
  }

  get cameraEnabled(): boolean {
    return this.local.cameraEnabled;
  }

  get remoteStream(): MediaStream | undefined {
    return this.link?.stream;
  }

  get hasVideo(): boolean {
    return this.picture !== undefined;
  }

  /**
   * The own capture comes before anything received. With a session, the relay's stream isn't a
   * fallback, even if the session has no video.
   */
  private get picture(): MediaStream | undefined {
    return this.local.stream ?? (this.session ? this.session.video : this.remoteStream);
  }

  /**
   * Also true for a screen live without a local capture, such as after a reload, so that
   * `requireCapture()` can name the right reason.
   */
  get screenSharing(): boolean {
    return this.local.screen !== undefined || this.controller.room?.fromMobileScreen === true;
  }

  private get audioOnly(): boolean {
    return this.controller.room?.audioOnly === true;
  }

  /**
   * `cover` would crop the edges of a shared screen, and a host who heard the own sound would get
   * an echo. Without a picture stream, the track count is undefined and not 0, so a missing stream
   * alone doesn't make the view `soundOnly`.
   */
  videoView(cover: boolean): LiveVideoView {
    const { isHosting, room } = this.controller;
    const { picture } = this;
    return {
      stream: picture,
      cover: cover && !room?.screenContent,
      mirror: isHosting && this.local.frontCamera && !this.screenSharing,
      muted: isHosting,
      soundOnly: picture?.getVideoTracks().length === 0 || this.link?.lacksPicture === true,
    };
  }

  // Joining

  warmUp(): void {
    // Creating the browser's first peer connection takes a while. The timeout lets the caller's request go out first.
    clearTimeout(this.warming);
    this.warming = setTimeout(() => {
      // Keeps a link that exists. Its stream is the one of this moment; `openRelay()` closes the
      // link if another one has to be sent.
      this.link ??= new RelayLink(this.local.stream);
      this.link.warmUp();
    });
  }

  async open(joined: JoinedRoom): Promise<void> {
    const { controller, local } = this;
    if (local.screen && !controller.isHosting) {
      throw connectionFailure('Não foi possível iniciar esta transmissão. Prepare uma nova live.');
    }
    const media = jsonMap(joined.response.media);
    if (this.audioOnly) {
      this.closeLink();
      return controller.features.seats.open(joined, media);
    }
    const config = Object.keys(media).length > 0 ? new LiveMediaConfig(media) : undefined;
    // An empty `media` object gives no configuration. With `media: {}` and a vendor named by the
    // live, the provider is that vendor, and the check below refuses it for lack of connection
    // data. With neither, the relay is used.
    const provider = config?.provider ?? jsonMap(joined.response.live).mediaProvider ?? 'orvik';
    if (provider === 'orvik') return this.openRelay(joined);
    if (!config) throw connectionFailure('Esta transmissão está indisponível no momento.');
    await this.openVendor(joined, config);
  }

  private async openRelay({ roomId, peerId, response, isCurrent }: JoinedRoom): Promise<void> {
    const { controller, local } = this;
    const lease = await NativeRtcAudioSessions.shared.acquire();
    // The lease isn't stored yet, so `drop()` can't release it for an overtaken join. Once stored,
    // it is released there.
    if (!isCurrent()) return void lease.release();
    this.lease = lease;
    this.requireCapture();
    const outgoing = controller.isHosting ? local.stream : undefined;
    // A connection that was prepared for another camera stream can't be reused.
    if (this.link && this.link.outgoing !== outgoing) this.closeLink();
    // A warm-up still waiting would otherwise run on the link while it opens.
    clearTimeout(this.warming);
    this.link ??= new RelayLink(outgoing);
    const { link } = this;
    // The link is passed along, so that a late report of a replaced link can be recognized.
    link.subscribe(() => this.linkChanged(link));
    await link.open(jsonList(response.iceServers) as RTCIceServer[], async (sdp) => {
      const path = `/lives/${encodeURIComponent(roomId)}/media`;
      const body = { peerId, description: { type: 'offer', sdp } };
      const description = jsonMap((await controller.api.request('POST', path, { body })).description);
      if (description.type !== 'answer' || typeof description.sdp !== 'string') {
        throw connectionFailure('Resposta do servidor de vídeo inválida.');
      }
      return description.sdp;
    });
    if (isCurrent() && link === this.link) await controller.startRoomSync(isCurrent);
  }

  private requireCapture(): void {
    if (!this.controller.isHosting || this.local.stream) return;
    // Screen sharing doesn't survive a reload of the page.
    const missing = this.screenSharing
      ? 'O compartilhamento de tela foi interrompido.'
      : 'Prepare sua câmera antes de transmitir.';
    throw connectionFailure(missing);
  }

  private async openVendor({ roomId, peerId, isCurrent }: JoinedRoom, config: LiveMediaConfig): Promise<void> {
    const { controller, local } = this;
    this.closeLink();
    if (config.publisher !== controller.isHosting) throw connectionFailure('Permissão de vídeo inválida.');
    this.requireCapture();
    const transport = await this.createTransport(config.provider);
    if (!isCurrent()) return;
    if (controller.isHosting && this.screenSharing) {
      if (!local.screen?.stream || !config.screenCapture) {
        throw connectionFailure('O compartilhamento de tela foi interrompido.');
      }
      transport.configureScreenCapture(local.screen);
    } else if (controller.isHosting) transport.configureCamera(local);
    const session = new LiveMediaSession(
      config,
      transport,
      () => controller.serverNow,
      async () => {
        const path = `/lives/${encodeURIComponent(roomId)}/media/token`;
        const response: JsonMap = await controller.api.request('POST', path, { body: { peerId } });
        return new LiveMediaConfig(jsonMap(response.media));
      },
    );
    // Read here and not at the start of the join, so that switches made while the transport was
    // loading count.
    await this.runSession(session, {
      camera: this.cameraEnabled,
      microphone: this.microphoneEnabled,
      sound: this.sound.enabled,
    });
    if (isCurrent() && session === this.session) await controller.startRoomSync(isCurrent);
  }

  async runSession(session: LiveMediaSession, switches: MediaSwitches): Promise<void> {
    this.session = session;
    // Subscribed before the start, so that changes during it are seen. The call after it reports
    // the state that was reached, unless the session was dropped while it started.
    this.unsubscribe = session.subscribe(() => this.sessionChanged());
    await session.start(switches);
    if (session === this.session) this.sessionChanged();
  }

  // Connection state

  private linkChanged(link: RelayLink): void {
    const { controller } = this;
    if (link !== this.link || !controller.isRunning || controller.room?.ended) return;
    // Applied on each report, since tracks that arrive later are enabled by default and would
    // ignore that the sound was turned off.
    if (link.stream) setLivePlayback(link.stream, this.sound.enabled);
    if (link.state === 'failed') {
      this.fail();
      return;
    }
    const recovering = tr('A conexão oscilou. Tentando recuperar o vídeo…');
    if (link.state === 'connected') {
      clearTimeout(this.watchdog);
      // Missing video alone isn't an interruption: the phase stays `connected` and just the
      // message changes.
      controller.changePhase('connected', link.lacksPicture ? recovering : undefined);
    } else if (link.state === 'interrupted') controller.changePhase('interrupted', recovering);
    controller.notify();
  }

  private sessionChanged(): void {
    const { controller, session } = this;
    // A later report in a failed audio room would run `afterFailure()` and drop the peer again.
    if (!session || !controller.isRunning || (this.audioOnly && controller.phase === 'failed')) return;
    // Joining again would end the session in the other window, so the reconnecting stops before
    // the failure is shown.
    if (session.transport.isReplaced) controller.stopReconnecting();
    // `drop()` unsubscribes before it closes the session, so a `closed` state that arrives here
    // wasn't asked for and counts as a failure.
    controller.changePhase(session.state === 'closed' ? 'failed' : session.state, session.message);
    const playback = session.transport.output?.playback;
    if (playback) this.sound.report(playback);
    if (controller.phase === 'connected') clearTimeout(this.watchdog);
    if (controller.phase === 'failed') this.afterFailure();
    controller.notify();
  }

  watchConnecting(): void {
    clearTimeout(this.watchdog);
    // The phase is checked when the timer fires, so a live that was interrupted or has failed by
    // then is left alone.
    this.watchdog = setTimeout(() => {
      if (this.controller.phase === 'connecting') this.fail();
    }, connectTimeout);
  }

  private fail(): void {
    const { controller } = this;
    if (!controller.isRunning) return;
    controller.changePhase('failed', this.lossMessage);
    this.afterFailure();
    controller.notify();
  }

  private get lossMessage(): string {
    if (this.audioOnly) return tr('A conexão com a sala foi interrompida. Tente novamente.');
    return this.controller.isHosting
      ? tr('O envio do vídeo foi interrompido. Encerre esta sala e prepare uma nova transmissão.')
      : tr('O vídeo foi interrompido. Toque em reconectar para continuar.');
  }

  private afterFailure(): void {
    const { controller } = this;
    controller.features.battles.opponent.stop();
    if (this.audioOnly) void controller.dropPeer();
    else if (controller.isHosting && this.local.screen) void this.endScreenLive();
  }

  /** Ends a screen live whose media failed: the host is looking at the shared game and wouldn't notice. */
  private async endScreenLive(): Promise<void> {
    const { controller } = this;
    const { room } = controller;
    // Pending joins and the sync end first, so that neither brings the room back while it is being
    // left.
    controller.invalidateJoins();
    controller.sync.stop();
    await this.stopLocal();
    await controller.leavePeer();
    if (room) await endRoom(controller, room.id).catch(logFailure('live: not ended after its screen sharing failed'));
  }

  // Switches

  toggleMicrophone(): void {
    const { controller, local } = this;
    if (this.audioOnly) controller.features.seats.microphone.toggle();
    else void this.setMicrophone(!local.microphoneEnabled);
  }

  private async setMicrophone(on: boolean): Promise<boolean> {
    const { local, session } = this;
    // Turning off starts at the device and turning on ends there, so nothing is captured before
    // the session is ready for it. If the user turns the microphone on and then off before the
    // session responds, the first switch is no longer current and leaves the device muted.
    const isCurrent = this.microphoneSwitches.begin();
    return this.switching(
      async () => {
        // Mute the device first: the session may take a while to respond, and a call may be waiting.
        if (!on) await local.setMicrophone(false);
        if (session && !local.screen) await session.setMicrophone(on);
        if (on && isCurrent()) await local.setMicrophone(true);
      },
      local.screen ? 'Não foi possível ajustar o microfone. Tente novamente.' : deviceFailure,
    );
  }

  toggleCamera(): void {
    if (!this.screenSharing && !this.audioOnly) void this.setCamera(!this.cameraEnabled);
  }

  private async setCamera(on: boolean): Promise<boolean> {
    const { local, session } = this;
    const isCurrent = this.cameraSwitches.begin();
    return this.switching(async () => {
      // Done first, so the camera is off even if the session then fails or never responds.
      if (!on) await local.setCamera(false);
      if (session) await session.setCamera(on);
      if (on && isCurrent()) await local.setCamera(true);
    });
  }

  async switchCamera(): Promise<void> {
    const { controller, local } = this;
    if (this.screenSharing || this.audioOnly || controller.features.effects.isChanging) return;
    await this.switching(() => local.switchCamera(), 'Não foi possível trocar a câmera.');
  }

  /** Returns whether `change` succeeded. A failure is shown in the room. */
  async switching(change: () => Promise<void>, failure = deviceFailure): Promise<boolean> {
    try {
      await change();
      // False if the live was closed during the change, even though nothing failed.
      return this.controller.isOpen;
    } catch (error) {
      logStep('media: device or sound not switched', error);
      this.showMessage(error instanceof ApiFailure ? error.source : failure);
      return false;
    }
  }

  /** Shows a message in the room for a few seconds. */
  showMessage(source: string): void {
    const { controller } = this;
    if (!controller.isOpen) return;
    this.deviceMessage = tr(source);
    controller.notify();
    // A message shown four seconds after another gets its own six seconds, and isn't cleared by
    // the older timer.
    clearTimeout(this.deviceMessageTimer);
    this.deviceMessageTimer = setTimeout(() => {
      this.deviceMessage = undefined;
      controller.notify();
    }, deviceMessageTime);
  }

  async muteForPrivateCall(video = true): Promise<void> {
    const { controller } = this;
    if (!controller.isOpen) return;
    // Comes first, because a camera that Safari has paused must be closed even for an audio call,
    // which otherwise leaves the camera alone.
    closePausedDevices();
    this.local.screen?.silenceForCall();
    const published: Array<Promise<boolean>> = [];
    // While a live is being prepared there is no room yet, but its camera may already be opening.
    const mayPublish = (controller.isHosting || !controller.room) && !this.audioOnly;
    // Don't check `microphoneEnabled` and `cameraEnabled`: a device may just be starting.
    if (mayPublish) published.push(this.setMicrophone(false));
    let freed: Promise<void> | undefined;
    if (mayPublish && video && !this.screenSharing) {
      // Closes the camera so that the call can open it. The switch below then tells the connection
      // to the audience that it is off.
      freed = this.local.freeCamera();
      published.push(this.setCamera(false));
    }
    // Everything runs side by side, so a slow vendor doesn't delay silencing the sound or freeing
    // the camera.
    await Promise.all([this.sound.mute(), controller.features.seats.microphone.silence(), freed, ...published]);
    // Rejecting keeps the call from starting while the live may still transmit it.
    if (controller.isOpen && (await Promise.all(published)).includes(false)) {
      throw connectionFailure(deviceFailure);
    }
  }

  // Cleanup

  async drop(): Promise<void> {
    // The fields are taken over and cleared before the first await, so that a new join can set its
    // own while the old connection closes.
    const { session, lease } = this;
    clearTimeout(this.watchdog);
    clearTimeout(this.deviceMessageTimer);
    this.deviceMessage = undefined;
    this.closeLink();
    this.unsubscribe?.();
    this.unsubscribe = undefined;
    this.session = undefined;
    this.lease = undefined;
    await session?.close();
    await lease?.release();
  }

  private closeLink(): void {
    // Otherwise a pending warm-up would create a new link after this one was closed.
    clearTimeout(this.warming);
    this.link?.close();
    this.link = undefined;
  }

  async stopLocal(): Promise<void> {
    // The effects work on the camera, so they let go of it before it stops.
    this.controller.features.effects.release();
    await this.local.stop();
  }
}
