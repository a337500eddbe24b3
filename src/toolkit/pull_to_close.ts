/**
 * Lets the user close a sheet by pulling it down: anywhere with a finger, or at its handle with a mouse. Content that
 * can scroll up scrolls first. If `close` is refused, the sheet moves back.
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
      // `touchmove` isn't cancelable once the browser scrolls.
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
  /** Pixels per millisecond, in the last move. */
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

  /** Returns whether the sheet follows the finger. */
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

  /** Ends the gesture. Without `time` it was cancelled, and the sheet stays open. */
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

/** Whether this touch scrolls content or moves a slider instead of the sheet. */
function keepsTouch(target: Element, sheet: HTMLElement): boolean {
  for (let element: Element | null = target; element && element !== sheet; element = element.parentElement) {
    if (element.scrollTop > 0 || element.matches('input[type="range"], [data-keeps-touch]')) return true;
  }
  return false;
}
