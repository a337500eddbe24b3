let isLeaving = false;

/**
 * Makes the browser ask for confirmation before the page is left, while `isNeeded` returns true. The user may choose to
 * stay, but some media clients already disconnect at `beforeunload`. So they don't receive this event until the page
 * really closes.
 */
export function askBeforeLeaving(isNeeded: () => boolean): () => void {
  const ask = (event: Event) => {
    if (isLeaving || !isNeeded()) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    addEventListener('pagehide', redispatchBeforeUnload, { once: true });
  };
  // Capture listeners on `window` run first in Safari and Firefox, where those media clients listen too.
  addEventListener('beforeunload', ask, true);
  return () => removeEventListener('beforeunload', ask, true);
}

function redispatchBeforeUnload(): void {
  const event = document.createEvent('BeforeUnloadEvent');
  event.initEvent('beforeunload', false, false);
  isLeaving = true;
  dispatchEvent(event);
  isLeaving = false;
}
