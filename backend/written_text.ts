import { ApiError } from './http/router.ts';
import { maxBodySize } from './limits/body_sizes.ts';

/**
 * Control characters, and those that change the text direction around them: a name could read backwards, or change the
 * line that quotes it. Simple direction marks of Arabic and Hebrew, and the joiners of Persian and emoji, are harmless.
 */
const meddling = /(?![\n\t])\p{Cc}|[\u202a-\u202e\u2066-\u2069]/gu;
const visible = /[^\s\p{Cc}\p{Default_Ignorable_Code_Point}\u2800]/u;
/** More than two empty lines in a row, even if they contain invisible characters. */
const gap = /\n(?:(?:(?!\n)[\s\p{Default_Ignorable_Code_Point}\u2800])*\n){3,}/gu;
/** Stacked accents, which would cover the lines above. No language needs more than eight on one letter. */
const tower = /((?:\p{M}\p{Cf}*){8})[\p{M}\p{Cf}]+/gu;
const maxWordLength = 1000;
const maxLines = 500;
/** Where a line can break: at spaces, after punctuation within a word, and anywhere in scripts without spaces. */
const seam =
  /[\s\p{Extended_Pictographic}\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]|(?<=\p{P})(?=[\p{L}\p{N}])/u;

/**
 * Returns a user's text without control characters, long gaps and stacked accents, or an empty string if nothing visible
 * is left. Skips texts longer than a request may be, because cleaning them would block all other requests.
 */
export function readableText(value: unknown): string {
  const text =
    typeof value === 'string' && value.length <= maxBodySize
      ? value.replace(meddling, '').trim().replace(gap, '\n\n\n').replace(tower, '$1')
      : '';
  return visible.test(text) ? text : '';
}

/**
 * Whether a name contains invisible characters. They would garble lines that quote the name, or let it pass for another
 * user's.
 */
export function hasHiddenCharacters(value: unknown): boolean {
  return (
    typeof value === 'string' && /[\p{Cc}\u00ad\u200b\u202a-\u202e\u2060\u2066-\u2069\u3164\ufeff]/u.test(value.trim())
  );
}

/**
 * One letter per line would make a message that is tedious to scroll past. The longest lists that users write have
 * fewer lines.
 */
export function hasEndlessLines(text: string): boolean {
  return text.split('\n').length > maxLines;
}

/** Words this long aren't text, and slow down every page that shows them. */
export function hasEndlessWord(text: string): boolean {
  return text.length > maxWordLength && text.split(seam).some(({ length }) => length > maxWordLength);
}

/** Reads a text field of a request. Throws `refusal` if it is missing or its length is out of bounds. */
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
