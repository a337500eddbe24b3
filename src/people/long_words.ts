/** Longer than any word or address that somebody wants to read, also in languages that write without blanks. */
const longest = 200;

/** Cuts the words of others that are too long to be any: to lay out thousands of unbroken letters holds a page up. */
export function cutLongWords(text: string): string {
  return text.length <= longest ? text : text.replace(tooLong, '$1…');
}

const tooLong = new RegExp(`(\\S{${longest}})\\S+`, 'gu');
