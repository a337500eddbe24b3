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

const turnInterval = 5_000;
/** Shorter movements count as a tap, in pixels. */
const swipeDistance = 24;

export interface BannerEvent {
  readonly id: string;
  /** Selects the picture: a gift festival, a recharge festival or a "PK stars" event. */
  readonly kind: 'gifts' | 'recharge' | 'stars';
  /** Translated. */
  readonly title: string;
  readonly onOpen: () => void;
}

/** A carousel: a small card that rotates through the running events. Renders nothing without events. */
export function EventBanner({ events }: { events: readonly BannerEvent[] }) {
  const tr = useTr();
  const [turn, setTurn] = useState(0);
  const [isRead, setRead] = useState(false);
  const isStill = useReducedMotion();
  const onScreen = useOnScreen();
  const swipe = useSwipe((step) => setTurn((turn) => turn + step));
  const turns = events.length > 1 && onScreen && !isStill && !isRead;
  useInterval(() => setTurn((turn) => turn + 1), turns ? turnInterval : undefined);

  const event = events[((turn % events.length) + events.length) % events.length];
  if (!event) return null;
  return (
    <fieldset
      className={styles.banner}
      aria-label={tr('Eventos')}
      data-kind={event.kind}
      // On touch screens these fire with the start and the end of a touch.
      onPointerEnter={() => setRead(true)}
      onPointerLeave={() => setRead(false)}
      // Ignores focus that a closing sheet returns to the card: only keyboard focus pauses the rotation.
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
  /** Browsers send a click after a swipe with the mouse. */
  return { listeners, wasSwiped: () => swiped.current };
}
