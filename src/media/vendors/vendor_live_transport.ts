import { connectionFailure } from '../../data/api_failure.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LocalMedia } from '../capture/local_media.ts';
import type { MobileScreenCapture } from '../capture/screen_capture.ts';
import type { LiveMediaConfig } from '../media_config.ts';
import { LiveMediaTransport, type MediaSwitches } from '../media_transport.ts';
import { type NativeRtcAudioLease, NativeRtcAudioSessions } from '../native_audio_sessions.ts';
import type { VendorClient, VendorEvents } from './vendor_client.ts';

const notReceived = 'A conexão com a live foi interrompida. Tente novamente.';
const notSent = 'O envio do vídeo foi interrompido. Encerre esta sala e prepare uma nova transmissão.';

/**
 * A live over a vendor. A host sends camera or screen, a viewer receives only the host. `VideoView` plays sound and
 * picture.
 */
export abstract class VendorLiveTransport<Id> extends LiveMediaTransport {
  protected abstract readonly client: VendorClient<Id>;
  protected screen: MobileScreenCapture | undefined;
  private camera: LocalMedia | undefined;
  private sound = false;
  private lease: NativeRtcAudioLease | undefined;
  /** Whether this device is connected to the vendor, whatever the host sends. */
  private isConnected = false;
  private hostWasConnected = false;
  /** The same stream for as long as the transport lives, so that players don't restart when its tracks change. */
  private readonly shown = new MediaStream();

  protected readonly events: VendorEvents<Id> = {
    changed: () => void this.follow(),
    stateChanged: (state) => {
      if (state === 'lost') this.failed(this.config.publisher ? notSent : notReceived);
      else if (state === 'replaced') this.failAsReplaced();
      else {
        this.isConnected = state === 'connected';
        this.reportState();
      }
      if (state === 'connected') void this.guarded(() => NativeRtcAudioSessions.shared.reconcile());
    },
    authorisationEnds: () => this.requestRenewal?.(),
    microphoneLost: () => {},
    spoken: () => {},
  };

  /** The vendor's id of the host, whom viewers receive. */
  protected abstract get host(): Id;

  /** Joins the vendor's room. Rejects an incomplete media map. */
  protected join(config: LiveMediaConfig): Promise<void> {
    return this.client.join(config);
  }

  override configureScreenCapture(capture: MobileScreenCapture): void {
    this.screen = capture;
  }

  override configureCamera(camera: LocalMedia): void {
    this.camera = camera;
  }

  async connect(config: LiveMediaConfig, { camera, sound }: MediaSwitches): Promise<void> {
    this.config = config;
    this.sound = sound;
    this.checkScreen();
    const lease = await NativeRtcAudioSessions.shared.acquire();
    if (this.closed) return void lease.release();
    this.lease = lease;
    await this.join(config);
    if (this.closed) return;
    await NativeRtcAudioSessions.shared.reconcile();
    if (config.publisher && !this.closed) await this.publish(camera);
    if (this.closed) return;
    await this.follow();
    // An error or an interruption was already reported.
    if (this.state !== 'connecting') return;
    this.isConnected = true;
    this.reportState();
  }

  /** For a viewer, a disconnected host also counts as an interruption. */
  private reportState(): void {
    const isHostAway = this.hostWasConnected && this.client.received.length === 0;
    this.report(this.isConnected && !isHostAway ? 'connected' : 'interrupted');
  }

  /** After a failure, a host also leaves the room, because the client may still be sending one of the tracks. */
  protected override failed(text: string): void {
    const { publisher } = this.config;
    // Leaving makes some clients report a lost connection.
    if (this.closed || (publisher && this.state === 'failed')) return;
    super.failed(text);
    if (publisher) void this.clean(() => this.client.close());
  }

  private checkScreen(): void {
    const { publisher, screenCapture } = this.config;
    if (!publisher) return;
    if (screenCapture && !this.screen?.stream) {
      throw connectionFailure('Autorize a captura da tela antes de iniciar a transmissão.');
    }
    if (!screenCapture && this.screen) {
      throw connectionFailure('A autorização não corresponde a esta transmissão.');
    }
  }

  private async publish(camera: boolean): Promise<void> {
    const { client, screen } = this;
    const { stream } = this.capture ?? {};
    if (!stream) throw new Error('Capture not ready');
    await client.send(stream);
    if (!screen && !camera) await client.setCamera(false);
  }

  private async follow(): Promise<void> {
    await this.guarded(async () => {
      const { client, config } = this;
      if (!config.publisher) await client.receive((id) => id === this.host);
      this.showTracks();
    });
  }

  private showTracks(): void {
    const { client, shown } = this;
    const own = this.capture?.stream?.getVideoTracks().slice(0, 1) ?? [];
    const tracks = this.config.publisher ? own : client.received.map(({ track }) => track);
    // During a reconnect, all tracks are gone. The last frame stays on the screen meanwhile.
    if (tracks.length === 0 && !this.isConnected) return;
    // Clients enable a track themselves when its sender unmutes.
    if (!this.config.publisher) for (const track of tracks) if (track.kind === 'audio') track.enabled = this.sound;
    for (const track of shown.getTracks()) if (!tracks.includes(track)) shown.removeTrack(track);
    for (const track of tracks) shown.addTrack(track);
    this.hostWasConnected ||= !this.config.publisher && tracks.length > 0;
    if (this.state === 'connected' || this.state === 'interrupted') this.reportState();
    else this.changed();
  }

  override get video(): MediaStream | undefined {
    return !this.closed && this.shown.getTracks().length > 0 ? this.shown : undefined;
  }

  async setSound(on: boolean): Promise<void> {
    this.sound = on;
    if (!this.closed) this.showTracks();
  }

  async setMicrophone(on: boolean): Promise<void> {
    if (!this.closed && this.config.publisher && !this.screen) await this.client.setMicrophone?.(on);
  }

  async setCamera(on: boolean): Promise<void> {
    if (!this.closed && this.config.publisher && !this.screen) await this.client.setCamera(on);
  }

  override async replaceTrack(track: MediaStreamTrack): Promise<void> {
    if (this.closed || !this.camera) return;
    await this.client.replace(track);
    this.showTracks();
  }

  override releaseCamera(): void {
    this.client.releaseVideo?.();
  }

  /** What the host sends. */
  private get capture(): MobileScreenCapture | LocalMedia | undefined {
    return this.screen ?? this.camera;
  }

  /** Runs an action that no caller waits for. An error sets the state `failed`. */
  private async guarded(action: () => Promise<unknown>): Promise<void> {
    if (this.closed) return;
    try {
      await action();
    } catch (error) {
      logStep('media: connection not updated', error);
      this.failed('Não foi possível controlar o vídeo. Reconecte à sala.');
    }
  }

  async renew(config: LiveMediaConfig): Promise<void> {
    if (this.closed) return;
    await this.client.renew(config.token);
    this.config = config;
  }

  async close(): Promise<void> {
    if (this.closed) return;
    this.closed = true;
    this.clearListeners();
    await this.clean(() => this.client.close());
    await this.lease?.release({ nativeSessionChanged: true });
  }
}
