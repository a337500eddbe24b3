import Sparkle from '@mui/icons-material/AutoAwesomeRounded';
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import Face from '@mui/icons-material/FaceOutlined';
import { useState } from 'react';
import { lookUp } from '../../data/look_up.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { ChipStrip } from '../../widgets/chip_strip.tsx';
import styles from './effect_catalog.module.css';
import type { EffectChoice } from './effect_engines.ts';
import { builtInEffects, effectCategoryName, effectName } from './effect_names.ts';

const everything = 'Todos';

interface EffectCatalogProps {
  effects: readonly EffectChoice[];
  selectedId: string;
  builtInArt: boolean;
  /** An effect is being applied, so taps do nothing. */
  busy: boolean;
  onSelect: (id: string) => void;
}

export function EffectCatalog({ effects, selectedId, builtInArt, busy, onSelect }: EffectCatalogProps) {
  const tr = useTr();
  const [chosen, setChosen] = useState(everything);
  const named = effects.flatMap(({ id, category }) => (id === 'none' || category === undefined ? [] : [category]));
  const categories = [...new Set([everything, ...named])];
  const category = categories.includes(chosen) ? chosen : everything;
  const visible = effects.filter((effect) => {
    return effect.id === 'none' || category === everything || effect.category === category;
  });
  return (
    <>
      {categories.length > 1 && (
        <ChipStrip
          label={tr('Categorias')}
          chips={categories.map((category) => ({ id: category, label: effectCategoryName(category) }))}
          current={category}
          onChoose={setChosen}
        />
      )}
      <div className={styles.place}>
        <ul className={styles.tiles}>
          {visible.map(({ id, name }) => (
            <li key={id}>
              <PressArea
                className={styles.tile}
                aria-pressed={id === selectedId}
                aria-disabled={busy}
                title={effectName(id, name)}
                onClick={() => !busy && onSelect(id)}
              >
                {builtInArt && lookUp(builtInEffects, id) ? (
                  <Picture className={styles.art} src={`/assets/orvik/effects/${id}/tile.webp`} />
                ) : (
                  <span className={styles.icon}>{id === 'none' ? <Face /> : <Sparkle />}</span>
                )}
                <span className={styles.name}>
                  <span>{effectName(id, name)}</span>
                </span>
                {id === selectedId && <CheckCircle className={styles.badge} />}
              </PressArea>
            </li>
          ))}
        </ul>
      </div>
    </>
  );
}
