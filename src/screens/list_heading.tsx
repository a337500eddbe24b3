/*
 * Renders a section heading together with a refresh button.
 */
import type { ComponentProps } from 'react';
import { SectionHeading } from '../widgets/common.tsx';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import styles from './list_heading.module.css';

interface ListHeadingProps extends ComponentProps<typeof SectionHeading> {
  /**
   * Spread onto the button as it is. The type is derived from `RefreshButton`, so a change of its
   * props is checked where `ListHeading` is used.
   */
  refresh: ComponentProps<typeof RefreshButton>;
}

/** The heading of a list that can be loaded anew. */
export function ListHeading({ eyebrow, title, body, refresh }: ListHeadingProps) {
  return (
    <div className={styles.heading}>
      <SectionHeading eyebrow={eyebrow} title={title} body={body} />
      <RefreshButton {...refresh} />
    </div>
  );
}
