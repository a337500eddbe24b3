type Tick = (milliseconds: number) => void;

/** After a pause (a hidden window, a busy moment) the clocks go on where they stood. */
const longestStep = 100;

const ticks = new Set<Tick>();
let frame = 0;
let last = 0;

function run(now: number): void {
  const step = Math.min(now - last, longestStep);
  last = now;
  for (const tick of ticks) {
    try {
      tick(step);
    } catch (error) {
      // One broken drawing must not stop the others, nor report itself sixty times a second.
      ticks.delete(tick);
      reportError(error);
    }
  }
  frame = ticks.size > 0 ? requestAnimationFrame(run) : 0;
}

/** Calls back before every frame with the time since the last one, until the returned function is called. */
export function onFrame(tick: Tick): () => void {
  const own: Tick = (milliseconds) => tick(milliseconds);
  ticks.add(own);
  if (!frame) {
    last = performance.now();
    frame = requestAnimationFrame(run);
  }
  return () => void ticks.delete(own);
}
