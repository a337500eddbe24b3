import type { CSSProperties, ReactNode } from 'react';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../room_page_types.ts';
import styles from './folding_controls.module.css';

interface FoldingControlsProps {
  room: RoomPage;
  className?: string;
  style?: CSSProperties;
  /** Keeps its room: on a page that scrolls, the pictures would only jump. */
  inPlace?: boolean;
  children: ReactNode;
}

/** Stands beside the pictures and folds away with the controls: the pictures get its room. */
export function FoldingControls({ room, className = '', style, inPlace, children }: FoldingControlsProps) {
  const shown = useSelect(room, ({ showControls }) => showControls);
  return (
    <div className={`${styles.folding} ${className}`} style={style} data-in-place={inPlace} inert={!shown}>
      <div className={styles.content}>{children}</div>
    </div>
  );
}
