import { tr } from '../i18n/locale.ts';

export const longestProfileName = 80;

/** Blanks, joiners, fillers: what leaves no mark by itself. */
const invisible = /[\s\p{Default_Ignorable_Code_Point}\u2800]/gu;
/**
 * Line breaks and the like, and what turns around the text that follows: it would garble the page around the name. And
 * what has no width, with which one could be called like somebody else. The joiners of emoji and of Persian are none.
 */
const disturbing = /[\p{Cc}\u00AD\u200B\u2028\u2029\u202A-\u202E\u2060\u2066-\u2069\u3164\uFEFF]/u;

/** What is wrong with a name, in the person's language. */
export function profileNameProblem(name: string): string | undefined {
  const { length } = name.trim();
  if (length < 2 || name.replace(invisible, '') === '') return tr('Use pelo menos 2 caracteres para seu nome.');
  if (disturbing.test(name.trim())) return tr('Use apenas letras, números e símbolos visíveis no seu nome.');
  if (length > longestProfileName) return tr('Use no máximo 80 caracteres para seu nome.');
  return undefined;
}
