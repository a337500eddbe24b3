import ChatBubble from '@mui/icons-material/ChatBubbleOutlineRounded';
import Person from '@mui/icons-material/PersonOutlineRounded';
import type { OrvikApi } from '../data/api.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import type { ContentPreview } from './content_items.ts';
import styles from './content_picture.module.css';

/** What an item looks like when it is worn. */
export function ContentPicture({ preview, api }: { preview: ContentPreview; api: OrvikApi }) {
  if (preview.kind === 'frame') return <FramedAvatar api={api} name="" frame={preview.frame} size={52} />;
  if (preview.kind === 'plainBubble') return <ChatBubble className={styles.plain} />;
  return <Person className={styles.plain} />;
}
