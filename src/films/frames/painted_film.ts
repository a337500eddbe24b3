import { withTimeout } from '../../device/timeout.ts';
import type { Painter } from '../../toolkit/painting.tsx';
import { SerialQueue } from '../../toolkit/serial_queue.ts';

interface PaintedFilmOrder {
  painter: Painter;
  /** The length of a side in CSS pixels, and the device pixel ratio. */
  side: number;
  ratio: number;
  /** The duration of one loop in milliseconds. */
  loopDuration: number;
}

const defaultSteps = 120;
const encodingTimeout = 20_000;
/** Films are painted one at a time. */
const renderQueue = new SerialQueue();

/** Records one loop of a painter as an animated PNG. Paints while the main thread is idle and encodes in a worker. */
export function paintedFilm(order: PaintedFilmOrder, signal: AbortSignal): Promise<Blob> {
  return renderQueue.run(async () => {
    signal.throwIfAborted();
    const worker = new Worker(new URL('./painted_film_worker.ts', import.meta.url), { type: 'module' });
    try {
      await paintInto(worker, order, signal);
      const written = new Promise<Blob>((resolve, reject) => {
        worker.onmessage = ({ data }: MessageEvent<Blob>) => resolve(data);
        worker.onerror = reject;
        signal.addEventListener('abort', () => reject(signal.reason));
      });
      worker.postMessage({ framesPerSecond: ((order.painter.steps ?? defaultSteps) * 1_000) / order.loopDuration });
      return await withTimeout(written, encodingTimeout);
    } finally {
      worker.terminate();
    }
  });
}

async function paintInto(worker: Worker, { painter, side, ratio }: PaintedFilmOrder, signal: AbortSignal) {
  const { steps = defaultSteps } = painter;
  const pixels = Math.ceil(side * ratio);
  const canvas = new OffscreenCanvas(pixels, pixels);
  // Painters only use what both kinds of 2D context support.
  const context = canvas.getContext('2d') as unknown as CanvasRenderingContext2D;
  let rest = await idleTime();
  for (let step = 0; step < steps; step++) {
    if (rest.timeRemaining() < 1) {
      rest = await idleTime();
      signal.throwIfAborted();
    }
    context.reset();
    context.scale(pixels / side, pixels / side);
    painter.paint(context, side, side, step / steps);
    const picture = canvas.transferToImageBitmap();
    worker.postMessage(picture, [picture]);
  }
}

const idleTime = () => new Promise<IdleDeadline>((resolve) => requestIdleCallback(resolve, { timeout: 1_000 }));
