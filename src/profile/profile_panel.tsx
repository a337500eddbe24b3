import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import type { ComponentType, ReactNode } from 'react';
import { PressArea } from '../toolkit/button.tsx';
import { IconTile } from '../widgets/cards_and_notices.tsx';
import { ProfileArt } from './profile_art.tsx';
import styles from './profile_panel.module.css';

/** A card with rows and thin lines between them. The caller translates the texts. */
export function ProfilePanel({ heading, children }: { heading?: string; children: ReactNode }) {
  return (
    <section className={styles.panel}>
      {heading && <h2 className={styles.heading}>{heading}</h2>}
      {children}
    </section>
  );
}

interface RowProps {
  title: string;
  subtitle: string;
  onOpen: () => void;
}

/** A row in a list of settings. */
export function ProfileAction({ icon, ...row }: RowProps & { icon: ComponentType<{ className?: string }> }) {
  return <Row lead={<IconTile icon={icon} size={36} radius={11} iconSize={20} />} {...row} />;
}

/** A row with a picture that opens another page. */
export function ProfileArtAction({ art, ...row }: RowProps & { art: string }) {
  return <Row lead={<ProfileArt name={art} size={38} />} {...row} />;
}

function Row({ lead, title, subtitle, onOpen }: RowProps & { lead: ReactNode }) {
  return (
    <PressArea className={styles.action} onClick={onOpen}>
      {lead}
      <span className={styles.texts}>
        <span className={styles.title}>{title}</span>
        <span className={styles.subtitle}>{subtitle}</span>
      </span>
      <ChevronRight className={styles.chevron} />
    </PressArea>
  );
}
