import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import ChevronLeft from '@mui/icons-material/ChevronLeftRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Redeem from '@mui/icons-material/RedeemRounded';
import { type KeyboardEvent, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { readingDirection } from '../../toolkit/reading_direction.ts';
import type { FestivalLevel } from './gift_festival.ts';
import styles from './level_strip.module.css';
import { useStripScrolling } from './strip_scrolling.ts';

interface LevelStripProps {
  levels: readonly FestivalLevel[];
  /** The index of the selected level. */
  selected: number;
  onSelect: (index: number) => void;
  /** The element id of the panel that shows the selected level, for `aria-controls`. */
  controls: string;
}

/** The levels of a festival as a scrollable row of tabs. */
export function LevelStrip({ levels, selected, onSelect, controls }: LevelStripProps) {
  const tr = useTr();
  const strip = useRef<HTMLDivElement>(null);
  const scrolling = useStripScrolling(strip, selected);

  function onKeyDown(event: KeyboardEvent) {
    const forward = readingDirection(event.currentTarget);
    const last = levels.length - 1;
    const chosen = { ArrowRight: selected + forward, ArrowLeft: selected - forward, Home: 0, End: last }[event.key];
    const page = { PageUp: -1, PageDown: 1 }[event.key];
    if (chosen === undefined && page === undefined) return;
    event.preventDefault();
    if (page !== undefined) return scrolling.page(page);
    const index = Math.max(0, Math.min(last, chosen!));
    onSelect(index);
    (strip.current!.children[index] as HTMLElement).focus({ preventScroll: true });
  }

  return (
    <div className={styles.row}>
      {scrolling.overflows && (
        <PressArea
          className={styles.arrow}
          title={tr('Página anterior')}
          disabled={scrolling.atStart}
          onClick={() => scrolling.page(-1)}
        >
          <ChevronLeft />
        </PressArea>
      )}
      <div
        ref={strip}
        className={styles.strip}
        role="tablist"
        aria-label={tr('Níveis')}
        data-overflows={scrolling.overflows || undefined}
        onKeyDown={onKeyDown}
        {...scrolling.dragging}
      >
        {levels.map((level, index) => (
          <PressArea
            key={level.level}
            className={styles.level}
            role="tab"
            aria-selected={index === selected}
            data-waits={(level.claimable && !level.claimed) || undefined}
            aria-controls={controls}
            aria-label={`${tr('Nível {0}', [level.level])}${level.claimed ? `, ${tr('Resgatado')}` : ''}`}
            tabIndex={index === selected ? 0 : -1}
            onClick={() => onSelect(index)}
          >
            <LevelIcon level={level} />
            {level.level}
          </PressArea>
        ))}
      </div>
      {scrolling.overflows && (
        <PressArea
          className={styles.arrow}
          title={tr('Próxima página')}
          disabled={scrolling.atEnd}
          onClick={() => scrolling.page(1)}
        >
          <ChevronRight />
        </PressArea>
      )}
    </div>
  );
}

function LevelIcon({ level: { claimed, claimable } }: { level: FestivalLevel }) {
  if (claimed) return <CheckCircle />;
  return claimable ? <Redeem /> : <CardGiftcard />;
}
