import { base64 } from '../../data/base64.ts';
import { isJsonMap } from '../../data/json.ts';
import { captureHostPhoto } from '../../media/capture/host_photo.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveCore } from './live_core.ts';
import type { RoomFacts } from './room_facts.ts';
import type { RoomMedia } from './room_media.ts';

const interval = 60_000;

/**
 * Shows the back-end that a host is still there, where it asks for that: a small picture of the camera, once a minute at
 * most. Whatever goes wrong disturbs nobody; the next minute brings another try.
 */
export class HostPhotoChecks {
  private timer: ReturnType<typeof setInterval> | undefined;
  private answering = false;
  private nextAt = 0;

  constructor(
    private readonly core: LiveCore,
    private readonly media: RoomMedia,
    private readonly facts: RoomFacts,
  ) {}

  /** What the back-end wants to be safe of has changed. */
  sync(): void {
    const { core, facts } = this;
    const isAsked = core.hosting && core.isOpen && !core.room?.ended && facts.safety.presenceEnabled === true;
    if (!isAsked || !this.isSupported) {
      this.stop();
      return;
    }
    this.timer ??= setInterval(() => void this.answer(), interval);
    void this.answer();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  /** Neither a voice nor a shared screen shows a person. */
  private get isSupported(): boolean {
    return this.core.room?.audioOnly !== true && !this.media.screenSharing;
  }

  private async answer(): Promise<void> {
    const { core, media, facts } = this;
    const { peerId, room } = core;
    const isOnAir = core.isOpen && core.hosting && media.cameraEnabled && core.phase === 'connected';
    if (this.answering || !isOnAir || !room || peerId === undefined || Date.now() < this.nextAt) return;
    const current = core.currentJoin();
    const path = `/lives/${encodeURIComponent(room.id)}/presence`;
    this.answering = true;
    this.nextAt = Date.now() + interval;
    try {
      const body = { peerId, captureSupported: this.isSupported };
      const { nonce } = await core.api.request('POST', `${path}/challenge`, { body });
      if (!current() || typeof nonce !== 'string') return;
      const frame = await this.capture();
      // Whoever has switched the camera off meanwhile doesn't show themselves.
      if (!current() || !frame || !media.cameraEnabled) return;
      const { safety } = await core.api.request('POST', path, { body: { peerId, nonce, image: await base64(frame) } });
      if (!current() || !isJsonMap(safety)) return;
      facts.safety = { ...safety };
      core.notify();
    } catch (error) {
      logStep('presence: not shown', error);
    } finally {
      this.answering = false;
    }
  }

  private async capture(): Promise<Blob | undefined> {
    const { session, local } = this.media;
    const stream = session ? session.video : local.stream;
    const [track] = stream?.getVideoTracks() ?? [];
    return track && captureHostPhoto(track);
  }
}
