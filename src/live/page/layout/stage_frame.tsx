import type { ReactNode } from 'react';
import type { GiftShow } from '../../../gifts/playing/gift_show.ts';
import type { RoomAnchors } from '../../shared/room_anchors.ts';
import type { LiveRoomPage } from '../live_room_page.ts';
import styles from './stage_frame.module.css';

/** What each layout function gets. */
export interface LayoutParts {
  page: LiveRoomPage;
  /** True until the picture arrives, but for 600 ms at most. Everything that can wait is drawn after that. */
  awaitsPicture: boolean;
  gifts: GiftShow | undefined;
}

/** What a layout puts around the stage and on it. */
export interface Surroundings {
  /** On phones the stage fills the page. On wide screens it is a card on a page that scrolls. */
  form: 'phone' | 'wide';
  /** Set when the stage shares the page with its surroundings: two pictures, or the seats of an audio room. */
  scene?: 'duo' | 'seats';
  /** At the top, over the whole width. */
  top?: ReactNode;
  /** In the column of the stage, above and below it. */
  above?: ReactNode;
  below?: ReactNode;
  /** On the stage, over the picture or the seats. */
  onStage?: ReactNode;
  /** Beside the column of the stage. */
  beside?: ReactNode;
  /** Over the whole page. */
  over?: ReactNode;
}

interface StageFrameProps extends Surroundings {
  anchors: RoomAnchors;
  /** The picture or the seats, with their own gestures. React keeps it mounted as long as the component is the same. */
  stage: ReactNode;
}

/**
 * The same element tree for all layouts. When a tablet is rotated or a window resized, everything around the stage may
 * change, but the stage stays mounted and its video plays on.
 */
export function StageFrame({ anchors, stage, form, scene, top, above, below, onStage, beside, over }: StageFrameProps) {
  // On phones, the seats of an audio room leave no free area on the stage, so hearts and like button may use the whole
  // page.
  const isWholePage = scene === 'seats' && form === 'phone';
  const mark = anchors.mark('stage');
  return (
    <div
      ref={isWholePage ? mark : undefined}
      className={styles[form]}
      data-scene={scene}
      onScroll={() => anchors.moved()}
    >
      {top}
      <div className={styles.columns}>
        <div className={styles.stageColumn}>
          {above && <div className={styles.above}>{above}</div>}
          <div className={styles.stage} ref={isWholePage ? undefined : mark}>
            {stage}
            {onStage}
          </div>
          {below}
        </div>
        {beside}
      </div>
      {over}
    </div>
  );
}
