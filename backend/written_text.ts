import { ApiError } from './http/router.ts';
import { largestBody } from './limits/upload_sizes.ts';

/**
 * Control characters, and those that turn the direction of what stands around them: a name could read backwards, or
 * change the line that quotes it. The plain marks of Arabic and Hebrew, and the joiners of Persian and emoji, do no harm.
 */
const meddling = /(?![\n\t])\p{Cc}|[\u202a-\u202e\u2066-\u2069]/gu;
const visible = /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u;
/** More than two empty lines in a row, also when something unseen stands in them. */
const gap = /\n(?:(?:(?!\n)[\s\p{Default_Ignorable_Code_Point}\u2800])*\n){3,}/gu;
const longestWord = 1000;
const mostLines = 500;
/** Where a line may end: at blanks, after a sign within a word, and anywhere in scripts without blanks. */
const seam =
  /[\s\p{Extended_Pictographic}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]|(?<=\p{P})(?=[\p{L}\p{N}])/u;

/**
 * What somebody wrote, without what only meddles or makes room; an empty text when nothing is left to be seen. Cleaning
 * something as long as a file would keep everybody waiting.
 */
export function readableText(value: unknown): string {
  const text =
    typeof value === 'string' && value.length <= largestBody
      ? value.replace(meddling, '').trim().replace(gap, '\n\n\n')
      : '';
  return visible.test(text) ? text : '';
}

/** Whether a name holds what nobody sees: it would garble the lines that quote it, or pass for somebody else's. */
export function hasHiddenCharacters(value: unknown): boolean {
  return (
    typeof value === 'string' && /[\p{Cc}\u00ad\u200b\u202a-\u202e\u2060\u2066-\u2069\u3164\ufeff]/u.test(value.trim())
  );
}

/** A letter a line makes a column that nobody gets past; the longest lists that people write are shorter. */
export function hasEndlessLines(text: string): boolean {
  return text.split('\n').length > mostLines;
}

/** A word without an end is no text, and slows every page that shows it. */
export function hasEndlessWord(text: string): boolean {
  return text.length > longestWord && text.split(seam).some(({ length }) => length > longestWord);
}

/** A text field of a request, as it can be read; refuses with the given words when it is missing or out of bounds. */
export function textOf(
  body: Record<string, unknown>,
  key: string,
  { min = 1, max = 5000, refusal = 'Confira os dados informados.' } = {},
): string {
  const text = readableText(body[key]);
  if (text.length < min || text.length > max) throw new ApiError(422, 'INVALID_FIELD', refusal);
  if (hasEndlessWord(text)) {
    throw new ApiError(422, 'WORD_TOO_LONG', 'Há uma palavra longa demais no texto. Separe-a com espaços.');
  }
  if (hasEndlessLines(text)) {
    throw new ApiError(422, 'TOO_MANY_LINES', 'O texto tem linhas demais. Junte algumas delas.');
  }
  return text;
}
