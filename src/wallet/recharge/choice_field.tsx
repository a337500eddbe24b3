/*
 * Renders a button with a label and the current value; pressing it opens a menu of the options,
 * and the pick is reported to the parent, which owns the value.
 */
import ExpandMore from '@mui/icons-material/ExpandMoreRounded';
import { PressArea } from '../../toolkit/button.tsx';
import { showMenu } from '../../toolkit/dialogs.tsx';
import { useOwnPopups } from '../../toolkit/use_own_popups.ts';
import styles from './choice_field.module.css';

interface ChoiceFieldProps {
  label: string;
  value: string;
  options: readonly string[];
  /**
   * Turns a value into its visible name; without it the value itself is shown.
   */
  nameOf?: (value: string) => string;
  disabled?: boolean;
  onChoose: (value: string) => void;
}

/** A compact select field: shows the current choice, and the others in a menu. */
export function ChoiceField({ label, value, options, nameOf = String, disabled, onChoose }: ChoiceFieldProps) {
  const popups = useOwnPopups();
  const choose = async (anchor: Element) => {
    const items = options.map((option) => ({ value: option, label: nameOf(option), selected: option === value }));
    const chosen = await popups.record((navigator) => showMenu(navigator, anchor, items));
    // Closing the menu without a pick gives undefined, so the parent isn't called. Picking the
    // current value again is still reported.
    if (chosen !== undefined) onChoose(chosen);
  };
  return (
    <PressArea
      className={styles.field}
      aria-label={`${label}: ${nameOf(value)}`}
      aria-haspopup="menu"
      disabled={disabled}
      onClick={(event) => void choose(event.currentTarget)}
    >
      <span className={styles.label}>{label}</span> <span className={styles.value}>{nameOf(value)}</span>
      <ExpandMore className={styles.mark} />
    </PressArea>
  );
}
