import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Star from '@mui/icons-material/StarRounded';
import { type PointerEvent, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useInterval } from '../../toolkit/app_lifecycle.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { useReducedMotion } from '../../toolkit/media_queries.ts';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { readingDirection } from '../../toolkit/reading_direction.ts';
import styles from './festival_banner.module.css';

const turnsEvery = 5_000;
/** A shorter swipe was meant as a tap. */
const swipeDistance = 24;

export interface BannerEvent {
  readonly id: string;
  /** What its picture tells of: a festival, or a contest of hosts. */
  readonly kind: 'gifts' | 'recharge' | 'stars';
  /** Translated. */
  readonly title: string;
  readonly onOpen: () => void;
}

/** A small card for the events that run now, one after the other. Nothing while there is none. */
export function EventBanner({ events }: { events: readonly BannerEvent[] }) {
  const tr = useTr();
  const [turn, setTurn] = useState(0);
  const [isRead, setRead] = useState(false);
  const isStill = useReducedMotion();
  const onScreen = useOnScreen();
  const swipe = useSwipe((step) => setTurn((turn) => turn + step));
  const turns = events.length > 1 && onScreen && !isStill && !isRead;
  useInterval(() => setTurn((turn) => turn + 1), turns ? turnsEvery : undefined);

  const event = events[((turn % events.length) + events.length) % events.length];
  if (!event) return null;
  return (
    <fieldset
      className={styles.banner}
      aria-label={tr('Eventos')}
      data-kind={event.kind}
      // A finger comes and leaves with its touch.
      onPointerEnter={() => setRead(true)}
      onPointerLeave={() => setRead(false)}
      // A sheet that closes gives its focus back: that is no sign that somebody reads.
      onFocus={({ target }) => setRead(target.matches(':focus-visible'))}
      onBlur={() => setRead(false)}
      {...swipe.listeners}
    >
      <PressArea className={styles.event} onClick={() => !swipe.wasSwiped() && event.onOpen()}>
        <bdi className={styles.title}>{event.title}</bdi>
        {event.kind === 'stars' && <StarCrown />}
      </PressArea>
      {events.length > 1 && (
        <PressArea className={styles.next} title={tr('Próximo evento')} onClick={() => setTurn(turn + 1)}>
          <ChevronRight />
        </PressArea>
      )}
    </fieldset>
  );
}

function StarCrown() {
  return (
    <span className={styles.crown} aria-hidden>
      <svg viewBox="0 0 24 24" fill="currentcolor" aria-hidden>
        <path d="M5 16.5 3.3 7.6l4.9 3.2L12 4.5l3.8 6.3 4.9-3.2L19 16.5zM5.2 18h13.6v2H5.2z" />
      </svg>
      <Star className={styles.star} />
    </span>
  );
}

function useSwipe(onSwipe: (step: number) => void) {
  const start = useRef<number>(undefined);
  const swiped = useRef(false);
  const listeners = {
    onPointerDown({ clientX }: PointerEvent) {
      start.current = clientX;
      swiped.current = false;
    },
    onPointerUp({ clientX, currentTarget }: PointerEvent) {
      const distance = (clientX - (start.current ?? clientX)) * readingDirection(currentTarget);
      start.current = undefined;
      if (Math.abs(distance) <= swipeDistance) return;
      swiped.current = true;
      onSwipe(distance < 0 ? 1 : -1);
    },
    onPointerCancel() {
      start.current = undefined;
    },
    onKeyDown() {
      swiped.current = false;
    },
  };
  /** The end of a swipe with the mouse is a click too, for the browser. */
  return { listeners, wasSwiped: () => swiped.current };
}
