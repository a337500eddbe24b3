import type { ReactNode } from 'react';
import { type CSSProperties, useRef, useState } from 'react';
import type { RoomPage } from '../shared/room_page_types.ts';
import { HeartCanvas, ReleaseHeart } from './hearts/heart_canvas.ts';
import { LiveLikeEffects } from './hearts/room_hearts.tsx';
import { useHeartBatches } from './hearts/use_heart_batches.ts';
import type { Box } from './like_places.ts';
import styles from './likes_over_picture.module.css';
import { useLikePlaces } from './use_like_places.ts';

interface LikeStageOverlayProps {
  page: RoomPage;
  /** The like button, if the room offers one. */
  action?: ReactNode;
}

/** Places the hearts and the like button in the part of the picture that no control covers. */
export function LiveLikeStageOverlay({ page, action }: LikeStageOverlayProps) {
  const area = useRef<HTMLDivElement>(null);
  const places = useLikePlaces(page.anchors, area);
  // Kept here, not in `LiveLikeEffects`: that unmounts when the picture is scrolled out, and would show old hearts
  // again.
  const batches = useHeartBatches(page.controller);
  const [heartCanvas] = useState(() => new HeartCanvas());
  return (
    <div ref={area} className={styles.page}>
      {places && (
        <>
          <div className={styles.effects} style={placeAt(places.effects)} aria-hidden>
            <LiveLikeEffects
              batches={batches}
              heartCanvas={heartCanvas}
              width={places.effects.right - places.effects.left}
              height={places.effects.bottom - places.effects.top}
              endInset={action ? 64 : 8}
            />
          </div>
          {action && (
            <div className={styles.action} style={placeAt(places.action)}>
              <ReleaseHeart value={heartCanvas.releaseOwn}>{action}</ReleaseHeart>
            </div>
          )}
        </>
      )}
    </div>
  );
}

function placeAt({ left, top, right, bottom }: Box): CSSProperties {
  return { insetInlineStart: left, top, width: right - left, height: bottom - top };
}
