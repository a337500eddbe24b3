/** Longer than any real word or address, also in languages without spaces. */
const maxWordLength = 200;

/**
 * Cuts extremely long words in text from other users, because laying out thousands of unbroken letters blocks the page.
 * Also limits stacked accents, which would cover the lines above.
 */
export function cutLongWords(text: string): string {
  const flat = text.replace(tooHigh, '$1');
  return flat.length <= maxWordLength ? flat : flat.replace(tooLong, '$1…');
}

const tooLong = new RegExp(`(\\S{${maxWordLength}})\\S+`, 'gu');
/** No language needs more combining marks on one letter. */
const tooHigh = /(\p{M}{8})\p{M}+/gu;
