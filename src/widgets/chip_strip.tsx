import ChevronLeft from '@mui/icons-material/ChevronLeftRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { IconButton, PressArea } from '../toolkit/button.tsx';
import { scrollBehavior } from '../toolkit/media_queries.ts';
import { readingDirection } from '../toolkit/reading_direction.ts';
import styles from './chip_strip.module.css';

interface Chip<Id> {
  id: Id;
  label: ReactNode;
  /** The tooltip. */
  title?: string;
  disabled?: boolean;
}

interface ChipStripProps<Id> {
  /** The accessible name of the whole strip. */
  label: string;
  chips: ReadonlyArray<Chip<Id>>;
  current: Id;
  disabled?: boolean;
  /** The prefix of the chips' test ids. */
  testId?: string;
  onChoose: (id: Id) => void;
}

/** A single choice from a row of chips that scrolls horizontally. */
export function ChipStrip<Id extends string | undefined>({
  label,
  chips,
  current,
  disabled,
  testId,
  onChoose,
}: ChipStripProps<Id>) {
  const tr = useTr();
  const strip = useRef<HTMLDivElement>(null);
  /** `direction` is 1 towards the end of the strip, which is on the left in right-to-left languages. */
  const move = (direction: 1 | -1) => {
    const { current: element } = strip;
    if (!element) return;
    element.scrollBy({
      left: direction * readingDirection(element) * element.clientWidth * 0.75,
      behavior: scrollBehavior(),
    });
  };
  return (
    <fieldset className={styles.place} aria-label={label}>
      <div ref={strip} className={styles.strip}>
        <Arrow to="start" label={tr('Categorias anteriores')} onClick={() => move(-1)}>
          <ChevronLeft />
        </Arrow>
        {chips.map((chip) => (
          <PressArea
            key={chip.id ?? ''}
            className={styles.chip}
            data-testid={testId && `${testId}-${chip.id ?? ''}`}
            aria-pressed={chip.id === current}
            title={chip.title}
            disabled={disabled || chip.disabled}
            onClick={(event) => {
              onChoose(chip.id);
              event.currentTarget.scrollIntoView({ inline: 'center', block: 'nearest', behavior: scrollBehavior() });
            }}
          >
            {chip.label}
          </PressArea>
        ))}
        <Arrow to="end" label={tr('Próximas categorias')} onClick={() => move(1)}>
          <ChevronRight />
        </Arrow>
      </div>
    </fieldset>
  );
}

interface ArrowProps {
  to: 'start' | 'end';
  label: string;
  onClick: () => void;
  children: ReactNode;
}

/** Scrolls the strip with the mouse. Shown only while this end of the strip is scrolled out of view. */
function Arrow({ to, label, onClick, children }: ArrowProps) {
  const end = useRef<HTMLSpanElement>(null);
  const [isNeeded, setNeeded] = useState(false);
  useEffect(() => {
    const element = end.current!;
    const observer = new IntersectionObserver((entries) => setNeeded(!entries.at(-1)!.isIntersecting), {
      root: element.parentElement,
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return (
    <>
      <span ref={end} className={styles.end} />
      <IconButton className={styles.arrow} data-to={to} data-needed={isNeeded} aria-label={label} onClick={onClick}>
        {children}
      </IconButton>
    </>
  );
}
