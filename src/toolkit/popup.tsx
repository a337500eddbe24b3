import { type CSSProperties, type ReactNode, useEffect, useId, useLayoutEffect, useRef } from 'react';
import styles from './dialogs.module.css';
import { pullToClose } from './pull_to_close.ts';
import type { StackRoute } from './stack_route.ts';

interface PopupProps {
  route: StackRoute;
  className?: string;
  style?: CSSProperties;
  label?: string;
  /** The element beside which a menu opens. */
  anchor?: Element;
  ignoresTapsBeside?: boolean;
  children: ReactNode;
}

/** The surface of a dialog, sheet or menu, and the barrier that dims the page behind it. */
export function Popup({ route, className, style, label, anchor, ignoresTapsBeside = false, children }: PopupProps) {
  const surface = useRef<HTMLDivElement>(null);
  const headingId = useId();

  useLayoutEffect(() => {
    const element = surface.current!;
    if (anchor) placeBeside(element, anchor);
    // With the focus on the surface, screen readers read out the whole popup, and Tab moves to its first control.
    if (!element.contains(document.activeElement)) element.focus({ preventScroll: true });
    if (label || anchor) return;
    const takeName = () => {
      const heading = element.querySelector('h1, h2, h3');
      if (!heading) return;
      heading.id ||= headingId;
      element.setAttribute('aria-labelledby', heading.id);
    };
    takeName();
    // Content that loads later may bring the heading.
    const observer = new MutationObserver(takeName);
    observer.observe(element, { childList: true, subtree: true });
    return () => observer.disconnect();
  }, [anchor, label, headingId]);

  useEffect(() => {
    if (!anchor) return;
    // Follows its button when the device is rotated, and closes if the button is no longer visible. Views that measure
    // their own width change their layout slightly later than the window.
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = () => {
      const { top, bottom } = anchor.getBoundingClientRect();
      if (bottom > 0 && top < innerHeight) placeBeside(surface.current!, anchor);
      else route.dismiss();
    };
    const followLater = () => {
      clearTimeout(timer);
      timer = setTimeout(follow, 100);
    };
    addEventListener('resize', followLater);
    return () => {
      clearTimeout(timer);
      removeEventListener('resize', followLater);
    };
  }, [anchor, route]);

  useEffect(() => {
    if (route.kind === 'sheet' && route.dismissible) return pullToClose(surface.current!, () => route.dismiss());
  }, [route]);

  return (
    <div className={styles.frame}>
      {/* Hidden from the keyboard and screen readers, which can use Escape or Back instead. */}
      <div className={styles.barrier} onClick={() => !ignoresTapsBeside && route.dismiss()} aria-hidden />
      <div
        ref={surface}
        {...(anchor ? {} : { role: 'dialog', 'aria-modal': true, 'aria-label': label })}
        tabIndex={-1}
        className={`${styles.surface} ${className}`}
        style={style}
      >
        {children}
      </div>
    </div>
  );
}

/** Places the menu below the anchor, or above it if there is more room, or over it if neither side has enough. */
function placeBeside(menu: HTMLElement, anchor: Element): void {
  Object.assign(menu.style, { top: '', bottom: '', left: '', maxHeight: '' });
  const frame = menu.parentElement!.getBoundingClientRect();
  const at = anchor.getBoundingClientRect();
  const gap = 8;
  const below = frame.bottom - at.bottom;
  const above = at.top - frame.top;
  const liesOver = menu.offsetHeight + 2 * gap > Math.max(above, below);
  const opensUp = below < menu.offsetHeight + gap && above > below;
  const alignsEnd = at.left + at.width / 2 > frame.left + frame.width / 2;
  const left = (alignsEnd ? at.right - menu.offsetWidth : at.left) - frame.left;
  menu.style.left = `${Math.max(gap, Math.min(left, frame.width - menu.offsetWidth - gap))}px`;
  menu.style.maxHeight = `${roomFor(menu, frame.height - 2 * gap)}px`;
  if (liesOver) menu.style[opensUp ? 'top' : 'bottom'] = `${gap}px`;
  else if (opensUp) menu.style.bottom = `${frame.bottom - at.top + gap / 2}px`;
  else menu.style.top = `${at.bottom - frame.top + gap / 2}px`;
  menu.style.transformOrigin = `${opensUp ? 'bottom' : 'top'} ${alignsEnd ? 'right' : 'left'}`;
}

/** Limits the height so that the last visible item is cut in half, which shows that the menu scrolls. */
function roomFor(menu: HTMLElement, room: number): number {
  if (menu.offsetHeight <= room) return room;
  const { offsetTop, offsetHeight } = menu.querySelector<HTMLElement>('[role=menuitem]')!;
  return offsetTop + (Math.floor((room - offsetTop) / offsetHeight - 0.5) + 0.5) * offsetHeight;
}
