/*
 * Lays out the control panel of a live from two lists of actions that its caller supplies. Media
 * actions become cards with a check mark while active, room actions become rows that end in a
 * chevron, and an empty list leaves nothing behind, not even its caption. Both get their second
 * line of text from one shared hook. The panel keeps no state of its own: a tap calls the action's
 * callback, and a changed `active` has to come back through the props.
 */
import Check from '@mui/icons-material/CheckRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Close from '@mui/icons-material/CloseRounded';
import type { ComponentType, ReactNode } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { IconButton } from '../../../toolkit/button.tsx';
import styles from './panel_layout.module.css';

/** An action in a live. Its texts are already translated. */
export interface LiveControlAction {
  /**
   * React key of the card or row, so it must be unique within its list and stay the same between
   * renders.
   */
  id: string;
  icon: ComponentType<{ className?: string }>;
  label: string;
  /**
   * Takes precedence over the state text, so a switch with a subtitle no longer says "Ligado" or
   * "Desligado" here.
   */
  subtitle?: string;
  /** State of a switch. Undefined for other actions. */
  active?: boolean;
  onTap: () => void;
}

interface LiveControlPanelProps {
  /** Replaces the title, so that the buttons don't move. */
  news?: ReactNode;
  /** Shown as cards. */
  mediaActions: readonly LiveControlAction[];
  /** Shown as rows under "Nesta live". */
  roomActions: readonly LiveControlAction[];
  onClose: () => void;
}

export function LiveControlPanel({ news, mediaActions, roomActions, onClose }: LiveControlPanelProps) {
  const tr = useTr();
  return (
    <div className={styles.panel}>
      <header className={styles.header}>
        {news}
        <h2 className={styles.title}>{tr('Controles da live')}</h2>
        <IconButton
          className={styles.close}
          aria-label={tr('Fechar controles')}
          title={tr('Fechar controles')}
          onClick={onClose}
        >
          <Close />
        </IconButton>
      </header>
      {mediaActions.length > 0 && (
        <div className={styles.cards}>
          {mediaActions.map((action) => (
            <ControlCard key={action.id} action={action} />
          ))}
        </div>
      )}
      {roomActions.length > 0 && (
        <section>
          <h3 className={styles.caption}>{tr('Nesta live')}</h3>
          <div className={styles.shortcuts}>
            {roomActions.map((action) => (
              <ShortcutRow key={action.id} action={action} />
            ))}
          </div>
        </section>
      )}
    </div>
  );
}

/**
 * React omits `aria-pressed` when `active` is undefined, so a plain action is announced as an
 * ordinary button. With false the attribute stays, and the button is announced as a toggle that is
 * off.
 */
function ControlCard({ action }: { action: LiveControlAction }) {
  const { icon: Icon, label, active, onTap } = action;
  const description = useDescription(action);
  return (
    <button type="button" className={styles.card} aria-pressed={active} onClick={onTap}>
      <span className={styles.tile}>
        <Icon />
      </span>
      {active && <Check className={styles.check} />}
      <span className={styles.label}>{label}</span>
      {description && <span className={styles.description}>{description}</span>}
    </button>
  );
}

function ShortcutRow({ action }: { action: LiveControlAction }) {
  const { icon: Icon, label, active, onTap } = action;
  const description = useDescription(action);
  return (
    <button type="button" className={styles.shortcut} aria-pressed={active} onClick={onTap}>
      <Icon className={styles.shortcutIcon} />
      <span className={styles.shortcutText}>
        <span className={styles.label}>{label}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
      <ChevronRight className={styles.chevron} />
    </button>
  );
}

/**
 * A subtitle "HD" with `active` true gives "HD", no subtitle with `active` false gives
 * "Desligado", and neither gives undefined, which leaves the line out.
 */
function useDescription({ subtitle, active }: LiveControlAction): string | undefined {
  const tr = useTr();
  if (subtitle !== undefined || active === undefined) return subtitle;
  return active ? tr('Ligado') : tr('Desligado');
}
