import { type CSSProperties, type Ref, useEffect, useRef } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { animateWhileVisible } from '../films/frames/animate_while_visible.ts';
import { useTr } from '../i18n/locale.ts';
import { svipPortraitOpening } from '../svip/art/art_measures.ts';
import { SvipPortrait } from '../svip/svip_portrait.tsx';
import { useBrokenPicture } from '../toolkit/broken_picture.ts';
import { useReducedMotion } from '../toolkit/media_queries.ts';
import { Picture } from '../toolkit/picture.tsx';
import type { AvatarFrame } from './avatar_frame.ts';
import styles from './framed_avatar.module.css';
import { initialsOf } from './orvik_user.ts';
import { useWorn } from './worn_outfit.ts';

interface PortraitProps {
  api: OrvikApi;
  /** Used for the initials without a picture, and for screen readers. */
  name: string;
  avatarUrl?: string;
  /** Width and height in pixels, including the frame. */
  size: number;
  /** Plays the frame's animation, if it has one. */
  animate?: boolean;
  /** Uses the smaller animation, for lists. */
  preview?: boolean;
}

interface FramedAvatarProps extends PortraitProps {
  userId?: string;
  /** A frame to show as it is, even if it has expired. */
  frame?: AvatarFrame;
  /** Shows the frame that the user currently wears, unless `frame` is set. */
  resolveFrame?: boolean;
}

/** Returns the SVIP level of a membership frame. These frames are drawn by the app instead of being loaded. */
function memberLevel(frame: AvatarFrame | undefined): number | undefined {
  return frame?.source === 'svip' ? Number.parseInt(frame.id.replace('svip-', ''), 10) || 1 : undefined;
}

/** A round picture of a user in their frame. */
export function FramedAvatar({ userId, frame, resolveFrame, ...picture }: FramedAvatarProps) {
  if (resolveFrame && userId && !frame) return <WearingAvatar userId={userId} {...picture} />;
  return <Portrait frame={frame} {...picture} />;
}

function WearingAvatar({ userId, ...picture }: PortraitProps & { userId: string }) {
  const box = useRef<HTMLSpanElement>(null);
  const frame = useWorn(picture.api, userId, (worn) => worn.frame, box);
  return <Portrait ref={box} frame={frame} {...picture} />;
}

function Portrait({
  ref,
  api,
  name,
  avatarUrl,
  frame,
  size,
  animate = false,
  preview = false,
}: PortraitProps & { ref?: Ref<HTMLSpanElement>; frame: AvatarFrame | undefined }) {
  const tr = useTr();
  const [brokenArt, setBrokenArt] = useBrokenPicture();
  const level = memberLevel(frame);
  const hasArt = level === undefined && frame !== undefined && frame.imageUrl !== brokenArt;
  const opening = level === undefined ? undefined : svipPortraitOpening(level, size);
  return (
    <span
      ref={ref}
      className={styles.avatar}
      style={{ '--size': `${size}px` } as CSSProperties}
      role="img"
      aria-label={frame ? tr('{0}, moldura {1}', [name, frame.name]) : name}
    >
      <span
        className={`${styles.opening} ${hasArt ? styles.framed : ''}`}
        style={opening && ({ position: 'absolute', ...opening, '--opening': `${opening.height}px` } as CSSProperties)}
      >
        <Picture src={avatarUrl && api.mediaUrl(avatarUrl)} placeholder={initialsOf(name)} />
      </span>
      {level !== undefined ? (
        <SvipPortrait level={level} size={size} animate={animate} />
      ) : hasArt ? (
        <MovingFrame
          api={api}
          frame={frame}
          film={animate && frame.animated ? (preview ? frame.animationPreviewUrl : frame.animationUrl) : undefined}
          size={size}
          onMissing={() => setBrokenArt(frame.imageUrl)}
        />
      ) : (
        <span className={styles.ring} />
      )}
    </span>
  );
}

interface MovingFrameProps {
  api: OrvikApi;
  frame: AvatarFrame;
  /** The address of the animation, if it should play. */
  film: string | undefined;
  size: number;
  onMissing: () => void;
}

/** Shows the still picture and replaces its `src` directly when the animation is ready. */
function MovingFrame({ api, frame, film, size, onMissing }: MovingFrameProps) {
  const art = useRef<HTMLImageElement>(null);
  const isStill = useReducedMotion();
  const still = api.mediaUrl(frame.imageUrl);
  useEffect(() => {
    if (film === undefined || isStill) return;
    const take = async () =>
      (await import('../films/frames/frame_films.ts')).takeFilm(api.base, film, size * devicePixelRatio);
    return animateWhileVisible(art.current!, { still, take });
  }, [api, film, isStill, still, size]);
  return (
    <img ref={art} className={styles.art} src={still} alt="" decoding="sync" draggable={false} onError={onMissing} />
  );
}
