/** Latin, Greek and Cyrillic letters, and digits, that look like those of "orvik". */
const letters = [
  '[o0\u00f8\u03bf\u043e]',
  '[r\u0433]',
  '[v\u03bd\u0475]',
  '[il1|\u0131\u03b9\u0456]',
  '[k\u03ba\u043a]',
];
const gap = '[^\\p{L}\\p{N}]*';
/** At the start of a word, or with its letters apart; but not within "Igor Viktor". */
const serviceName = new RegExp(`(?<![\\p{L}\\p{N}])(${letters.join('')}|${letters.join(gap)}(?![\\p{L}\\p{N}]))`, 'u');

/** Whether somebody of this name could pass for the service, which writes to people too. */
export function posesAsService(name: string): boolean {
  const plain = name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/(?<=\p{Ll})(?=\p{Lu})/gu, ' ')
    .toLowerCase();
  return serviceName.test(plain);
}
