import type { CSSProperties } from 'react';
import { useTr } from '../i18n/locale.ts';
import { levelLook } from '../svip/level_looks.ts';
import { ChoiceChips } from '../widgets/choice.tsx';
import styles from './level_choice.module.css';

const levels = Array.from({ length: 10 }, (_, index) => index + 1);

const options = levels.map((level) => [`${level}`, <LevelLabel key={level} level={level} />] as const);

/** Lets the user choose the level to preview. */
export function LevelChoice({ level, onChoose }: { level: number; onChoose: (level: number) => void }) {
  const tr = useTr();
  return (
    <section className={styles.levels}>
      <h2>{tr('Explore os níveis')}</h2>
      <ChoiceChips
        label={tr('Explore os níveis')}
        options={options}
        current={`${level}`}
        testId="svip-level"
        onChoose={(chosen) => onChoose(Number(chosen))}
      />
    </section>
  );
}

function LevelLabel({ level }: { level: number }) {
  const { color, chip } = levelLook(level);
  return (
    <span className={styles.label}>
      <span
        className={styles.stone}
        style={{ '--from': chip.from, '--to': color, '--power': level / 10 } as CSSProperties}
      />
      SVIP {level}
    </span>
  );
}
