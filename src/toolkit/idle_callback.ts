/**
 * A replacement for `requestIdleCallback`, which Safari lacks. It runs the work in a timeout, and grants 12 ms each
 * time.
 */
const maxWorkTime = 12;

if (!('requestIdleCallback' in globalThis)) {
  const requestIdleCallback = (work: IdleRequestCallback) =>
    window.setTimeout(() => {
      const end = performance.now() + maxWorkTime;
      work({ didTimeout: false, timeRemaining: () => Math.max(0, end - performance.now()) });
    }, 1);
  Object.assign(globalThis, { requestIdleCallback, cancelIdleCallback: clearTimeout });
}
