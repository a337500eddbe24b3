import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import SportsEsports from '@mui/icons-material/SportsEsportsRounded';
import { useTr } from '../i18n/locale.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import styles from './category_chips.module.css';
import type { LiveCatalogEntry } from './listed_live.ts';

export const everyCategory = 'Todos';
const following = 'Seguindo';
/**
 * Source texts, and the names by which the service knows them. Hosts choose among those in
 * live/start/camera_preparation.ts.
 */
const categories = [everyCategory, following, 'Jogos', 'Música', 'Conversa', 'Lifestyle', 'Talentos'];
/** As they stand in a sentence: some languages write them small there, others don't. */
export const categoriesWithinText: Readonly<Record<string, string>> = {
  Jogos: 'jogos',
  Música: 'música',
  Conversa: 'conversa',
  Lifestyle: 'lifestyle',
  Talentos: 'talentos',
};
const icons: Record<string, typeof AutoAwesome> = { [everyCategory]: AutoAwesome, Jogos: SportsEsports };

/** The lives of a category: "Música ao vivo" belongs to "Música" too. */
export function livesOfCategory(lives: readonly LiveCatalogEntry[], category: string): readonly LiveCatalogEntry[] {
  if (category === everyCategory) return lives;
  const key = category.toLowerCase();
  return lives.filter((entry) => entry.category.toLowerCase().startsWith(key));
}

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
      {categories.map((category) => {
        const Icon = icons[category];
        const isLink = category === following;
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
