import { tr } from '../../i18n/locale.ts';

/** The back-end has the same limits. */
export const maxTitleLength = 100;

export function titleProblem(title: string): string | undefined {
  return title.trim().length >= 3 ? undefined : tr('Escreva um título com pelo menos 3 caracteres.');
}
