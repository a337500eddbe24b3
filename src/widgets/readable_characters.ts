/** Made when it is first used: its tables take longer to load than the way to a live. */
let characters: Intl.Segmenter | undefined;

/** The characters of a text as a reader sees them: an emoji with its modifiers is one. */
export function readableCharacters(text: string): string[] {
  characters ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' });
  return Array.from(characters.segment(text), ({ segment }) => segment);
}

export function readableLength(text: string): number {
  return readableCharacters(text).length;
}
