import { Switch, TextField } from '@mui/material';
import { useId } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useSelect } from '../toolkit/use_select.ts';
import styles from './looks_and_privacy.module.css';
import type { Appearance, MembershipController } from './membership_controller.ts';
import type { SvipState } from './svip_state.ts';

interface SettingsProps {
  controller: MembershipController;
  svip: SvipState;
}

/** Lets the user hide frame and bubble, or choose their style from another level. */
export function AppearanceSettings({ controller, svip }: SettingsProps) {
  const tr = useTr();
  const saving = useSelect(controller, ({ saving }) => saving);
  const change = (appearance: Appearance) => void controller.equip({ appearance });
  const { showAvatarFrame: hasFrame, showLiveBubble: hasBubble, frameStyleLevel, bubbleStyleLevel } = svip.preferences;
  return (
    <section className={`${styles.card} ${styles.looks}`}>
      <h2>{tr('Personalizar aparência')}</h2>
      <p className={styles.hint}>
        {tr(
          'A moldura e o balão podem ser usados juntos ou separadamente. O título sempre mostra seu nível SVIP ativo.',
        )}
      </p>
      <SwitchRow
        title={tr('Moldura SVIP')}
        hint={tr('Ao desativar, sua moldura da loja ou de conquista volta a aparecer.')}
        checked={hasFrame}
        disabled={saving}
        onChange={(showAvatarFrame) => change({ showAvatarFrame })}
      />
      <LevelSelector
        label={tr('Moldura em uso')}
        svip={svip}
        chosen={frameStyleLevel}
        disabled={saving || !hasFrame}
        onChoose={(frameStyleLevel) => change({ frameStyleLevel })}
      />
      <SwitchRow
        title={tr('Balão da live')}
        hint={tr('Decoração animada nas suas mensagens da live.')}
        checked={hasBubble}
        disabled={saving}
        onChange={(showLiveBubble) => change({ showLiveBubble })}
      />
      <LevelSelector
        label={tr('Balão em uso')}
        svip={svip}
        chosen={bubbleStyleLevel}
        disabled={saving || !hasBubble}
        onChoose={(bubbleStyleLevel) => change({ bubbleStyleLevel })}
      />
    </section>
  );
}

/** Lets the user be anonymous in rankings, if the level allows it. */
export function RankingPrivacy({ controller, svip }: SettingsProps) {
  const tr = useTr();
  const saving = useSelect(controller, ({ saving }) => saving);
  const { enabled, eligible, active, levels } = svip.rankingPrivacy;
  const mayHide = enabled && eligible;
  const firstLevels = levels
    .filter((level) => level >= 1 && level <= 10)
    .slice(0, 3)
    .map((level) => `SVIP ${level}`);
  const hint = mayHide
    ? tr('Seu nome e sua foto ficam ocultos nos rankings. Sua posição, pontuação e insígnia SVIP continuam visíveis.')
    : enabled
      ? tr('Disponível nos níveis: {0}.', [firstLevels.join(' · ')])
      : tr('Este privilégio está indisponível no momento.');
  return (
    <section className={styles.card} data-testid="svip-ranking-privacy">
      <SwitchRow
        title={tr('Ocultar no ranking')}
        hint={hint}
        checked={mayHide && active}
        disabled={saving || !mayHide}
        onChange={(anonymous) => void controller.equip({ anonymous })}
      />
    </section>
  );
}

interface SwitchRowProps {
  title: string;
  hint: string;
  checked: boolean;
  disabled: boolean;
  onChange: (checked: boolean) => void;
}

function SwitchRow({ title, hint, checked, disabled, onChange }: SwitchRowProps) {
  const id = useId();
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch inside is its control
    <label className={styles.switch}>
      <span className={styles.words}>
        <b id={`${id}-title`}>{title}</b>
        <span id={`${id}-hint`} className={styles.hint}>
          {hint}
        </span>
      </span>
      <Switch
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        slotProps={{ input: { 'aria-labelledby': `${id}-title`, 'aria-describedby': `${id}-hint` } }}
      />
    </label>
  );
}

interface LevelSelectorProps {
  label: string;
  svip: SvipState;
  /** 0 means the same level as the general style. */
  chosen: number;
  disabled: boolean;
  onChoose: (level: number | null) => void;
}

function LevelSelector({ label, svip, chosen, disabled, onChoose }: LevelSelectorProps) {
  const tr = useTr();
  const levels = svip.styles.map(({ level }) => level);
  return (
    <TextField
      select
      fullWidth
      label={label}
      value={levels.includes(chosen) ? chosen : 0}
      disabled={disabled}
      onChange={(event) => onChoose(Number(event.target.value) || null)}
      slotProps={{ select: { native: true }, inputLabel: { shrink: true } }}
    >
      <option value={0}>{tr('Seguir aparência em uso')}</option>
      {levels.map((level) => (
        <option key={level} value={level}>
          SVIP {level}
        </option>
      ))}
    </TextField>
  );
}
