import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import type { ComponentType, ReactNode } from 'react';
import { PressArea } from '../toolkit/button.tsx';
import { IconTile } from '../widgets/common.tsx';
import styles from './profile_panel.module.css';

/** A card of rows with thin lines between them. Its texts are translated by the caller. */
export function ProfilePanel({ heading, children }: { heading?: string; children: ReactNode }) {
  return (
    <section className={styles.panel}>
      {heading && <h2 className={styles.heading}>{heading}</h2>}
      {children}
    </section>
  );
}

interface ProfileActionProps {
  icon: ComponentType<{ className?: string }>;
  title: string;
  subtitle: string;
  onOpen: () => void;
}

export function ProfileAction({ icon, title, subtitle, onOpen }: ProfileActionProps) {
  return (
    <PressArea className={styles.action} onClick={onOpen}>
      <IconTile icon={icon} size={36} radius={11} iconSize={20} />
      <span className={styles.texts}>
        <span className={styles.title}>{title}</span>
        <span className={styles.subtitle}>{subtitle}</span>
      </span>
      <ChevronRight className={styles.chevron} />
    </PressArea>
  );
}
