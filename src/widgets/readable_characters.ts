/** Created on first use, because its tables load slowly and would delay the opening of a live. */
let characters: Intl.Segmenter | undefined;

/** Splits a text into characters as users see them: an emoji with its modifiers is one. */
export function readableCharacters(text: string): string[] {
  characters ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return Array.from(characters.segment(text), ({ segment }) => segment);
}

export function readableLength(text: string): number {
  return readableCharacters(text).length;
}
