import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import { readableAccent } from '../widgets/readable_accent.ts';
import { membershipOf, type SvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';

interface SvipChatTextProps {
  decoration: SvipDecoration;
  name: string;
  text: string;
  /** The class of the name. The colour of members takes precedence. */
  nameClass?: string;
}

/** A chat message with the sender's level, name and text. */
export function SvipChatText({ decoration, name, text, nameClass }: SvipChatTextProps) {
  const { level, hasTitle, hasNickname } = membershipOf(decoration);
  const title = hasTitle ? `SVIP ${level} · ` : '';
  const color = hasNickname ? readableAccent(levelLook(level).color) : undefined;
  // `bdi` keeps a right-to-left name from changing the order of the line.
  return (
    <>
      <span className={nameClass} style={{ color }}>
        {title}
        <bdi>{liveChatTextSpan(name)}</bdi>
      </span>{' '}
      <bdi>{liveChatTextSpan(text)}</bdi>
    </>
  );
}
