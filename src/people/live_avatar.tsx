import { useMemo } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { useTr } from '../i18n/locale.ts';
import { FramedAvatar } from './framed_avatar.tsx';
import { HiddenRankingPortrait } from './hidden_ranking_portrait.tsx';
import styles from './live_avatar.module.css';
import type { LivePerson } from './live_person.ts';
import { OutfitCache } from './outfit_cache.ts';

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
  const { id, anonymous, isOutfitKnown, outfit } = person;
  // Adds the outfit from the room's data to the cache, which saves a request. Done once for each user, because later
  // the cache may have a newer one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cache may have a newer outfit than `person`
  useMemo(() => {
    if (!anonymous && isOutfitKnown) OutfitCache.prime(api, id, outfit);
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
