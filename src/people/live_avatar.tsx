import { useMemo } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { useTr } from '../i18n/locale.ts';
import { AvatarFrame } from './avatar_frame.ts';
import { FrameAvatars } from './frame_avatars.ts';
import { FramedAvatar } from './framed_avatar.tsx';
import { HiddenRankingPortrait } from './hidden_ranking_portrait.tsx';
import styles from './live_avatar.module.css';
import type { LivePerson } from './live_person.ts';

interface LiveAvatarProps {
  api: OrvikApi;
  person: LivePerson;
  /** Width and height in pixels. */
  size: number;
  onPress?: () => void;
  /** Plays the frame's animation, if it has one. */
  animate?: boolean;
}

/** A user in a live. Hidden users have no face and no name, and can't be opened. */
export function LiveAvatar({ api, person, size, onPress, animate }: LiveAvatarProps) {
  const tr = useTr();
  const { id, anonymous, frameKnown, frame } = person;
  // Uses the frame from the room's data, which saves a request. Only once, because the cache is newer later.
  // biome-ignore lint/correctness/useExhaustiveDependencies: later data about the same user is older than the cache
  useMemo(() => {
    if (!anonymous && frameKnown) FrameAvatars.prime(api, id, frame && new AvatarFrame(frame));
  }, [api, id]);
  if (anonymous) return <HiddenRankingPortrait size={size} animate={animate} />;
  const avatar = (
    <FramedAvatar
      api={api}
      name={person.name}
      userId={id}
      avatarUrl={person.avatarUrl}
      size={size}
      animate={animate}
      resolveFrame
      preview
    />
  );
  if (!onPress) return avatar;
  return (
    <button
      type="button"
      className={styles.button}
      aria-label={tr('Ver perfil de {0}', [person.name])}
      onClick={onPress}
    >
      {avatar}
    </button>
  );
}
