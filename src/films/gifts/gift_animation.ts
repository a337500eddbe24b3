import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeout } from '../../device/timeout.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { type GiftFit, placeGift } from './gift_placement.ts';
import { giftRefusals } from './gift_refusal.ts';
import type { FromGiftWorker, GiftAnimationInfo, GiftFormat, ToGiftWorker } from './gift_worker_messages.ts';

type GiftFile = Uint8Array<ArrayBuffer>;

const decodingTimeout = 20_000;

export interface GiftPlaying {
  /** The first frame has been painted. */
  onStart?(): void;
  /** The duration of the last frame has passed. */
  onEnd?(): void;
  /** The animation can't continue. No other callback follows. */
  onFailure?(): void;
}

/**
 * A decoded gift that is ready to play. Decodes and paints in its own worker, so that the page stays smooth. The caller
 * must call `dispose()`, which frees all memory.
 */
export class GiftAnimation {
  private playing: GiftPlaying | undefined;
  private disposed = false;

  private constructor(
    readonly info: GiftAnimationInfo,
    private readonly worker: Worker,
  ) {
    worker.onmessage = ({ data }: MessageEvent<FromGiftWorker>) => this.handleMessage(data);
    worker.onerror = () => this.playing?.onFailure?.();
  }

  /** Rejects if the file can't be loaded or played, or if `signal` is aborted. */
  static async decode(
    format: GiftFormat,
    file: GiftFile | Promise<GiftFile>,
    signal?: AbortSignal,
  ): Promise<GiftAnimation> {
    // Starts the worker while the file is being downloaded.
    const worker = new Worker(new URL('./gift_worker.ts', import.meta.url), { type: 'module' });
    try {
      const info = awaitInfo(worker, signal);
      // Prevents an unhandled rejection if the worker fails before the file is there. The error is reported by the
      // `await` below.
      info.catch(() => {});
      send(worker, { kind: 'open', format, bytes: await file });
      return new GiftAnimation(await withTimeout(info, decodingTimeout), worker);
    } catch (error) {
      worker.terminate();
      throw error;
    }
  }

  /** The animation counts as finished after this many milliseconds, even if its end wasn't reported. */
  get maxDuration(): number {
    return this.info.duration + 1_000;
  }

  /** Adds a canvas to an element and follows the element's size. Returns a function that removes it. */
  show(space: HTMLElement, fit: GiftFit = 'trim'): () => void {
    if (this.disposed) return () => {};
    const canvas = document.createElement('canvas');
    // `tools/bench/gifts.ts` finds the canvas by this.
    canvas.dataset.gift = '';
    canvas.style.position = 'absolute';
    const offscreen = canvas.transferControlToOffscreen();
    send(this.worker, { kind: 'canvas', canvas: offscreen }, [offscreen]);
    const place = () => {
      const size = { width: space.clientWidth, height: space.clientHeight };
      const placement = placeGift(this.info, size, fit);
      if (!placement) return;
      const { source, target } = placement;
      canvas.style.inset = `${target.y}px auto auto ${target.x}px`;
      canvas.style.width = `${target.width}px`;
      canvas.style.height = `${target.height}px`;
      // More pixels than the art has would cost time without a visible difference.
      const density = Math.min(devicePixelRatio, source.width / target.width);
      const pixels = {
        width: Math.max(1, Math.round(target.width * density)),
        height: Math.max(1, Math.round(target.height * density)),
      };
      if (!this.disposed) send(this.worker, { kind: 'place', source, pixels });
    };
    const observer = new ResizeObserver(place);
    observer.observe(space);
    place();
    space.append(canvas);
    return () => {
      observer.disconnect();
      canvas.remove();
    };
  }

  /** Plays from the first frame. */
  play(playing: GiftPlaying): void {
    if (this.disposed) return;
    this.playing = playing;
    send(this.worker, { kind: 'play' });
  }

  /** Stops the worker. No callbacks follow. */
  dispose(): void {
    this.disposed = true;
    this.playing = undefined;
    this.worker.onmessage = null;
    this.worker.onerror = null;
    this.worker.terminate();
  }

  private handleMessage({ kind }: FromGiftWorker): void {
    if (kind === 'started') this.playing?.onStart?.();
    else if (kind === 'ended') this.playing?.onEnd?.();
    else if (kind === 'failed') this.playing?.onFailure?.();
  }
}

function awaitInfo(worker: Worker, signal: AbortSignal | undefined): Promise<GiftAnimationInfo> {
  // Removes the listener afterwards, because the signal may live as long as the page.
  const settled = new AbortController();
  const info = new Promise<GiftAnimationInfo>((resolve, reject) => {
    if (signal?.aborted) reject(signal.reason);
    signal?.addEventListener('abort', () => reject(signal.reason), { signal: settled.signal });
    worker.onerror = () => reject(connectionFailure(giftRefusals.unreadable));
    worker.onmessage = ({ data }: MessageEvent<FromGiftWorker>) => {
      if (data.kind === 'ready') resolve(data.info);
      if (data.kind !== 'refused') return;
      logStep(`gift: file refused, ${data.reason}`);
      reject(connectionFailure(giftRefusals[data.reason]));
    };
  });
  return info.finally(() => settled.abort());
}

function send(worker: Worker, message: ToGiftWorker, transfer: Transferable[] = []): void {
  worker.postMessage(message, transfer);
}
