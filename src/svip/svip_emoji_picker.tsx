import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonInt, jsonMap } from '../data/json.ts';
import { useTr } from '../i18n/locale.ts';
import { IconButton } from '../toolkit/button.tsx';
import { showMenu } from '../toolkit/dialogs.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { readableAccent } from '../widgets/readable_accent.ts';
import { useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_emoji_picker.module.css';

const emojis = ['✦', '✧', '❖', '♛', '♜', '☄'];

/** The signs that somebody may use beside the emojis that everybody has, in the colour in which they are offered. */
export function svipEmojis({
  styleLevel,
  benefits,
}: JsonMap): { emojis: readonly string[]; color: string } | undefined {
  if (jsonMap(benefits).chatEmoji !== true) return undefined;
  return { emojis, color: readableAccent(levelLook(jsonInt(styleLevel)).color) };
}

interface SvipEmojiPickerProps {
  api: OrvikApi;
  /** Who writes. */
  userId: string;
  onSelected: (emoji: string) => void;
}

/** Stands in a field where members write, with the signs that only they have; nothing for everybody else. */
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
      // Whoever was writing goes on where they were.
      onMouseDown={(event) => event.preventDefault()}
      onClick={(event) => void choose(event.currentTarget)}
    >
      <AutoAwesome />
    </IconButton>
  );
}
