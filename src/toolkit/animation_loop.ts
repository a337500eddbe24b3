type Tick = (milliseconds: number) => void;

/** Calls back again and again with the time since the last call, as long as somebody listens. */
class Loop {
  private readonly ticks = new Set<Tick>();
  private isRunning = false;
  private last = 0;

  constructor(
    private readonly plan: (run: FrameRequestCallback) => void,
    /** After a pause (a hidden window, a busy moment) the clocks go on where they stood. */
    private readonly longestStep: number,
  ) {}

  /** Until the returned function is called. */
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
    const step = Math.min(now - this.last, this.longestStep);
    this.last = now;
    for (const tick of this.ticks) {
      try {
        tick(step);
      } catch (error) {
        // One broken drawing must not stop the others, nor report itself sixty times a second.
        this.ticks.delete(tick);
        reportError(error);
      }
    }
    this.isRunning = this.ticks.size > 0;
    if (this.isRunning) this.plan(this.run);
  };
}

/** A little less than three frames, so that the third one is met. */
const shortestPause = 40;
/** Of the page's time, at most one part in so many is for art that can wait. */
const share = 5;

let pause = shortestPause;

/** A drawing costs most after it was painted: the timer comes when the whole frame is done. */
function runAndMeasure(run: FrameRequestCallback): void {
  requestAnimationFrame((now) => {
    const begin = performance.now();
    run(now);
    setTimeout(() => {
      pause = Math.max(shortestPause, (share - 1) * (performance.now() - begin));
    });
  });
}

const frames = new Loop((run) => void requestAnimationFrame(run), 100);
const beats = new Loop((run) => void setTimeout(runAndMeasure, pause, run), 400);

/** Calls back before every frame with the time since the last one, until the returned function is called. */
export const onAnimationFrame = (tick: Tick): (() => void) => frames.add(tick);

/**
 * The same twenty times a second, for all who listen in the same frame: between them the page has nothing to draw, and
 * rests. Where it is slow, they are called less often.
 */
export const onThrottledFrame = (tick: Tick): (() => void) => beats.add(tick);
