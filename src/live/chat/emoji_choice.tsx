/*
 * Offers a row of emojis as buttons and reports the chosen one to its owner, which decides what to
 * do with it. The fixed emojis come first, followed by those of the user's SVIP decoration.
 */
import type { OrvikApi } from '../../data/api.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSvipDecoration } from '../../svip/decoration.ts';
import { svipEmojis } from '../../svip/svip_emoji_picker.tsx';
import { liveChatTextSpan } from '../../widgets/live_chat_text.tsx';
import styles from './emoji_choice.module.css';

const emojis = ['💜', '✨', '🔥', '👏', '😍', '😂', '🥰', '👋'];

interface EmojiChoiceProps {
  api: OrvikApi;
  /** The user who writes. SVIP members have more emojis. */
  userId: string;
  onChoose: (emoji: string) => void;
}

export function EmojiChoice({ api, userId, onChoose }: EmojiChoiceProps) {
  const tr = useTr();
  // May be missing, as for a user without such emojis. Then the fixed ones are shown alone and
  // without a colour of their own.
  const own = svipEmojis(useSvipDecoration(api, userId));
  return (
    <fieldset className={styles.emojis} aria-label={tr('Escolher emoji')}>
      {[...emojis, ...(own?.emojis ?? [])].map((emoji) => (
        <button
          key={emoji}
          type="button"
          className={styles.emoji}
          style={{ color: own?.color }}
          onClick={() => onChoose(emoji)}
        >
          {liveChatTextSpan(emoji)}
        </button>
      ))}
    </fieldset>
  );
}
