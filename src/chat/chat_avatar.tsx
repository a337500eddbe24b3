import { useApi } from '../scopes.tsx';
import { useBrokenPicture } from '../toolkit/broken_picture.ts';
import styles from './chat_avatar.module.css';
import type { ChatPerson } from './conversation_types.ts';

interface ChatAvatarProps {
  person: ChatPerson;
  /** In pixels. */
  radius: number;
}

/** The photo of a user in lists and conversations. Hidden from screen readers, because the name is beside it. */
export function ChatAvatar({ person, radius }: ChatAvatarProps) {
  const api = useApi();
  const [broken, setBroken] = useBrokenPicture();
  const { avatarUrl, initials } = person;
  return (
    <span
      className={styles.avatar}
      style={{ width: 2 * radius, height: 2 * radius, fontSize: 0.62 * radius }}
      aria-hidden
    >
      {avatarUrl && avatarUrl !== broken ? (
        <img src={api.mediaUrl(avatarUrl)} alt="" draggable={false} onError={() => setBroken(avatarUrl)} />
      ) : (
        initials
      )}
    </span>
  );
}
