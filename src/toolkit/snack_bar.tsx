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

/** Shows a short message over everything. Messages take turns; one that is already waiting is not added again. */
export function showSnackBar(text: string, { action }: { action?: SnackBarAction } = {}): void {
  if (waiting.value.some((message) => message.text === text)) return;
  waiting.value = [...waiting.value, { text, action }];
}

interface SnackBarHostProps {
  /** How many pages, dialogs and sheets lie below it. */
  routes?: number;
}

export function SnackBarHost({ routes = 0 }: SnackBarHostProps) {
  const message = useSelect(waiting, (waiting) => waiting.value[0]);
  const hurried = useSelect(waiting, (waiting) => waiting.value.length > 1);
  return message && <SnackBar key={message.text} message={message} time={hurried ? 2000 : 4000} routes={routes} />;
}

/** As long as it takes to fade. */
const leavingTime = 200;
const step = 200;
/** A message that is younger when something opens was meant for whoever comes there. */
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

  // It would lie over the buttons of what has been opened since.
  useEffect(() => {
    if (routes > routesBefore.current && performance.now() - shownAt > newFor) setLeaving(true);
    routesBefore.current = routes;
  }, [routes, shownAt]);

  useEffect(() => {
    if (isLeaving) {
      const timer = setTimeout(() => {
        waiting.value = waiting.value.slice(1);
      }, leavingTime);
      return () => clearTimeout(timer);
    }
    let left: number;
    // The time starts anew with every sign that somebody is at it. A mouse that only rests there is none.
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
  }, [time, isLeaving]);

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

/** Whether somebody has reached it with the keyboard, or can't read it yet: in another window, or under a call. */
function isHeld(bar: HTMLElement): boolean {
  return bar.contains(document.activeElement) || document.hidden || bar.closest('[inert]') !== null;
}
