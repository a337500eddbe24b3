import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useRoute } from '../../toolkit/navigator.tsx';
import { usePixelRatio } from '../../toolkit/screen_settings.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { appLifecycle } from '../../toolkit/visibility.ts';
import type { LiveController } from '../live_controller.ts';
import { LikeBatches } from './like_batches.ts';
import styles from './like_stage_overlay.module.css';
import type { OwnLikes } from './own_likes.ts';
import { RisingHearts } from './rising_hearts.ts';
import { SupremeBurst } from './supreme_burst.tsx';

interface LiveLikeEffectsProps {
  controller: LiveController;
  ownLikes: OwnLikes;
  width: number;
  height: number;
  /** What the like button takes away at the end edge. */
  endInset: number;
}

/** The hearts of everybody in the room. React only hears of a batch's begin and end. */
export function LiveLikeEffects({ controller, ownLikes, width, height, endInset }: LiveLikeEffectsProps) {
  const batches = useBatches(controller);
  const isSupreme = useSelect(batches, ({ batch }) => batch[0]?.style === 'legendary');
  if (height < 32 || width < 40) return null;
  return (
    <>
      <HeartCanvas batches={batches} ownLikes={ownLikes} width={width} height={height} endInset={endInset} />
      {isSupreme && <SupremeBurst batches={batches} side={Math.min(440, 0.88 * Math.min(width, height))} />}
    </>
  );
}

function useBatches(controller: LiveController): LikeBatches {
  const [batches] = useState(() => new LikeBatches());
  const { isCovered } = useRoute();
  const isResumed = useSelect(appLifecycle, (app) => app.state === 'resumed');
  const isWatched = isResumed && !isCovered;
  useEffect(() => batches.setWatched(isWatched), [batches, isWatched]);
  useEffect(() => {
    const follow = () => batches.follow(controller.likeEffects);
    const stopFollowing = controller.addListener(follow);
    follow();
    return () => {
      stopFollowing();
      batches.clear();
    };
  }, [batches, controller]);
  return batches;
}

type HeartCanvasProps = Omit<LiveLikeEffectsProps, 'controller'> & { batches: LikeBatches };

function HeartCanvas({ batches, ownLikes, width, height, endInset }: HeartCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  useLayoutEffect(() => {
    const hearts = new RisingHearts(canvas.current!, batches, ownLikes, { width, height, endInset }, ratio);
    return () => hearts.dispose();
  }, [batches, ownLikes, width, height, endInset, ratio]);
  return <canvas ref={canvas} className={styles.hearts} hidden />;
}
