import type { ComponentType } from 'react';
import { IconTile } from '../../widgets/cards_and_notices.tsx';
import styles from './form_heading.module.css';

interface FormHeadingProps {
  icon: ComponentType<{ className?: string }>;
  title: string;
  text: string;
}

/** The title and the purpose of a section of the card. */
export function FormHeading({ icon, title, text }: FormHeadingProps) {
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
