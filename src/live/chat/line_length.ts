/** The longest chat line of a live, in characters as a reader counts them. */
export const liveChatLimit = 56;

export function normalizeLiveChatText(text: string): string {
  return text.replace(/\p{White_Space}+/gu, ' ').trim();
}
