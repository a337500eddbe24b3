import { useApi } from '../scopes.tsx';
import { Picture } from '../toolkit/picture.tsx';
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
  const { avatarUrl, initials } = person;
  return (
    <span
      className={styles.avatar}
      style={{ width: 2 * radius, height: 2 * radius, fontSize: 0.62 * radius }}
      aria-hidden
    >
      <Picture src={avatarUrl && api.mediaUrl(avatarUrl)} placeholder={initials} />
    </span>
  );
}
