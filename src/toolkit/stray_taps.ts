/** The longest time in milliseconds, and the longest distance in pixels, between the two taps of a double tap. */
const doubleTap = { time: 500, distance: 40 };

interface Tap {
  control: Element;
  /** The name of a button in the bar of a page, such as Back. */
  barButton: string | null;
  x: number;
  y: number;
  time: number;
  /** Whether a further tap was ignored because the control has got another meaning. */
  hasNewMeaning?: boolean;
}

let last: Tap | undefined;

/** Read from the press, because Safari 18.2 and 18.3 call a finger a mouse in its clicks. */
let pointerType = '';

/** The latest tap or click that wasn't ignored. */
export const latestTap = () => last;

/**
 * Ignores the second half of a double tap or double click, and quick taps after it, if the first tap has replaced or
 * covered its control. Otherwise they could pay, hang up, or close what the first tap has opened.
 */
export function ignoreStrayTaps(): void {
  const onTap = (event: MouseEvent) => {
    // Sent by the keyboard, a screen reader or a script.
    if (event.detail === 0) return;
    const tap = readTap(event);
    if (last && isDoubleTap(last, tap, event.detail) && (last.hasNewMeaning || !isMeant(last, tap))) {
      event.preventDefault();
      event.stopPropagation();
      // Impatient users tap more than twice, also after `appears-unasked` (theme.css) has let taps through again.
      last.time = tap.time;
      last.hasNewMeaning ||= last.control.closest('.appears-unasked') !== null;
    } else if (event.type === 'click') last = tap;
  };
  const onPress = (event: PointerEvent) => {
    pointerType = event.pointerType;
  };
  document.addEventListener('pointerdown', onPress, { capture: true, passive: true });
  // The press already focuses a field, which opens the keyboard, and opens lists of choices.
  document.addEventListener('mousedown', onTap, { capture: true });
  document.addEventListener('click', onTap, { capture: true });
  // Taps with typing between them are no double tap, such as when a user quickly sends one emoji after another.
  const onTyping = () => {
    last = undefined;
  };
  document.addEventListener('beforeinput', onTyping, { capture: true, passive: true });
}

function readTap({ target, clientX, clientY, timeStamp }: MouseEvent): Tap {
  const control = controlAround(target as Element);
  const barButton = control.closest('header') && control.getAttribute('aria-label');
  // Not the current time, because a busy page handles taps late.
  return { control, barButton, x: clientX, y: clientY, time: timeStamp };
}

const controlAround = (element: Element) => element.closest('button, a, label') ?? element;

function isDoubleTap(first: Tap, second: Tap, clicks: number): boolean {
  if (Math.hypot(second.x - first.x, second.y - first.y) >= doubleTap.distance) return false;
  // Browsers count the clicks of a mouse, as slowly as the user's settings allow, but not those of a finger.
  return pointerType === 'mouse' ? clicks > 1 : second.time - first.time < doubleTap.time;
}

function isMeant(first: Tap, second: Tap): boolean {
  return hitsSameControl(first, second) || hitsSameList(first, second) || isUncovered(first);
}

/**
 * Back is another element on each page, but the same button for the user. A first tap that hit only the surface around
 * the control came too early, such as on the buttons of a call that has just appeared.
 */
function hitsSameControl(first: Tap, second: Tap): boolean {
  return first.control.contains(second.control) || (first.barButton !== null && first.barButton === second.barButton);
}

/** Users choose several entries of a list quickly, and the first choice can move the others under the finger. */
function hitsSameList(first: Tap, second: Tap): boolean {
  // Null for a control that is gone.
  const list = first.control.closest('ul, fieldset');
  return list !== null && list === second.control.closest('ul, fieldset');
}

function isUncovered({ control, x, y }: Tap): boolean {
  const hit = document.elementFromPoint(x, y);
  return hit !== null && controlAround(hit) === control;
}
