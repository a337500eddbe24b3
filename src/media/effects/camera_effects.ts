import { withTimeout } from '../../device/timeout.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { PictureFilter } from '../capture/camera_and_microphone.ts';
import type { FromEffectsWorker, ToEffectsWorker } from './effects_messages.ts';
import { type FrameTransfer, openFrameTransfer } from './frame_transfer.ts';

const loadingTimeout = 60_000;
/** The face model has 6 MB, which take 8 minutes at 100 kbit/s. */
const downloadTimeout = 600_000;
const firstFrameTimeout = 5_000;
/**
 * In seconds. A crashed worker sends no error, and the viewers' picture would freeze. Ticks are counted instead of
 * comparing times, so that a phone waking from sleep doesn't look like a crash.
 */
const maxMissedTicks = 3;

/** The effects on one camera. `load` starts the workers, and `close` stops them. */
export class CameraEffects implements PictureFilter {
  /** Called when no more frames come. The camera must then be sent without effects. */
  onLost: (() => void) | undefined;

  private worker: Worker | undefined;
  private loading: Promise<void> | undefined;
  private frames: FrameTransfer | undefined;
  private camera: MediaStreamTrack | undefined;
  private silence = 0;
  private watch: ReturnType<typeof setInterval> | undefined;
  private readonly listeners = new Set<(message: FromEffectsWorker) => void>();

  /**
   * Loads the face model, which the first effect needs. After a timeout the download continues, and the next attempt
   * uses it.
   */
  load(): Promise<void> {
    this.loading ??= this.startWorker();
    return withTimeout(this.loading, loadingTimeout);
  }

  private startWorker(): Promise<void> {
    const worker = new Worker(new URL('./effects_worker.ts', import.meta.url), { type: 'module' });
    this.worker = worker;
    worker.onmessage = ({ data }: MessageEvent<FromEffectsWorker>) => this.handleMessage(data);
    worker.onerror = () => this.handleMessage({ kind: 'failed', reason: 'broken worker' });
    const loading = this.waitFor('ready', downloadTimeout).then(() => {});
    // The caller handles the error. The next attempt starts a new worker.
    loading.catch(() => this.worker === worker && this.close());
    return loading;
  }

  /** Applies an effect, or replaces the current one. Resolves when the first frame can be sent. */
  async putOn(id: string, camera: MediaStreamTrack): Promise<void> {
    await this.load();
    this.post({ kind: 'effect', id });
    const result = this.waitFor('effect', loadingTimeout, (result) => result.id === id);
    // While no frames are sent, `watchLife` can't notice a crashed worker. So it is closed here, and the next attempt
    // starts a new one.
    result.catch(() => this.frames || this.close());
    const { failed } = await result;
    if (failed) throw new Error(`effect ${id}: not loaded`);
    if (this.frames) return;
    const frames = openFrameTransfer((message, transfer) => this.post(message, transfer));
    this.frames = frames;
    try {
      this.camera = camera;
      frames.track.contentHint = 'motion';
      frames.setCamera(camera);
      await this.waitFor('alive', firstFrameTimeout);
    } catch (error) {
      this.takeOff();
      throw error;
    }
    this.watchLife();
  }

  get track(): MediaStreamTrack | undefined {
    return this.frames?.track;
  }

  setCamera(camera: MediaStreamTrack): void {
    const { frames } = this;
    this.camera = camera;
    this.silence = 0;
    if (!frames) return;
    frames.track.enabled = camera.enabled;
    frames.setCamera(camera);
  }

  releaseCamera(): void {
    this.frames?.rest();
  }

  switch(on: boolean): void {
    const { frames, camera } = this;
    if (!frames || !camera) return;
    frames.track.enabled = on;
    if (on) this.setCamera(camera);
    else frames.rest();
  }

  /** Removes the effect, and keeps the model for the next one. */
  takeOff(): void {
    clearInterval(this.watch);
    this.frames?.rest();
    this.frames?.track.stop();
    this.frames = undefined;
    this.camera = undefined;
    this.post({ kind: 'rest' });
  }

  close(): void {
    this.takeOff();
    this.handleMessage({ kind: 'failed', reason: 'closed' });
    this.worker?.terminate();
    this.worker = undefined;
    this.loading = undefined;
  }

  private watchLife(): void {
    this.silence = 0;
    clearInterval(this.watch);
    this.watch = setInterval(() => {
      const { camera, frames } = this;
      // A camera that is off, lost or paused by the device gives no frames.
      const hasPictures = frames?.track.enabled && camera?.readyState === 'live' && !camera.muted;
      this.silence = hasPictures ? this.silence + 1 : 0;
      if (this.silence > maxMissedTicks) this.lost('silent');
    }, 1_000);
  }

  private lost(reason: string): void {
    logStep(`effects: lost, ${reason}`);
    const wasOn = this.frames !== undefined;
    // The next effect starts a new worker.
    this.close();
    if (wasOn) this.onLost?.();
  }

  private handleMessage(message: FromEffectsWorker): void {
    if (message.kind === 'alive') this.silence = 0;
    this.frames?.received(message);
    for (const listener of [...this.listeners]) listener(message);
    if (message.kind === 'failed' && this.worker && message.reason !== 'closed') this.lost(message.reason);
  }

  private post(message: ToEffectsWorker, transfer: Transferable[] = []): void {
    this.worker?.postMessage(message, transfer);
  }

  private waitFor<Kind extends FromEffectsWorker['kind']>(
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
