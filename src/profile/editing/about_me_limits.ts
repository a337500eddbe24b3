/** The maximum lengths that the back-end accepts. */
export const maxLengths = { bio: 256, city: 80 } as const;

/** Returns the number of code points, so that an emoji outside of the basic plane counts once. */
export function characters(text: string): number {
  return [...text].length;
}
