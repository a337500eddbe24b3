/**
 * Lets a sheet be pulled down and away, at its handle with a mouse, anywhere with a finger. Content that can still be
 * scrolled up scrolls first. `close` may be refused: the sheet is back in its place by itself.
 */
export function pullToClose(sheet: HTMLElement, close: () => void): () => void {
  let start: { x: number; y: number; time: number } | undefined;
  let isPulling = false;
  const stop = new AbortController();
  const { signal } = stop;

  const begin = (x: number, y: number, time: number) => {
    start = { x, y, time };
    isPulling = false;
  };
  const move = (x: number, y: number): boolean => {
    if (!start) return false;
    const down = y - start.y;
    if (!isPulling && (down <= 0 || Math.abs(x - start.x) > down)) {
      start = undefined;
      return false;
    }
    isPulling = true;
    sheet.style.transition = 'none';
    sheet.style.translate = `0 ${Math.max(0, down)}px`;
    return true;
  };
  const end = (y: number, time: number) => {
    if (start && isPulling) {
      const down = y - start.y;
      const isFlung = down > 24 && down / Math.max(1, time - start.time) > 0.6;
      sheet.style.transition = '';
      sheet.style.translate = '';
      if (isFlung || down > sheet.offsetHeight / 2) close();
    }
    start = undefined;
  };

  sheet.addEventListener(
    'touchstart',
    ({ touches, target, timeStamp }) => {
      const touch = touches[0]!;
      if (touches.length === 1 && !keepsTouch(target as Element, sheet)) begin(touch.clientX, touch.clientY, timeStamp);
      else start = undefined;
    },
    { signal, passive: true },
  );
  sheet.addEventListener(
    'touchmove',
    (event) => {
      const touch = event.touches[0]!;
      if (event.cancelable && move(touch.clientX, touch.clientY)) event.preventDefault();
    },
    { signal, passive: false },
  );
  sheet.addEventListener('touchend', (event) => end(event.changedTouches[0]!.clientY, event.timeStamp), { signal });
  sheet.addEventListener('touchcancel', () => end(start?.y ?? 0, 0), { signal });

  const handle = sheet.firstElementChild as HTMLElement;
  handle.addEventListener(
    'pointerdown',
    (event) => {
      if (event.pointerType === 'touch') return;
      handle.setPointerCapture(event.pointerId);
      begin(event.clientX, event.clientY, event.timeStamp);
    },
    { signal },
  );
  handle.addEventListener(
    'pointermove',
    (event) => {
      if (event.pointerType !== 'touch') move(event.clientX, event.clientY);
    },
    { signal },
  );
  handle.addEventListener(
    'pointerup',
    (event) => {
      if (event.pointerType !== 'touch') end(event.clientY, event.timeStamp);
    },
    { signal },
  );
  return () => stop.abort();
}

/** Whether a finger on this element means something else than pulling the sheet. */
function keepsTouch(target: Element, sheet: HTMLElement): boolean {
  for (let element: Element | null = target; element && element !== sheet; element = element.parentElement) {
    if (element.scrollTop > 0 || element.matches('input[type="range"], [data-keeps-touch]')) return true;
  }
  return false;
}
