import ChevronLeft from '@mui/icons-material/ChevronLeftRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import { type ReactNode, useRef } from 'react';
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
        <IconButton
          className={styles.arrow}
          data-to="start"
          aria-label={tr('Categorias anteriores')}
          onClick={() => move(-1)}
        >
          <ChevronLeft />
        </IconButton>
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
        <IconButton
          className={styles.arrow}
          data-to="end"
          aria-label={tr('Próximas categorias')}
          onClick={() => move(1)}
        >
          <ChevronRight />
        </IconButton>
      </div>
    </fieldset>
  );
}
