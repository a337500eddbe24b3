import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import Bolt from '@mui/icons-material/BoltRounded';
import type { ComponentType, CSSProperties, ReactNode } from 'react';
import { IconTile } from '../widgets/cards_and_notices.tsx';
import styles from './heading_and_empty_state.module.css';

// Shared by the lists of lives and battles. Callers pass translated texts.

interface DiscoveryHeadingProps {
  overline: string;
  title: string;
  text: string;
}

export function DiscoveryHeading({ overline, title, text }: DiscoveryHeadingProps) {
  return (
    <header className={styles.heading}>
      <p className={styles.overline}>{overline}</p>
      <h1 className={styles.headingTitle}>{title}</h1>
      <p className={styles.headingText}>{text}</p>
    </header>
  );
}

interface DiscoveryEmptyStateProps {
  icon?: ComponentType<{ className?: string }>;
  title: string;
  text: string;
  compact?: boolean;
  /** Replaces the icon. */
  artwork?: ReactNode;
  action: ReactNode;
}

export function DiscoveryEmptyState({ icon, title, text, compact, artwork, action }: DiscoveryEmptyStateProps) {
  return (
    <section className={styles.empty} data-compact={compact || undefined}>
      {artwork ?? (icon && <IconTile icon={icon} size={62} radius={20} iconSize={27} className={styles.tile} />)}
      <h2 className={styles.emptyTitle}>{title}</h2>
      <p className={styles.emptyText}>{text}</p>
      {action}
    </section>
  );
}

export function BattleArtwork() {
  return (
    <div className={styles.battle} aria-hidden>
      <BattleSymbol icon={AutoAwesome} color="#b79aff" />
      <span className={styles.versus}>VS</span>
      <BattleSymbol icon={Bolt} color="#ff8fc7" />
    </div>
  );
}

function BattleSymbol({ icon: Icon, color }: { icon: ComponentType<{ className?: string }>; color: string }) {
  return (
    <span className={styles.symbol} style={{ '--tone': color } as CSSProperties}>
      <Icon className={styles.symbolIcon} />
    </span>
  );
}
