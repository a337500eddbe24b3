/*
 * Joins a section heading and a refresh button in one block, with prop types derived from the two
 * components.
 */
import type { ComponentProps } from 'react';
import { SectionHeading } from './cards_and_notices.tsx';
import styles from './list_heading.module.css';
import { RefreshButton } from './refresh_button.tsx';

interface ListHeadingProps extends ComponentProps<typeof SectionHeading> {
  /**
   * Kept under a key of its own, so that the button's props can't collide with the heading's.
   */
  refresh: ComponentProps<typeof RefreshButton>;
}

/** The heading of a list, with a refresh button. */
export function ListHeading({ eyebrow, title, body, refresh }: ListHeadingProps) {
  return (
    <div className={styles.heading}>
      <SectionHeading eyebrow={eyebrow} title={title} body={body} />
      <RefreshButton {...refresh} />
    </div>
  );
}
