import Favorite from '@mui/icons-material/FavoriteRounded';
import { useContext, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { SvipLikeHeart } from '../../svip/special_heart.tsx';
import { prefersReducedMotion } from '../../toolkit/media_queries.ts';
import { ReleaseHeart } from './hearts/heart_canvas.ts';
import type { LiveLikeStyle } from './hearts/live_like_effects.ts';
import styles from './like_button.module.css';

function heartOf(level: number): LiveLikeStyle {
  if (level >= 10) return 'legendary';
  return level >= 1 ? 'golden' : 'standard';
}

const beat = [{ scale: 1 }, { scale: 0.82, offset: 0.25 }, { scale: 1.22, offset: 0.6 }, { scale: 1 }];

interface LikeActionProps {
  /** SVIP level of the user, 0 to 10. */
  level: number;
  /** Undefined while the user can't like. The button is dimmed then. */
  onPress?: () => void;
}

/** The like button. Every tap shows a heart at once; the likes themselves are sent in batches. */
export function LiveLikeAction({ level, onPress }: LikeActionProps) {
  const tr = useTr();
  const releaseHeart = useContext(ReleaseHeart);
  const icon = useRef<HTMLSpanElement>(null);
  const style = heartOf(level);
  const like = () => {
    onPress?.();
    releaseHeart(style);
    if (!prefersReducedMotion()) icon.current?.animate(beat, { duration: 260, easing: 'ease-out' });
  };
  return (
    <button
      type="button"
      className={styles.button}
      data-style={style}
      aria-label={tr('Curtir')}
      title={tr('Curtir')}
      disabled={!onPress}
      // Keeps the focus in the chat field, so that the keyboard stays open.
      onMouseDown={(event) => event.preventDefault()}
      onClick={like}
    >
      <span ref={icon} className={styles.icon}>
        {style === 'standard' && <Favorite className={styles.heart} />}
        {style === 'golden' && <SvipLikeHeart size={35} crowned={false} />}
        {style === 'legendary' && <SvipLikeHeart size={38} crowned />}
      </span>
    </button>
  );
}
