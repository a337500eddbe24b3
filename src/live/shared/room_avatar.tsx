import type { CSSProperties } from 'react';
import { LiveAvatar } from '../../people/live_avatar.tsx';
import type { LivePerson } from '../../people/live_person.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './room_avatar.module.css';
import type { RoomPage } from './room_page_types.ts';

interface RoomAvatarProps {
  page: RoomPage;
  /** Undefined until the live has loaded. */
  person: LivePerson | undefined;
  size: number;
}

/** A portrait over the picture. Its frame isn't animated while the controls are hidden. */
export function RoomAvatar({ page, person, size }: RoomAvatarProps) {
  const animate = useSelect(page, (page) => page.showControls);
  if (person) return <LiveAvatar api={page.controller.api} person={person} size={size} animate={animate} />;
  return (
    <span className={styles.nobody} style={{ '--size': `${size}px` } as CSSProperties} aria-hidden>
      O
    </span>
  );
}
