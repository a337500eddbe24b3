/** Safari has no idle callbacks. There, such work comes after what is under way, and is asked to pause as often. */
const longestPiece = 12;

if (!('requestIdleCallback' in globalThis)) {
  const requestIdleCallback = (work: IdleRequestCallback) =>
    window.setTimeout(() => {
      const end = performance.now() + longestPiece;
      work({ didTimeout: false, timeRemaining: () => Math.max(0, end - performance.now()) });
    }, 1);
  Object.assign(globalThis, { requestIdleCallback, cancelIdleCallback: clearTimeout });
}
