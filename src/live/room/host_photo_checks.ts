import { base64 } from '../../data/base64.ts';
import { isJsonMap } from '../../data/json.ts';
import { captureHostPhoto } from '../../media/capture/host_photo.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from './live_controller.ts';

const interval = 60_000;

/**
 * Proves that the host is present, if the back-end asks for it, by sending a small camera picture at most once a
 * minute. Failures are only logged: the next interval tries again.
 */
export class HostPhotoChecks {
  private timer: ReturnType<typeof setInterval> | undefined;
  private isSending = false;
  private nextAt = 0;

  constructor(private readonly controller: LiveController) {}

  /** Starts or stops the checks. Called when `facts.safety` has changed. */
  sync(): void {
    const { controller } = this;
    const isAsked =
      controller.isHosting &&
      controller.isOpen &&
      !controller.room?.ended &&
      controller.facts.safety.presenceEnabled === true;
    if (!isAsked || !this.isSupported) {
      this.stop();
      return;
    }
    this.timer ??= setInterval(() => void this.sendPhoto(), interval);
    void this.sendPhoto();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  /** Audio rooms and shared screens don't show the host. */
  private get isSupported(): boolean {
    return this.controller.room?.audioOnly !== true && !this.controller.media.screenSharing;
  }

  private async sendPhoto(): Promise<void> {
    const { controller } = this;
    const { peerId, room, facts, media } = controller;
    const isOnAir =
      controller.isOpen && controller.isHosting && media.cameraEnabled && controller.phase === 'connected';
    if (this.isSending || !isOnAir || !room || peerId === undefined || Date.now() < this.nextAt) return;
    const isCurrent = controller.currentJoin();
    const path = `/lives/${encodeURIComponent(room.id)}/presence`;
    this.isSending = true;
    this.nextAt = Date.now() + interval;
    try {
      const body = { peerId, captureSupported: this.isSupported };
      const { nonce } = await controller.api.request('POST', `${path}/challenge`, { body });
      if (!isCurrent() || typeof nonce !== 'string') return;
      const frame = await this.capture();
      // The host may have switched the camera off while the picture was taken.
      if (!isCurrent() || !frame || !media.cameraEnabled) return;
      const { safety } = await controller.api.request('POST', path, {
        body: { peerId, nonce, image: await base64(frame) },
      });
      if (!isCurrent() || !isJsonMap(safety)) return;
      facts.safety = { ...safety };
      controller.notify();
    } catch (error) {
      logStep('presence: photo not sent', error);
    } finally {
      this.isSending = false;
    }
  }

  private async capture(): Promise<Blob | undefined> {
    const { session, local } = this.controller.media;
    const stream = session ? session.video : local.stream;
    const [track] = stream?.getVideoTracks() ?? [];
    return track && captureHostPhoto(track);
  }
}
