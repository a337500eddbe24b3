import type { JsonMap } from '../data/json.ts';
import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import { readableAccent } from '../widgets/readable_accent.ts';
import { membershipOf } from './decoration.ts';
import { levelLook } from './level_looks.ts';

interface SvipChatTextProps {
  decoration: JsonMap;
  name: string;
  text: string;
  /** Of the name; members have a colour of their own. */
  nameClass?: string;
}

/** A line of chat: who says it, with their title and in their colour, and what. */
export function SvipChatText({ decoration, name, text, nameClass }: SvipChatTextProps) {
  const { level, hasTitle, hasNickname } = membershipOf(decoration);
  const title = hasTitle ? `SVIP ${level} · ` : '';
  const color = hasNickname ? readableAccent(levelLook(level).color) : undefined;
  // A name in another direction turns neither the line nor the gap after it around.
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
