import type { CSSProperties } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { Picture } from '../toolkit/picture.tsx';
import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import styles from './gift_icon.module.css';
import type { LiveGift } from './live_gift.ts';

/** A small gift picture for use within text. Falls back to the gift's symbol. */
export function GiftIcon({ gift, api, size }: { gift: LiveGift; api: OrvikApi; size: number }) {
  return (
    <span className={styles.gift} style={{ '--size': `${size}px` } as CSSProperties} title={gift.name}>
      <Picture src={gift.thumbnailUrl && api.mediaUrl(gift.thumbnailUrl)} placeholder={liveChatTextSpan(gift.symbol)} />
    </span>
  );
}
