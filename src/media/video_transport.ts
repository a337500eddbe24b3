import { connectionFailure } from '../data/api_failure.ts';
import { logStep } from '../toolkit/step_log.ts';
import type { MobileScreenCapture } from './capture/screen_capture.ts';
import type { LiveMediaConfig } from './media_config.ts';
import { LiveMediaTransport } from './media_transport.ts';

/**
 * The way of a live's picture over a vendor: a host sends camera or screen, a viewer receives the host and nobody else.
 * What is received is played where the picture is shown, sound included.
 */
export abstract class VideoTransport extends LiveMediaTransport {
  protected screen: MobileScreenCapture | undefined;
  /** Stays the same while its tracks come and go, so that whoever plays it goes on. */
  private readonly shown = new MediaStream();

  override configureScreenCapture(capture: MobileScreenCapture): void {
    this.screen = capture;
  }

  override get video(): MediaStream | undefined {
    return !this.closed && this.shown.getVideoTracks().length > 0 ? this.shown : undefined;
  }

  protected show(tracks: readonly MediaStreamTrack[]): void {
    for (const track of this.shown.getTracks()) if (!tracks.includes(track)) this.shown.removeTrack(track);
    for (const track of tracks) this.shown.addTrack(track);
    this.changed();
  }

  /** The first thing to do with a media map. */
  protected begin(config: LiveMediaConfig): void {
    this.config = config;
    if (!config.publisher) return;
    if (config.screenCapture && !this.screen?.stream) {
      throw connectionFailure('Autorize a captura da tela antes de iniciar a transmissão.');
    }
    if (!config.screenCapture && this.screen) {
      throw connectionFailure('A autorização não corresponde a esta transmissão.');
    }
  }

  /** What nobody waits for: its failure is the transport's. */
  protected async guarded(action: () => Promise<unknown>): Promise<void> {
    if (this.closed) return;
    try {
      await action();
    } catch (error) {
      logStep('media: not steered', error);
      this.failed('Não foi possível controlar o vídeo. Reconecte à sala.');
    }
  }

  protected lost(): void {
    this.failed('A conexão com a live foi interrompida. Tente novamente.');
  }

  async renew(config: LiveMediaConfig): Promise<void> {
    if (!this.closed) this.config = config;
  }
}
