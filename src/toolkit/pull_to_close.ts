/**
 * Lets a sheet be pulled down and away, at its handle with a mouse, anywhere with a finger. Content that can still be
 * scrolled up scrolls first. `close` may refuse: the sheet is back in its place by itself.
 */
export function pullToClose(sheet: HTMLElement, close: () => void): () => void {
  const pull = new Pull(sheet, close);
  const stop = new AbortController();
  const { signal } = stop;

  sheet.addEventListener(
    'touchstart',
    ({ touches, target }) => {
      if (touches.length === 1 && !keepsTouch(target as Element, sheet)) pull.begin(touches[0]!);
      else pull.end();
    },
    { signal, passive: true },
  );
  sheet.addEventListener(
    'touchmove',
    (event) => {
      // Once the browser scrolls, the finger is not ours any more.
      if (event.cancelable && pull.move(event.touches[0]!, event.timeStamp)) event.preventDefault();
    },
    { signal, passive: false },
  );
  sheet.addEventListener('touchend', (event) => pull.end(event.timeStamp), { signal });
  sheet.addEventListener('touchcancel', () => pull.end(), { signal });

  const handle = sheet.firstElementChild as HTMLElement;
  const withMouse = (type: 'pointerdown' | 'pointermove' | 'pointerup', listener: (event: PointerEvent) => void) =>
    handle.addEventListener(type, (event) => event.pointerType !== 'touch' && listener(event), { signal });
  withMouse('pointerdown', (event) => {
    handle.setPointerCapture(event.pointerId);
    pull.begin(event);
  });
  withMouse('pointermove', (event) => pull.move(event, event.timeStamp));
  withMouse('pointerup', (event) => pull.end(event.timeStamp));
  return () => stop.abort();
}

interface Point {
  clientX: number;
  clientY: number;
}

class Pull {
  private start: Point | undefined;
  private distance = 0;
  /** Pixels a millisecond, as of the last move. */
  private speed = 0;
  private movedAt = 0;

  constructor(
    private readonly sheet: HTMLElement,
    private readonly close: () => void,
  ) {}

  begin({ clientX, clientY }: Point): void {
    this.start = { clientX, clientY };
    this.distance = 0;
  }

  /** Tells whether the sheet follows. */
  move({ clientX, clientY }: Point, time: number): boolean {
    if (!this.start) return false;
    const down = clientY - this.start.clientY;
    const isDownwards = down > 0 && down > Math.abs(clientX - this.start.clientX);
    if (this.distance === 0 && !isDownwards) {
      this.start = undefined;
      return false;
    }
    this.speed = (down - this.distance) / Math.max(1, time - this.movedAt);
    this.movedAt = time;
    this.distance = Math.max(1, down);
    this.sheet.style.transition = 'none';
    this.sheet.style.translate = `0 ${this.distance}px`;
    return true;
  }

  /** Lets go; without a time the pull was broken off. */
  end(time?: number): void {
    if (this.start && this.distance > 0) {
      this.sheet.style.transition = '';
      this.sheet.style.translate = '';
      const isFlung = time !== undefined && time - this.movedAt < 80 && this.speed > 0.5;
      if (time !== undefined && (isFlung || this.distance > this.sheet.offsetHeight / 3)) this.close();
    }
    this.start = undefined;
  }
}

/** Whether a finger on this element means something else than pulling the sheet. */
function keepsTouch(target: Element, sheet: HTMLElement): boolean {
  for (let element: Element | null = target; element && element !== sheet; element = element.parentElement) {
    if (element.scrollTop > 0 || element.matches('input[type="range"], [data-keeps-touch]')) return true;
  }
  return false;
}
