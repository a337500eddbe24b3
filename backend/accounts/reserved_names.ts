/** Latin, Greek and Cyrillic letters, and digits, that look like the letters of "orvik". */
const letters = [
  '[o0\u00f8\u03bf\u043e]',
  '[r\u0433]',
  '[v\u03bd\u0475]',
  '[il1|\u0131\u03b9\u0456]',
  '[k\u03ba\u043a]',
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
