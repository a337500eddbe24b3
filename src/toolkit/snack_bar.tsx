import { useEffect, useRef, useState } from 'react';
import { Button } from './button.tsx';
import { ValueNotifier } from './notifier.ts';
import styles from './snack_bar.module.css';
import { useSelect } from './use_select.ts';

interface SnackBarAction {
  label: string;
  onPress: () => void;
}
interface Message {
  text: string;
  action?: SnackBarAction;
}

const waiting = new ValueNotifier<readonly Message[]>([]);

/**
 * Shows a short message (a toast) over everything. Messages are queued, and a text that is already in the queue isn't
 * added again.
 */
export function showSnackBar(text: string, { action }: { action?: SnackBarAction } = {}): void {
  if (waiting.value.some((message) => message.text === text)) return;
  waiting.value = [...waiting.value, { text, action }];
}

/** Removes a message, for example because it isn't true any more. */
export function hideSnackBar(text: string): void {
  waiting.value = waiting.value.filter((message) => message.text !== text);
}

interface SnackBarHostProps {
  /** The number of open pages and popups. The snack bar closes when it grows. */
  routes?: number;
}

export function SnackBarHost({ routes = 0 }: SnackBarHostProps) {
  const message = useSelect(waiting, (waiting) => waiting.value[0]);
  const hurried = useSelect(waiting, (waiting) => waiting.value.length > 1);
  return message && <SnackBar key={message.text} message={message} time={hurried ? 2000 : 4000} routes={routes} />;
}

/** The duration of the closing animation, in milliseconds. */
const leavingTime = 200;
const step = 200;
/** A message that appears less than this many milliseconds before a page opens belongs to that page, and stays. */
const newFor = 500;

interface SnackBarProps {
  message: Message;
  time: number;
  routes: number;
}

function SnackBar({ message: { text, action }, time, routes }: SnackBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const [isLeaving, setLeaving] = useState(false);
  const [shownAt] = useState(() => performance.now());
  const routesBefore = useRef(routes);

  // An older message would cover the buttons of the new page or popup.
  useEffect(() => {
    if (routes > routesBefore.current && performance.now() - shownAt > newFor) setLeaving(true);
    routesBefore.current = routes;
  }, [routes, shownAt]);

  useEffect(() => {
    if (isLeaving) {
      const timer = setTimeout(hideSnackBar, leavingTime, text);
      return () => clearTimeout(timer);
    }
    let left: number;
    // The time restarts when the user moves the mouse over the message. A resting mouse doesn't count.
    const start = () => {
      left = time;
    };
    const timer = setInterval(() => {
      left -= step;
      if (isHeld(bar.current!)) start();
      if (left <= 0) setLeaving(true);
    }, step);
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented) setLeaving(true);
    };
    const element = bar.current!;
    start();
    element.addEventListener('pointermove', start);
    document.addEventListener('keydown', onKeyDown);
    return () => {
      clearInterval(timer);
      element.removeEventListener('pointermove', start);
      document.removeEventListener('keydown', onKeyDown);
    };
  }, [text, time, isLeaving]);

  return (
    <div className={styles.place}>
      <div ref={bar} role="alert" className={styles.bar} data-leaving={isLeaving || undefined}>
        <span className={styles.text}>{text}</span>
        {action && (
          <Button
            size="small"
            className={styles.action}
            onClick={() => {
              setLeaving(true);
              action.onPress();
            }}
          >
            {action.label}
          </Button>
        )}
      </div>
    </div>
  );
}

/** Whether the user has focused the message, or can't see it yet because the window is hidden or a call covers it. */
function isHeld(bar: HTMLElement): boolean {
  return bar.contains(document.activeElement) || document.hidden || bar.closest('[inert]') !== null;
}
