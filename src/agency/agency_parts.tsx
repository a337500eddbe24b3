import Apartment from '@mui/icons-material/ApartmentRounded';
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import Circle from '@mui/icons-material/RadioButtonUncheckedRounded';
import type { ComponentType, ReactNode } from 'react';
import { PressArea } from '../toolkit/button.tsx';
import { IconTile } from '../widgets/cards_and_notices.tsx';
import styles from './agency_parts.module.css';

/** The heading of the agency pages. Line breaks in the title are kept. */
export function AgencyHeading({ title, subtitle }: { title: string; subtitle: string }) {
  return (
    <header className={styles.heading}>
      <IconTile icon={Apartment} size={44} radius={14} iconSize={24} />
      <h1>{title}</h1>
      <p>{subtitle}</p>
    </header>
  );
}

interface AgencyPathCardProps {
  icon: ComponentType<{ className?: string }>;
  title: string;
  body: string;
  action: string;
  /** Only for cards that select an option instead of opening a page. */
  selected?: boolean;
  /** A different background for the second of two cards. */
  tone?: 'second';
  disabled?: boolean;
  onPress: () => void;
}

/** A card for one of the options with agencies. The whole card is a button. */
export function AgencyPathCard({ icon, title, body, action, selected, tone, disabled, onPress }: AgencyPathCardProps) {
  const Mark = selected ? CheckCircle : Circle;
  return (
    <PressArea className={styles.path} data-tone={tone} aria-pressed={selected} disabled={disabled} onClick={onPress}>
      <span className={styles.top}>
        <IconTile icon={icon} size={40} radius={13} iconSize={22} className={styles.icon} />
        {selected !== undefined && <Mark className={styles.mark} />}
      </span>
      <strong className={styles.title}>{title}</strong>
      <span className={styles.body}>{body}</span>
      <span className={styles.action}>
        {action}
        <ArrowForward className={styles.arrow} />
      </span>
    </PressArea>
  );
}

/** Two cards, side by side if there is enough space. */
export function AgencyPaths({ label, children }: { label?: string; children: ReactNode }) {
  return (
    <fieldset className={styles.paths} aria-label={label}>
      <div className={styles.pair}>{children}</div>
    </fieldset>
  );
}
