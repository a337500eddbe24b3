/** The longest delay of `setTimeout`. With a longer one, the timer fires at once. */
const maxDelay = 2 ** 31 - 1;

/**
 * Calls `run` as soon as the clock `now` shows `time`, never before. Returns a function that cancels it. `Infinity` never
 * comes.
 */
export function callAt(time: number, run: () => void, now: () => number = Date.now): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const delay = Math.min(Math.max(time - now(), 0), maxDelay);
    timer = setTimeout(() => (now() < time ? wait() : run()), delay);
  };
  wait();
  return () => clearTimeout(timer);
}
