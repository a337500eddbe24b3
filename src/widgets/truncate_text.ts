/** The estimated number of letters in a line of a message or card. */
const lineLength = 50;
/** A text that exceeds the limit by up to this many lines isn't cut. */
const spare = 5;

/** The beginning of a long text. Undefined if the text fits into about `lines` lines. */
export function truncateText(text: string, lines: number): string | undefined {
  if (endOf(text, lines + spare) === text.length) return undefined;
  const beginning = text.slice(0, endOf(text, lines)).replace(/[\uD800-\uDBFF]$/, '');
  // Cuts between words, unless the language has no spaces.
  const words = beginning.replace(/\s+\S*$/, '');
  return `${(words.length > beginning.length / 2 ? words : beginning).trimEnd()}…`;
}

/** The index at which a text has filled this many lines. */
function endOf(text: string, lines: number): number {
  let start = 0;
  for (let left = lines; left > 0; ) {
    const found = text.indexOf('\n', start);
    const end = found < 0 ? text.length : found;
    const taken = Math.max(1, Math.ceil((end - start) / lineLength));
    if (taken > left) return start + left * lineLength;
    if (found < 0) return text.length;
    left -= taken;
    start = end + 1;
  }
  return start;
}
