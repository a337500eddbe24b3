import type { ReactNode } from 'react';
import styles from './live_chat_text.module.css';
import { readableCharacters } from './readable_characters.ts';

interface ChatRun {
  text: string;
  emoji: boolean;
}

/** A quick check, because most chat messages contain no emoji. */
const emojiSign = /\p{Emoji_Presentation}|\u200d|\u20e3|\ufe0f/u;
const emojiPresentation = /\p{Emoji_Presentation}/u;
const emojiCharacter = /\p{Emoji}/u;
const joinedPictures = /\p{Extended_Pictographic}.*\u200d.*\p{Extended_Pictographic}/u;
const keycap = /^[0-9#*]\ufe0f?\u20e3$/u;

function usesEmojiPresentation(character: string): boolean {
  if (character.includes('\ufe0e')) return false;
  return (
    emojiPresentation.test(character) ||
    (character.includes('\ufe0f') && emojiCharacter.test(character)) ||
    joinedPictures.test(character) ||
    keycap.test(character)
  );
}

/** Splits a text into runs with and without emoji. */
export function chatRuns(text: string): ChatRun[] {
  if (!emojiSign.test(text)) return [{ text, emoji: false }];
  const runs: ChatRun[] = [];
  for (const character of readableCharacters(text)) {
    const emoji = usesEmojiPresentation(character);
    const last = runs.at(-1);
    if (last?.emoji === emoji) last.text += character;
    else runs.push({ text: character, emoji });
  }
  return runs;
}

/** Renders a message with its emoji in the emoji font, so that they appear in colour. */
export function liveChatTextSpan(text: string): ReactNode {
  return chatRuns(text).map(({ text, emoji }, index) =>
    emoji ? (
      <span key={index} className={styles.emoji}>
        {text}
      </span>
    ) : (
      text
    ),
  );
}
