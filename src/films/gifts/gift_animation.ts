import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeout } from '../../device/timeout.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { type GiftFit, placeGift } from './gift_placement.ts';
import { giftRefusals } from './gift_refusal.ts';
import type { FromGiftWorker, GiftAnimationInfo, GiftFormat, ToGiftWorker } from './gift_worker_messages.ts';

type GiftFile = Uint8Array<ArrayBuffer>;

const decodingTimeLimit = 20_000;

export interface GiftView {
  fit: GiftFit;
  /** Shows the whole picture; else the part in which something is ever seen fills the space. */
  whole: boolean;
}

export interface GiftPlaying {
  /** The first frame is on its canvas. */
  onStart?(): void;
  /** The last frame has had its time. Never called when it loops. */
  onEnd?(): void;
  /** It can't go on; neither end nor further frames follow. */
  onFailure?(): void;
  /** Begins again and again, until it is disposed of. */
  loops?: boolean;
}

/**
 * A decoded gift, ready to be played. It is decoded and drawn in a worker of its own, so that the page stays smooth and
 * everything is given back at once with `dispose`, which whoever loaded it has to call.
 */
export class GiftAnimation {
  private playing: GiftPlaying | undefined;
  private disposed = false;

  private constructor(
    readonly info: GiftAnimationInfo,
    private readonly worker: Worker,
  ) {
    worker.onmessage = ({ data }: MessageEvent<FromGiftWorker>) => this.hear(data);
    worker.onerror = () => this.playing?.onFailure?.();
  }

  /** Fails when the file can't be had or is refused, and with the reason of `signal`. */
  static async decode(
    format: GiftFormat,
    file: GiftFile | Promise<GiftFile>,
    signal?: AbortSignal,
  ): Promise<GiftAnimation> {
    // The worker comes to life while the file is on its way.
    const worker = new Worker(new URL('./gift_worker.ts', import.meta.url), { type: 'module' });
    try {
      const info = answerOf(worker, signal);
      // One that ends before the file is there is reported by the wait for it.
      info.catch(() => {});
      send(worker, { kind: 'open', format, bytes: await file });
      return new GiftAnimation(await withTimeout(info, decodingTimeLimit), worker);
    } catch (error) {
      worker.terminate();
      throw error;
    }
  }

  /** After so many milliseconds it is over, even when its end wasn't reported. */
  get timeLimit(): number {
    return this.info.duration + 1_000;
  }

  /** Draws it into an element, whose size it follows. Gives the operation that takes it out again. */
  show(space: HTMLElement, { fit, whole }: GiftView): () => void {
    if (this.disposed) return () => {};
    const canvas = document.createElement('canvas');
    canvas.dataset.gift = '';
    canvas.style.position = 'absolute';
    const offscreen = canvas.transferControlToOffscreen();
    send(this.worker, { kind: 'canvas', canvas: offscreen }, [offscreen]);
    const { info } = this;
    const place = () => {
      const size = { width: space.clientWidth, height: space.clientHeight };
      const frame = whole ? { x: 0, y: 0, width: info.width, height: info.height } : info.bounds;
      const placement = placeGift(info, frame, size, fit);
      if (!placement) return;
      const { source, target } = placement;
      canvas.style.inset = `${target.y}px auto auto ${target.x}px`;
      canvas.style.width = `${target.width}px`;
      canvas.style.height = `${target.height}px`;
      // More pixels than the art has would cost time and show nothing.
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
    send(this.worker, { kind: 'play', loops: playing.loops === true });
  }

  /** Nothing is reported any more. */
  dispose(): void {
    this.disposed = true;
    this.playing = undefined;
    this.worker.onmessage = null;
    this.worker.onerror = null;
    this.worker.terminate();
  }

  private hear({ kind }: FromGiftWorker): void {
    if (kind === 'started') this.playing?.onStart?.();
    else if (kind === 'ended') this.playing?.onEnd?.();
    else if (kind === 'failed') this.playing?.onFailure?.();
  }
}

function answerOf(worker: Worker, signal: AbortSignal | undefined): Promise<GiftAnimationInfo> {
  // The signal may live as long as the page: nothing of this gift stays with it.
  const answered = new AbortController();
  const answer = new Promise<GiftAnimationInfo>((resolve, reject) => {
    if (signal?.aborted) reject(signal.reason);
    signal?.addEventListener('abort', () => reject(signal.reason), { signal: answered.signal });
    worker.onerror = () => reject(connectionFailure(giftRefusals.unreadable));
    worker.onmessage = ({ data }: MessageEvent<FromGiftWorker>) => {
      if (data.kind === 'ready') resolve(data.info);
      if (data.kind !== 'refused') return;
      logStep(`gift: file refused, ${data.reason}`);
      reject(connectionFailure(giftRefusals[data.reason]));
    };
  });
  return answer.finally(() => answered.abort());
}

function send(worker: Worker, message: ToGiftWorker, transfer: Transferable[] = []): void {
  worker.postMessage(message, transfer);
}
