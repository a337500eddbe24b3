import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import type { OrvikApi } from '../data/api.ts';
import { useTr } from '../i18n/locale.ts';
import { IconButton } from '../toolkit/button.tsx';
import { showMenu } from '../toolkit/dialogs.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { readableAccent } from '../widgets/readable_accent.ts';
import { type SvipDecoration, useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_emoji_picker.module.css';

const emojis = ['✦', '✧', '❖', '♛', '♜', '☄'];

/** Returns the exclusive emojis that a member may use, and the colour of their menu. */
export function svipEmojis({
  styleLevel = 0,
  benefits,
}: SvipDecoration): { emojis: readonly string[]; color: string } | undefined {
  return benefits?.chatEmoji ? { emojis, color: readableAccent(levelLook(styleLevel).color) } : undefined;
}

interface SvipEmojiPickerProps {
  api: OrvikApi;
  /** The signed-in user. */
  userId: string;
  onSelected: (emoji: string) => void;
}

/** A button in a text field with the exclusive emojis of members. Renders nothing for other users. */
export function SvipEmojiPicker({ api, userId, onSelected }: SvipEmojiPickerProps) {
  const own = svipEmojis(useSvipDecoration(api, userId));
  return own && <MenuButton color={own.color} onSelected={onSelected} />;
}

function MenuButton({ color, onSelected }: Pick<SvipEmojiPickerProps, 'onSelected'> & { color: string }) {
  const tr = useTr();
  const navigator = useNavigator();
  const label = tr('Emojis exclusivos');
  const choose = async (anchor: Element) => {
    const items = emojis.map((emoji) => ({
      value: emoji,
      label: (
        <span className={styles.emoji} style={{ color }}>
          {emoji}
        </span>
      ),
    }));
    const emoji = await showMenu(navigator, anchor, items);
    if (emoji) onSelected(emoji);
  };
  return (
    <IconButton
      className={styles.button}
      style={{ color }}
      aria-label={label}
      title={label}
      // Keeps the focus in the text field.
      onMouseDown={(event) => event.preventDefault()}
      onClick={(event) => void choose(event.currentTarget)}
    >
      <AutoAwesome />
    </IconButton>
  );
}
