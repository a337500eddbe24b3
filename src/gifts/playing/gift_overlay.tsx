import { useCallback, useLayoutEffect } from 'react';
import type { GiftAnimation } from '../../films/gifts/gift_animation.ts';
import type { GiftFit } from '../../films/gifts/gift_placement.ts';
import { useMediaQuery } from '../../toolkit/media_queries.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { GiftBanner } from './gift_banner.tsx';
import styles from './gift_overlay.module.css';
import type { GiftShow } from './gift_show.ts';

const narrowAndUpright = matchMedia('(width < 1000px) and (orientation: portrait)');

interface GiftStageProps {
  show: GiftShow;
  /** Positions the stage in its parent. */
  className?: string;
  hidden?: boolean;
  /** Fullscreen animations are left to a `FullscreenGift`; this stage only shows their banner. */
  leavesFullscreen?: boolean;
}

/** The gift that is playing, below a banner with its sender. Ignores touches. */
export function GiftStage({ show, className = '', hidden, leavesFullscreen = false }: GiftStageProps) {
  const shown = useSelect(show, (show) => show.shown);
  if (!shown) return null;
  const { animation, gift, message } = shown;
  const fillsScreen = leavesFullscreen && gift.liveFullscreen && animation !== undefined;
  // A fullscreen animation can't be hidden, so its banner must stay visible too.
  const isHidden = hidden && !fillsScreen;
  return (
    <div className={`${styles.stage} ${className}`} data-hidden={isHidden || undefined} aria-hidden={isHidden}>
      <GiftBanner key={message.id} show={show} shown={shown} />
      {animation && !fillsScreen && (
        <div className={styles.art} data-soft={gift.liveFullscreen || undefined}>
          <MovingGift show={show} animation={animation} />
        </div>
      )}
    </div>
  );
}

/** A gift that fills its parent. On phones in portrait it covers the whole screen, even if its edges are cut off. */
export function FullscreenGift({ show, className = '' }: Pick<GiftStageProps, 'show' | 'className'>) {
  const animation = useSelect(show, ({ shown }) => (shown?.gift.liveFullscreen ? shown.animation : undefined));
  const covers = useMediaQuery(narrowAndUpright);
  if (!animation) return null;
  return (
    <div className={`${styles.screen} ${className}`} data-soft={!covers || undefined}>
      <MovingGift show={show} animation={animation} fit={covers ? 'cover' : 'contain'} />
    </div>
  );
}

interface MovingGiftProps {
  show: GiftShow;
  animation: GiftAnimation;
  fit?: GiftFit;
}

function MovingGift({ show, animation, fit }: MovingGiftProps) {
  const place = useCallback(
    (space: HTMLElement | null) => (space ? animation.show(space, fit) : undefined),
    [animation, fit],
  );
  // React sets refs before it runs layout effects, so the canvas exists.
  useLayoutEffect(() => show.begin(animation), [show, animation]);
  return <div ref={place} className={styles.film} aria-hidden />;
}
