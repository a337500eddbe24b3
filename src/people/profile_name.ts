import { profileNameLength } from '../../contract/text_lengths.ts';
import { tr } from '../i18n/locale.ts';

/** Characters without visible ink: spaces, joiners, fillers. */
const invisible = /[\s\p{Default_Ignorable_Code_Point}\u2800]/gu;
/**
 * Line breaks and characters that reverse the following text, which would garble the page around the name. Also
 * characters without width, which allow imitating another user's name. The joiners of emoji and Persian are allowed.
 */
const disturbing = /[\p{Cc}\u00AD\u200B\u2028\u2029\u202A-\u202E\u2060\u2066-\u2069\u3164\uFEFF]/u;

/** Returns the translated error of a name, or `undefined` if it is valid. */
export function profileNameProblem(name: string): string | undefined {
  const { length } = name.trim();
  if (length < profileNameLength.min || name.replace(invisible, '') === '')
    return tr('Use pelo menos 2 caracteres para seu nome.');
  if (disturbing.test(name.trim())) return tr('Use apenas letras, números e símbolos visíveis no seu nome.');
  if (length > profileNameLength.max) return tr('Use no máximo 80 caracteres para seu nome.');
  return undefined;
}
