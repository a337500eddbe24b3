import type { ReactNode } from 'react';
import type { StackRoute } from '../../../toolkit/navigator.tsx';
import type { RoomSheetOptions } from '../../shared/room_page_types.ts';
import styles from './room_sheet.module.css';

/** Wraps the content of every sheet of a live. */
export function roomSheet(render: (route: StackRoute) => ReactNode, { compact, scrollsInternally }: RoomSheetOptions) {
  return (route: StackRoute) => (
    <div className={styles.body} data-compact={compact} data-scrolls={scrollsInternally}>
      {render(route)}
    </div>
  );
}
