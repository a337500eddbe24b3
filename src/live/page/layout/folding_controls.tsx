import type { CSSProperties, ReactNode } from 'react';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import styles from './folding_controls.module.css';

interface FoldingControlsProps {
  page: RoomPage;
  className?: string;
  style?: CSSProperties;
  /** Keeps its space when it is hidden, so that the pictures on a scrolling page don't jump. */
  inPlace?: boolean;
  children: ReactNode;
}

/** Controls beside the pictures that fold away when the controls are hidden, so that the pictures get their space. */
export function FoldingControls({ page, className = '', style, inPlace, children }: FoldingControlsProps) {
  const shown = useSelect(page, ({ showControls }) => showControls);
  return (
    <div className={`${styles.folding} ${className}`} style={style} data-in-place={inPlace} inert={!shown}>
      <div className={styles.content}>{children}</div>
    </div>
  );
}
