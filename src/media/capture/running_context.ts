/**
 * Resumes a suspended `AudioContext` at once and after each touch, until it is closed. Browsers suspend new contexts
 * before the user has touched the page, and iPhones suspend all of them after a phone call.
 */
export function keepAudioRunning(context: AudioContext): void {
  const closed = new AbortController();
  const { signal } = closed;
  const resume = () => {
    if (context.state === 'closed') closed.abort();
    // During a phone call it is `interrupted`. Resuming it then can leave it silent for good.
    else if (context.state === 'suspended') context.resume().catch(() => {});
  };
  context.addEventListener('statechange', resume, { signal });
  addEventListener('pointerup', resume, { signal });
  resume();
}
