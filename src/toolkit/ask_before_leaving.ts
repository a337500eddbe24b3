let isLeaving = false;

/**
 * Lets the browser ask whether this page may be left, as long as `isNeeded` says so. Whoever is asked may stay. Some clients
 * of media say goodbye at the same event, which would end what they carry: they hear of it once the page really goes.
 */
export function askBeforeLeaving(isNeeded: () => boolean): () => void {
  const ask = (event: Event) => {
    if (isLeaving || !isNeeded()) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    addEventListener('pagehide', tellOthers, { once: true });
  };
  // Safari and Firefox, where those clients do so, call this before all who listen otherwise, whenever they came.
  addEventListener('beforeunload', ask, true);
  return () => removeEventListener('beforeunload', ask, true);
}

function tellOthers(): void {
  const event = document.createEvent('BeforeUnloadEvent');
  event.initEvent('beforeunload', false, false);
  isLeaving = true;
  dispatchEvent(event);
  isLeaving = false;
}
