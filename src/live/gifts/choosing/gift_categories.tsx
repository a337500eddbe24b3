import ChevronLeft from '@mui/icons-material/ChevronLeftRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import { useRef } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { IconButton, PressArea } from '../../../toolkit/button.tsx';
import { glide } from '../../../toolkit/screen_settings.ts';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import styles from './gift_categories.module.css';
import type { GiftChoice } from './gift_choice.ts';

/** Narrows the gifts down to one kind. */
export function GiftCategories({ choice }: { choice: GiftChoice }) {
  const tr = useTr();
  const strip = useRef<HTMLDivElement>(null);
  const categories = useSelect(choice, (choice) => choice.filledCategories, sameShallow);
  const current = useSelect(choice, (choice) => choice.category?.id);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  if (categories.length < 2) return null;
  /** `direction` is 1 towards the end of the strip, whichever side that is on. */
  const move = (direction: 1 | -1) => {
    const { current: element } = strip;
    if (!element) return;
    const side = getComputedStyle(element).direction === 'rtl' ? -direction : direction;
    element.scrollBy({ left: side * element.clientWidth * 0.75, behavior: glide() });
  };
  return (
    <fieldset className={styles.categories} aria-label={tr('Categorias')}>
      <div ref={strip} className={styles.strip}>
        <IconButton
          className={styles.arrow}
          data-to="start"
          aria-label={tr('Categorias anteriores')}
          onClick={() => move(-1)}
        >
          <ChevronLeft />
        </IconButton>
        {[{ id: undefined, name: tr('Todos') }, ...categories].map(({ id, name }) => (
          <PressArea
            key={id ?? ''}
            className={styles.chip}
            aria-pressed={id === current}
            disabled={isLocked}
            onClick={(event) => {
              choice.chooseCategory(id);
              event.currentTarget.scrollIntoView({ inline: 'center', block: 'nearest', behavior: glide() });
            }}
          >
            {name}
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
