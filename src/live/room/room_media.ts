import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { LocalMedia } from '../../media/capture/local_media.ts';
import { LiveMediaConfig } from '../../media/media_config.ts';
import { LiveMediaSession } from '../../media/media_session.ts';
import type { MediaSwitches } from '../../media/media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../../media/phone_sound.ts';
import { RelayLink } from '../../media/relay/relay_link.ts';
import { createLiveMediaTransport } from '../../media/vendors/choose_vendor.ts';
import type { LiveVideoView } from '../../media/video_view.tsx';
import { Latest } from '../../toolkit/latest.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { JoinedRoom, LiveCore } from './live_core.ts';
import { endRoom } from './room_ending.ts';
import { RoomSound, setLivePlayback } from './room_sound.ts';

const deviceFailure = 'Não foi possível alterar o dispositivo. Tente novamente.';
const connectingLimit = 20_000;
/** How long the room says that a device didn't do what it was told. */
const deviceTextTime = 6_000;

/**
 * Sound and picture of a room: the own road over the relay, or a session over a vendor's or an audio room's transport.
 * What becomes of them is the room's phase.
 */
export class RoomMedia {
  readonly local = new LocalMedia();
  readonly sound: RoomSound;
  /** Tests put their own vendors here. */
  createTransport = createLiveMediaTransport;

  session: LiveMediaSession | undefined;
  private readonly microphoneSwitches = new Latest();
  private readonly cameraSwitches = new Latest();
  private lease: NativeRtcAudioLease | undefined;
  private forgetSession: (() => void) | undefined;
  private watchdog: ReturnType<typeof setTimeout> | undefined;
  private warming: ReturnType<typeof setTimeout> | undefined;
  private deviceTextTimer: ReturnType<typeof setTimeout> | undefined;

  /** `link`: the own road, absent on a vendor's and in audio rooms. One may have been prepared before the room was known. */
  constructor(
    protected readonly core: LiveCore,
    public link?: RelayLink,
  ) {
    this.sound = new RoomSound(core, this);
    this.local.addListener(() => core.notify());
    this.local.onTrackReplaced = async (track) => {
      await (this.session ? this.session.transport.replaceTrack(track) : this.link?.replaceTrack(track));
    };
    this.local.onCameraClosing = () => this.session?.transport.letGoOfCamera();
    this.local.onDeviceLost = () => {
      this.tell('Câmera e microfone precisam estar disponíveis.');
      // A vendor goes on showing the last picture until it hears that the camera is off.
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

  private get picture(): MediaStream | undefined {
    return this.local.stream ?? (this.session ? this.session.video : this.remoteStream);
  }

  /** A shared screen is watched whole, and its letters the right way round. */
  get screenSharing(): boolean {
    return this.local.screen !== undefined || this.core.room?.fromMobileScreen === true;
  }

  private get audioOnly(): boolean {
    return this.core.room?.audioOnly === true;
  }

  videoView(cover: boolean): LiveVideoView {
    const { hosting, room } = this.core;
    const { picture } = this;
    return {
      stream: picture,
      cover: cover && !room?.screenContent,
      mirror: hosting && this.local.frontCamera && !this.screenSharing,
      muted: hosting,
      soundOnly: picture?.getVideoTracks().length === 0,
    };
  }

  // Joining

  warmUp(): void {
    // A browser's first connection takes a while to make: the request beside which this runs goes out before.
    clearTimeout(this.warming);
    this.warming = setTimeout(() => {
      this.link ??= new RelayLink(this.local.stream);
      this.link.warmUp();
    });
  }

  async open(joined: JoinedRoom): Promise<void> {
    const { core, local } = this;
    if (local.screen && !core.hosting) {
      throw connectionFailure('Não foi possível iniciar esta transmissão. Prepare uma nova live.');
    }
    const media = jsonMap(joined.answer.media);
    if (this.audioOnly) {
      this.closeLink();
      return core.features.seats.open(joined, media);
    }
    const config = Object.keys(media).length > 0 ? new LiveMediaConfig(media) : undefined;
    if (config && config.provider !== 'orvik') return this.openVendor(joined, config);
    const { mediaProvider } = jsonMap(joined.answer.live);
    if (!config && mediaProvider !== undefined && mediaProvider !== null && mediaProvider !== 'orvik') {
      throw connectionFailure('Esta transmissão está indisponível no momento.');
    }
    await this.openRelay(joined);
  }

  private async openRelay({ roomId, peerId, answer, current }: JoinedRoom): Promise<void> {
    const { core, local } = this;
    const lease = await NativeRtcAudioSessions.shared.acquire();
    if (!current()) return void lease.release();
    this.lease = lease;
    this.requireCapture();
    // The prepared connection only serves the one it was made for.
    if (this.link && this.link.outgoing !== (core.hosting ? local.stream : undefined)) this.closeLink();
    clearTimeout(this.warming);
    this.link ??= new RelayLink(core.hosting ? local.stream : undefined);
    const { link } = this;
    link.addListener(() => this.linkChanged(link));
    await link.open(jsonList(answer.iceServers) as RTCIceServer[], async (sdp) => {
      const path = `/lives/${encodeURIComponent(roomId)}/media`;
      const body = { peerId, description: { type: 'offer', sdp } };
      const description = jsonMap((await core.api.request('POST', path, { body })).description);
      if (description.type !== 'answer' || typeof description.sdp !== 'string') {
        throw connectionFailure('Resposta do servidor de vídeo inválida.');
      }
      return description.sdp;
    });
    if (current() && link === this.link) await core.startRoomSync(current);
  }

  private requireCapture(): void {
    if (!this.core.hosting || this.local.stream) return;
    // The page of a screen live was loaded anew: what it shared is gone.
    const missing = this.screenSharing
      ? 'O compartilhamento de tela foi interrompido.'
      : 'Prepare sua câmera antes de transmitir.';
    throw connectionFailure(missing);
  }

  private async openVendor({ roomId, peerId, current }: JoinedRoom, config: LiveMediaConfig): Promise<void> {
    const { core, local } = this;
    this.closeLink();
    if (config.publisher !== core.hosting) throw connectionFailure('Permissão de vídeo inválida.');
    this.requireCapture();
    const transport = await this.createTransport(config.provider);
    if (!current()) return;
    if (core.hosting && this.screenSharing) {
      if (!local.screen?.stream || !config.screenCapture) {
        throw connectionFailure('O compartilhamento de tela foi interrompido.');
      }
      transport.configureScreenCapture(local.screen);
    } else if (core.hosting) transport.configureCamera(local);
    const session = new LiveMediaSession(
      config,
      transport,
      () => core.serverNow,
      async () => {
        const path = `/lives/${encodeURIComponent(roomId)}/media/token`;
        const answer: JsonMap = await core.api.request('POST', path, { body: { peerId } });
        return new LiveMediaConfig(jsonMap(answer.media));
      },
    );
    await this.runSession(session, {
      camera: this.cameraEnabled,
      microphone: this.microphoneEnabled,
      sound: this.sound.enabled,
    });
    if (current() && session === this.session) await core.startRoomSync(current);
  }

  async runSession(session: LiveMediaSession, switches: MediaSwitches): Promise<void> {
    this.session = session;
    this.forgetSession = session.addListener(() => this.sessionChanged());
    await session.start(switches);
    if (session === this.session) this.sessionChanged();
  }

  // What becomes of the media

  private linkChanged(link: RelayLink): void {
    const { core } = this;
    if (link !== this.link || !core.isOpen || core.phase === 'ended' || core.room?.ended) return;
    if (link.stream) setLivePlayback(link.stream, this.sound.enabled);
    if (link.state === 'failed') {
      this.fail();
      return;
    }
    if (link.state === 'connected' && core.phase !== 'connected') {
      clearTimeout(this.watchdog);
      core.phase = 'connected';
      core.statusMessage = undefined;
    } else if (link.state === 'interrupted' && core.phase !== 'interrupted') {
      core.phase = 'interrupted';
      core.statusMessage = tr('A conexão oscilou. Tentando recuperar o vídeo…');
    }
    core.notify();
  }

  private sessionChanged(): void {
    const { core, session } = this;
    if (!session || !core.isOpen || core.phase === 'ended' || (this.audioOnly && core.phase === 'failed')) return;
    if (session.transport.replaced) core.stayAway();
    core.phase = session.state === 'closed' ? 'failed' : session.state;
    core.statusMessage = session.message;
    const playback = session.transport.output?.playback;
    if (playback) this.sound.report(playback);
    if (core.phase === 'connected') clearTimeout(this.watchdog);
    if (core.phase === 'failed') this.afterFailure();
    core.notify();
  }

  watchConnecting(): void {
    clearTimeout(this.watchdog);
    this.watchdog = setTimeout(() => {
      if (this.core.phase === 'connecting') this.fail();
    }, connectingLimit);
  }

  private fail(): void {
    const { core } = this;
    if (!core.isOpen || core.phase === 'ended') return;
    core.phase = 'failed';
    if (this.audioOnly) core.statusMessage = tr('A conexão com a sala foi interrompida. Tente novamente.');
    else if (core.hosting) {
      core.statusMessage = tr('O envio do vídeo foi interrompido. Encerre esta sala e prepare uma nova transmissão.');
    } else core.statusMessage = tr('O vídeo foi interrompido. Toque em reconectar para continuar.');
    this.afterFailure();
    core.notify();
  }

  private afterFailure(): void {
    const { core } = this;
    core.features.battles.stopOpponent();
    if (this.audioOnly) void core.dropPeer();
    else if (core.hosting && this.local.screen) void this.endScreenLive();
  }

  /** A screen live without media must not go on: its host looks at a game, not at this room. */
  private async endScreenLive(): Promise<void> {
    const { core } = this;
    const { room } = core;
    core.outdateJoins();
    core.stopRoomSync();
    await this.stopLocal();
    await core.leavePeer();
    if (room) await endRoom(core, room.id).catch(logFailure('live: not ended without its screen'));
  }

  // Switches

  toggleMicrophone(): void {
    const { core, local } = this;
    if (this.audioOnly) core.features.seats.microphone.toggle();
    else void this.setMicrophone(!local.microphoneEnabled);
  }

  private async setMicrophone(on: boolean): Promise<boolean> {
    const { local, session } = this;
    const newest = this.microphoneSwitches.begin();
    return this.switching(
      async () => {
        // Silent at once, however long it takes until the room knows. A call may want that while it is switched on.
        if (!on) await local.setMicrophone(false);
        if (session && !local.screen) await session.setMicrophone(on);
        if (on && newest()) await local.setMicrophone(true);
      },
      local.screen ? 'Não foi possível ajustar o microfone. Tente novamente.' : deviceFailure,
    );
  }

  toggleCamera(): void {
    if (!this.screenSharing && !this.audioOnly) void this.setCamera(!this.cameraEnabled);
  }

  private async setCamera(on: boolean): Promise<boolean> {
    const { local, session } = this;
    const newest = this.cameraSwitches.begin();
    return this.switching(async () => {
      if (!on) await local.setCamera(false);
      if (session) await session.setCamera(on);
      if (on && newest()) await local.setCamera(true);
    });
  }

  async switchCamera(): Promise<void> {
    const { core, local } = this;
    if (this.screenSharing || this.audioOnly || core.features.effects.changing) return;
    await this.switching(() => local.switchCamera(), 'Não foi possível trocar a câmera.');
  }

  /** Whether it worked; what didn't is told in the room. */
  async switching(change: () => Promise<void>, failure = deviceFailure): Promise<boolean> {
    try {
      await change();
      return this.core.isOpen;
    } catch (error) {
      logStep('media: not switched', error);
      this.tell(error instanceof ApiFailure ? error.source : failure);
      return false;
    }
  }

  /** For a moment, in the room. */
  tell(source: string): void {
    const { core } = this;
    if (!core.isOpen) return;
    const text = tr(source);
    core.statusMessage = text;
    core.notify();
    clearTimeout(this.deviceTextTimer);
    this.deviceTextTimer = setTimeout(() => {
      if (core.statusMessage !== text) return;
      core.statusMessage = undefined;
      core.notify();
    }, deviceTextTime);
  }

  async muteForPrivateCall(video = true): Promise<void> {
    const { core } = this;
    if (!core.isOpen) return;
    const published: Array<Promise<boolean>> = [];
    // Before there is a room, a camera may still be opening for it.
    const mayPublish = (core.hosting || !core.room) && !this.audioOnly;
    // Whatever the switches say: what counts is what is really sent.
    if (mayPublish) published.push(this.setMicrophone(false));
    if (mayPublish && video && !this.screenSharing) published.push(this.setCamera(false));
    // Of a seat on this page only another tab can have taken the microphone.
    await Promise.all([this.sound.mute(), core.features.seats.microphone.silence(), ...published]);
    // The call must not begin while the live still carries it.
    if (core.isOpen && (await Promise.all(published)).includes(false)) {
      throw connectionFailure(deviceFailure);
    }
  }

  // Giving back

  async drop(): Promise<void> {
    const { session, lease } = this;
    clearTimeout(this.watchdog);
    clearTimeout(this.deviceTextTimer);
    this.closeLink();
    this.forgetSession?.();
    this.forgetSession = undefined;
    this.session = undefined;
    this.lease = undefined;
    await session?.close();
    await lease?.release();
  }

  private closeLink(): void {
    clearTimeout(this.warming);
    this.link?.close();
    this.link = undefined;
  }

  async stopLocal(): Promise<void> {
    this.core.features.effects.release();
    await this.local.stop();
  }
}
