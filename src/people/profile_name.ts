import { tr } from '../i18n/locale.ts';

export const longestProfileName = 80;

/** What is wrong with a name, in the person's language. */
export function profileNameProblem(name: string): string | undefined {
  const { length } = name.trim();
  if (length < 2) return tr('Use pelo menos 2 caracteres para seu nome.');
  if (length > longestProfileName) return tr('Use no máximo 80 caracteres para seu nome.');
  return undefined;
}
