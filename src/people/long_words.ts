/** Longer than any word or address that somebody wants to read, also in languages that write without blanks. */
const longest = 200;

/**
 * Cuts the words of others that are too long to be any: to lay out thousands of unbroken letters holds a page up. Also
 * towers of accents, which would cover what stands above them.
 */
export function cutLongWords(text: string): string {
  const flat = text.replace(tooHigh, '$1');
  return flat.length <= longest ? flat : flat.replace(tooLong, '$1…');
}

const tooLong = new RegExp(`(\\S{${longest}})\\S+`, 'gu');
/** No language needs more marks on one letter. */
const tooHigh = /(\p{M}{8})\p{M}+/gu;
