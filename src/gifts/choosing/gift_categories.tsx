import { useTr } from '../../i18n/locale.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { ChipStrip } from '../../widgets/chip_strip.tsx';
import type { GiftChoice } from './gift_choice.ts';

/** Filters the gifts by category. */
export function GiftCategories({ choice }: { choice: GiftChoice }) {
  const tr = useTr();
  const categories = useSelect(choice, (choice) => choice.filledCategories, sameShallow);
  const current = useSelect(choice, (choice) => choice.category?.id);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  if (categories.length < 2) return null;
  return (
    <ChipStrip
      label={tr('Categorias')}
      chips={[{ id: undefined, label: tr('Todos') }, ...categories.map(({ id, name }) => ({ id, label: name }))]}
      current={current}
      disabled={isLocked}
      onChoose={(id) => choice.chooseCategory(id)}
    />
  );
}
