import { withTimeout } from '../../device/timeout.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { PictureFilter } from '../capture/local_media.ts';
import type { FromEffectsWorker, ToEffectsWorker } from './effects_messages.ts';
import { openPictureWay, type PictureWay } from './picture_way.ts';

/** The model is as large as a short film. */
const loadingLimit = 60_000;
const firstPictureLimit = 5_000;
/**
 * Seconds. A worker that dies says nothing, and viewers would look at a picture that stands still. They are counted, not
 * measured: a phone that has slept finds everything as it was.
 */
const longestSilence = 3;
/** So long pictures go on when the camera is switched off: black ones, that wipe the last one off the screens of others. */
const farewell = 1_000;

/** The effects on one camera. Nothing is loaded before `load`, and everything is given back by `close`. */
export class CameraEffects implements PictureFilter {
  /** No more pictures come: the camera has to be sent as it is. */
  onLost: (() => void) | undefined;

  private worker: Worker | undefined;
  private loading: Promise<void> | undefined;
  private way: PictureWay | undefined;
  private camera: MediaStreamTrack | undefined;
  private silence = 0;
  private watch: ReturnType<typeof setInterval> | undefined;
  private resting: ReturnType<typeof setTimeout> | undefined;
  private readonly listeners = new Set<(message: FromEffectsWorker) => void>();

  /** Begins to load the model, which the first effect needs. */
  load(): Promise<void> {
    if (this.loading) return this.loading;
    const worker = new Worker(new URL('./effects_worker.ts', import.meta.url), { type: 'module' });
    this.worker = worker;
    worker.onmessage = ({ data }: MessageEvent<FromEffectsWorker>) => this.received(data);
    worker.onerror = () => this.received({ kind: 'failed', reason: 'broken worker' });
    this.loading = this.hear('ready', loadingLimit).then(() => {});
    // Whoever puts an effect on hears of it; the next attempt loads anew.
    this.loading.catch(() => this.worker === worker && this.close());
    return this.loading;
  }

  /** Puts an effect on, or changes it. Done when there is a picture to send. */
  async putOn(id: string, camera: MediaStreamTrack): Promise<void> {
    await this.load();
    this.say({ kind: 'effect', id });
    const answer = this.hear('effect', loadingLimit, (answer) => answer.id === id);
    // Without pictures nothing else tells that the worker is gone: the next attempt loads anew.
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

  /** The model stays for the next effect. */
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
      // A camera that is off, gone, or held back by the device has no pictures for anybody.
      const hasPictures = way?.track.enabled && camera?.readyState === 'live' && !camera.muted;
      this.silence = hasPictures ? this.silence + 1 : 0;
      if (this.silence > longestSilence) this.lost('silent');
    }, 1_000);
  }

  private lost(reason: string): void {
    logStep(`effects: lost, ${reason}`);
    const wasOn = this.way !== undefined;
    // Another effect gets a new worker.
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
