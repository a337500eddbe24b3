import type { ComponentType } from 'react';
import { IconTile } from '../../widgets/common.tsx';
import styles from './section_heading.module.css';

interface SectionHeadingProps {
  icon: ComponentType<{ className?: string }>;
  title: string;
  text: string;
}

/** What a part of the card is, and what it is for. */
export function SectionHeading({ icon, title, text }: SectionHeadingProps) {
  return (
    <header>
      <h2 className={styles.title}>
        <IconTile icon={icon} size={36} radius={11} iconSize={20} />
        {title}
      </h2>
      <p className={styles.text}>{text}</p>
    </header>
  );
}
