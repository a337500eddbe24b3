import { useTr } from '../../../i18n/locale.ts';
import { SvipLikeHeart } from '../../../svip/special_heart.tsx';
import type { LiveLikeSystemMessage } from './host_message.ts';
import styles from './host_notice.module.css';

interface LikeHostNoticeProps {
  message: LiveLikeSystemMessage;
  compact?: boolean;
}

/** Shows a `LiveLikeSystemMessage`: a short text on the screen, the full one for screen readers. */
export function LiveLikeHostNotice({ message, compact }: LikeHostNoticeProps) {
  useTr();
  return (
    <div className={styles.notice} data-compact={compact} role="img" aria-label={message.displayText}>
      <SvipLikeHeart size={19} crowned />
      <span>{message.briefText}</span>
    </div>
  );
}
