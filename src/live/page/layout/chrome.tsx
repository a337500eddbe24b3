import type { CSSProperties, ReactNode } from 'react';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../room_page.ts';
import styles from './chrome.module.css';

interface ChromeProps {
  room: RoomPage;
  className?: string;
  style?: CSSProperties;
  children: ReactNode;
}

/** Stands beside the pictures and folds away with the controls: the pictures get its room. */
export function Chrome({ room, className = '', style, children }: ChromeProps) {
  const shown = useSelect(room, ({ showControls }) => showControls);
  return (
    <div className={`${styles.chrome} ${className}`} style={style} inert={!shown}>
      <div className={styles.content}>{children}</div>
    </div>
  );
}
