import type { ReactNode } from 'react';
import type { GiftShow } from '../../../gifts/playing/gift_show.ts';
import type { LiveRoomPage } from '../live_room_page.ts';
import type { RoomAnchors } from '../room_anchors.ts';
import styles from './stage_frame.module.css';

/** What a layout is made of. */
export interface LayoutParts {
  room: LiveRoomPage;
  /** Until then there are only the picture and the way out. */
  complete: boolean;
  gifts: GiftShow | undefined;
}

/** What a layout puts around the stage, and on it. */
export interface Surroundings {
  /** On phones the stage fills the page; on a wide screen it is a card on a page that scrolls. */
  form: 'phone' | 'wide';
  /** What needs the stage to share the page with what stands around it: two pictures, or people on their seats. */
  scene?: 'duo' | 'seats';
  /** Over the whole width, before everything else. */
  top?: ReactNode;
  /** In the column of the stage, before and after it. */
  above?: ReactNode;
  below?: ReactNode;
  /** Within the edges of the stage. */
  onStage?: ReactNode;
  /** Next to the column of the stage. */
  beside?: ReactNode;
  /** Over everything. */
  over?: ReactNode;
}

interface StageFrameProps extends Surroundings {
  anchors: RoomAnchors;
  /** What is on air, with its own gestures. As long as it is the same component, it isn't made anew. */
  stage: ReactNode;
}

/**
 * The one tree of all layouts. Around the stage everything may change when a tablet is turned or a window resized; the
 * stage itself stays where it is, and plays on.
 */
export function StageFrame({ anchors, stage, form, scene, top, above, below, onStage, beside, over }: StageFrameProps) {
  // Between people on their seats there is no free place: what keeps clear of the controls has the whole page.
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
