import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import SportsEsports from '@mui/icons-material/SportsEsportsRounded';
import { useTr } from '../i18n/locale.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { everyCategory, followingCategory, homeCategories } from './categories.ts';
import styles from './category_chips.module.css';

const icons: Record<string, typeof AutoAwesome> = { [everyCategory]: AutoAwesome, Jogos: SportsEsports };

interface CategoryChipsProps {
  selected: string;
  onSelect: (category: string) => void;
  wide: boolean;
}

export function CategoryChips({ selected, onSelect, wide }: CategoryChipsProps) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <div className={styles.chips} data-wide={wide || undefined}>
      {homeCategories.map((category) => {
        const Icon = icons[category];
        const isLink = category === followingCategory;
        return (
          <button
            key={category}
            type="button"
            className={styles.chip}
            aria-pressed={isLink ? undefined : category === selected}
            onClick={() => (isLink ? void navigator.open('/seguindo') : onSelect(category))}
          >
            {Icon && <Icon className={styles.icon} />}
            {wide && category === everyCategory ? tr('Para você') : tr(category)}
          </button>
        );
      })}
    </div>
  );
}
