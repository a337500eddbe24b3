import { withTimeout } from '../../device/timeout.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { PictureFilter } from '../capture/local_media.ts';
import type { FromEffectsWorker, ToEffectsWorker } from './effects_messages.ts';
import { openPictureWay, type PictureWay } from './picture_way.ts';

/** The face model has 10 MB. */
const loadingLimit = 60_000;
const firstPictureLimit = 5_000;
/**
 * In seconds. A crashed worker sends no error, and the viewers' picture would freeze. Ticks are counted instead of
 * comparing times, so that a phone waking from sleep doesn't look like a crash.
 */
const longestSilence = 3;
/**
 * How long black frames are sent after the camera is switched off. They replace the last frame on the viewers' screens.
 */
const farewell = 1_000;

/** The effects on one camera. `load` starts the workers, and `close` stops them. */
export class CameraEffects implements PictureFilter {
  /** Called when no more frames come. The camera must then be sent without effects. */
  onLost: (() => void) | undefined;

  private worker: Worker | undefined;
  private loading: Promise<void> | undefined;
  private way: PictureWay | undefined;
  private camera: MediaStreamTrack | undefined;
  private silence = 0;
  private watch: ReturnType<typeof setInterval> | undefined;
  private resting: ReturnType<typeof setTimeout> | undefined;
  private readonly listeners = new Set<(message: FromEffectsWorker) => void>();

  /** Loads the face model, which the first effect needs. */
  load(): Promise<void> {
    if (this.loading) return this.loading;
    const worker = new Worker(new URL('./effects_worker.ts', import.meta.url), { type: 'module' });
    this.worker = worker;
    worker.onmessage = ({ data }: MessageEvent<FromEffectsWorker>) => this.received(data);
    worker.onerror = () => this.received({ kind: 'failed', reason: 'broken worker' });
    this.loading = this.hear('ready', loadingLimit).then(() => {});
    // The caller handles the error. The next attempt starts a new worker.
    this.loading.catch(() => this.worker === worker && this.close());
    return this.loading;
  }

  /** Applies an effect, or replaces the current one. Resolves when the first frame can be sent. */
  async putOn(id: string, camera: MediaStreamTrack): Promise<void> {
    await this.load();
    this.say({ kind: 'effect', id });
    const answer = this.hear('effect', loadingLimit, (answer) => answer.id === id);
    // While no frames are sent, `watchLife` can't notice a crashed worker. So it is closed here, and the next attempt
    // starts a new one.
    answer.catch(() => this.way || this.close());
    const { failed } = await answer;
    if (failed) throw new Error(`effect ${id}: not loaded`);
    if (this.way) return;
    const way = openPictureWay((message, transfer) => this.say(message, transfer));
    this.way = way;
    try {
      this.camera = camera;
      way.track.contentHint = 'motion';
      way.take(camera);
      await this.hear('alive', firstPictureLimit);
    } catch (error) {
      this.takeOff();
      throw error;
    }
    this.watchLife();
  }

  get track(): MediaStreamTrack | undefined {
    return this.way?.track;
  }

  take(camera: MediaStreamTrack): void {
    const { way } = this;
    clearTimeout(this.resting);
    this.camera = camera;
    this.silence = 0;
    if (!way) return;
    way.track.enabled = camera.enabled;
    way.take(camera);
  }

  letGo(): void {
    this.way?.rest();
  }

  switch(on: boolean): void {
    const { way, camera } = this;
    clearTimeout(this.resting);
    if (!way || !camera) return;
    way.track.enabled = on;
    if (on) this.take(camera);
    else this.resting = setTimeout(() => way.rest(), farewell);
  }

  /** Removes the effect, and keeps the model for the next one. */
  takeOff(): void {
    clearInterval(this.watch);
    clearTimeout(this.resting);
    this.way?.rest();
    this.way?.track.stop();
    this.way = undefined;
    this.camera = undefined;
    this.say({ kind: 'rest' });
  }

  close(): void {
    this.takeOff();
    this.received({ kind: 'failed', reason: 'closed' });
    this.worker?.terminate();
    this.worker = undefined;
    this.loading = undefined;
  }

  private watchLife(): void {
    this.silence = 0;
    clearInterval(this.watch);
    this.watch = setInterval(() => {
      const { camera, way } = this;
      // A camera that is off, lost or paused by the device gives no frames.
      const hasPictures = way?.track.enabled && camera?.readyState === 'live' && !camera.muted;
      this.silence = hasPictures ? this.silence + 1 : 0;
      if (this.silence > longestSilence) this.lost('silent');
    }, 1_000);
  }

  private lost(reason: string): void {
    logStep(`effects: lost, ${reason}`);
    const wasOn = this.way !== undefined;
    // The next effect starts a new worker.
    this.close();
    if (wasOn) this.onLost?.();
  }

  private received(message: FromEffectsWorker): void {
    if (message.kind === 'alive') this.silence = 0;
    this.way?.received(message);
    for (const listener of [...this.listeners]) listener(message);
    if (message.kind === 'failed' && this.worker && message.reason !== 'closed') this.lost(message.reason);
  }

  private say(message: ToEffectsWorker, transfer: Transferable[] = []): void {
    this.worker?.postMessage(message, transfer);
  }

  private hear<Kind extends FromEffectsWorker['kind']>(
    kind: Kind,
    limit: number,
    fits: (message: FromEffectsWorker & { kind: Kind }) => boolean = () => true,
  ): Promise<FromEffectsWorker & { kind: Kind }> {
    const { listeners } = this;
    const { promise, resolve, reject } = Promise.withResolvers<FromEffectsWorker & { kind: Kind }>();
    const listener = (message: FromEffectsWorker) => {
      if (message.kind === 'failed') reject(new Error(message.reason));
      else if (message.kind === kind && fits(message as never)) resolve(message as never);
    };
    listeners.add(listener);
    return withTimeout(promise, limit).finally(() => listeners.delete(listener));
  }
}
