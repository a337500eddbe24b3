/** Letters in a line of a bubble or card. */
const lineLength = 50;
/** Nobody is asked to press a button for the last few lines. */
const spare = 5;

/** What is shown of a long text until somebody asks for the rest; nothing when it fits into about so many lines. */
export function beginningOf(text: string, lines: number): string | undefined {
  if (endOf(text, lines + spare) === text.length) return undefined;
  const beginning = text.slice(0, endOf(text, lines)).replace(/[\uD800-\uDBFF]$/, '');
  // Between words, unless the language writes without blanks.
  const words = beginning.replace(/\s+\S*$/, '');
  return `${(words.length > beginning.length / 2 ? words : beginning).trimEnd()}…`;
}

/** Where a text has filled so many lines. */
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
