/** Of what somebody tells about themselves; the back-end refuses more. */
export const limits = { bio: 256, city: 80 } as const;

/** How long a text is to people: an emoji outside of the first plane counts once. */
export function characters(text: string): number {
  return [...text].length;
}
