/*
 * Shows a panel with one toggle button for each entry of `appearances`. A press goes to the shared
 * controller, which applies the choice, notifies its listeners and then tries to store it. The
 * values selected from the controller bring the result back into the panel: the pressed button,
 * the progress line, and the warning that a choice is active but not saved.
 */
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import DarkMode from '@mui/icons-material/DarkModeOutlined';
import LightMode from '@mui/icons-material/LightModeOutlined';
import { useTr } from '../i18n/locale.ts';
import { useAppearance } from '../scopes.tsx';
import { PressArea } from '../toolkit/button.tsx';
import { LineProgress } from '../toolkit/progress.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { appearances } from './appearance_controller.ts';
import styles from './appearance_settings.module.css';

/**
 * The keys must match `appearances`, as the panel looks up every option here. The labels are
 * Portuguese source texts and go through `tr` when they are shown.
 */
const looks = {
  darkPurple: { label: 'Roxo escuro', Icon: DarkMode },
  lightPurple: { label: 'Roxo branco', Icon: LightMode },
};

export function AppearanceSettings() {
  const tr = useTr();
  const controller = useAppearance();
  const appearance = useSelect(controller, (state) => state.appearance);
  const loading = useSelect(controller, (state) => state.loading);
  const saveFailed = useSelect(controller, (state) => state.saveFailed);
  return (
    <section className={styles.panel}>
      <h2 className={styles.title}>{tr('Aparência')}</h2>
      <p className={styles.body}>{tr('Escolha o tema deste dispositivo.')}</p>
      <div className={styles.options}>
        {appearances.map((option) => {
          const { label, Icon } = looks[option];
          const selected = option === appearance;
          // Disabled while loading, because the controller may not know the user's key yet, and
          // would then ignore the choice.
          return (
            <PressArea
              key={option}
              className={styles.option}
              aria-pressed={selected}
              disabled={loading}
              onClick={() => void controller.setAppearance(option)}
            >
              <Icon className={styles.icon} />
              <span className={styles.label}>{tr(label)}</span>
              {selected && <CheckCircle className={styles.icon} />}
            </PressArea>
          );
        })}
      </div>
      {loading && <LineProgress className={styles.progress} aria-label={tr('Carregando')} />}
      {saveFailed && (
        <p className={styles.failure} role="alert">
          {tr('O tema está ativo, mas não foi possível salvá-lo neste dispositivo.')}
        </p>
      )}
    </section>
  );
}
