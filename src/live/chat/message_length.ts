/** The maximum length of a chat line, in visible characters (grapheme clusters). */
export const maxChatLength = 56;

export function normalizeLiveChatText(text: string): string {
  return text.replace(/\p{White_Space}+/gu, ' ').trim();
}
