/**
 * Latin, Greek, Cyrillic and Armenian letters, and digits, that look like the letters of "orvik". The last three of each
 * are small capitals, and white letters in a square and in a circle.
 */
const letters = [
  '[o0\u00f8\u03bf\u043e\u0585\u1d0f\u{1f17e}\u{1f15e}]',
  '[r\u0433\u0280\u{1f181}\u{1f161}]',
  '[v\u03bd\u0475\u1d20\u{1f185}\u{1f165}]',
  '[il1|\u0131\u03b9\u0456\u026a\u{1f178}\u{1f158}]',
  '[k\u03ba\u043a\u1d0b\u{1f17a}\u{1f15a}]',
];
const gap = '[^\\p{L}\\p{N}]*';
/** Matches at the start of a word, or with separators between the letters, but not within "Igor Viktor". */
const serviceName = new RegExp(`(?<![\\p{L}\\p{N}])(${letters.join('')}|${letters.join(gap)}(?![\\p{L}\\p{N}]))`, 'u');

/** Whether a name could pass for the service, which also sends messages to users. */
export function posesAsService(name: string): boolean {
  const plain = name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/(?<=\p{Ll})(?=\p{Lu})/gu, ' ')
    .toLowerCase();
  return serviceName.test(plain);
}
