type Tick = (milliseconds: number) => void;

/** Calls its subscribers repeatedly with the time since the last call. Stops while there are none. */
class Loop {
  private readonly ticks = new Set<Tick>();
  private isRunning = false;
  private last = 0;

  constructor(
    private readonly plan: (run: FrameRequestCallback) => void,
    /**
     * Limits the step after a pause (a hidden window, a busy main thread), so that animations continue where they
     * stopped.
     */
    private readonly maxStep: number,
  ) {}

  /** Returns the unsubscribe function. */
  add(tick: Tick): () => void {
    const own: Tick = (milliseconds) => tick(milliseconds);
    this.ticks.add(own);
    if (!this.isRunning) {
      this.isRunning = true;
      this.last = performance.now();
      this.plan(this.run);
    }
    return () => void this.ticks.delete(own);
  }

  private readonly run = (now: number): void => {
    const step = Math.min(now - this.last, this.maxStep);
    this.last = now;
    for (const tick of this.ticks) {
      try {
        tick(step);
      } catch (error) {
        // Unsubscribes a painter that throws, so that the others continue and the error is reported only once.
        this.ticks.delete(tick);
        reportError(error);
      }
    }
    this.isRunning = this.ticks.size > 0;
    if (this.isRunning) this.plan(this.run);
  };
}

/** Milliseconds. Slightly less than three frames at 60 Hz, so that the third frame isn't missed. */
const minPause = 40;
/** Throttled animations take at most a fifth of the main thread's time. */
const share = 5;

let pause = minPause;

/**
 * Measures until after the frame is painted, because painting costs more than the drawing calls. The timeout runs after
 * it.
 */
function runAndMeasure(run: FrameRequestCallback): void {
  requestAnimationFrame((now) => {
    const begin = performance.now();
    run(now);
    setTimeout(() => {
      pause = Math.max(minPause, (share - 1) * (performance.now() - begin));
    });
  });
}

const frameLoop = new Loop((run) => void requestAnimationFrame(run), 100);
const throttledLoop = new Loop((run) => void setTimeout(runAndMeasure, pause, run), 400);

/** Calls `tick` before every frame with the time since the last one. Returns the unsubscribe function. */
export const onAnimationFrame = (tick: Tick): (() => void) => frameLoop.add(tick);

/**
 * The same, throttled to about twenty calls a second, or fewer on slow devices. All subscribers are called in the same
 * frame, so that the page paints nothing in between.
 */
export const onThrottledFrame = (tick: Tick): (() => void) => throttledLoop.add(tick);
