import { useTr } from '../../i18n/locale.ts';
import { liveChatTextSpan } from '../../widgets/live_chat_text.tsx';
import styles from './emoji_choice.module.css';

const emojis = ['💜', '✨', '🔥', '👏', '😍', '😂', '🥰', '👋'];

export function EmojiChoice({ onChoose }: { onChoose: (emoji: string) => void }) {
  const tr = useTr();
  return (
    <fieldset className={styles.emojis} aria-label={tr('Escolher emoji')}>
      {emojis.map((emoji) => (
        <button key={emoji} type="button" className={styles.emoji} onClick={() => onChoose(emoji)}>
          {liveChatTextSpan(emoji)}
        </button>
      ))}
    </fieldset>
  );
}
