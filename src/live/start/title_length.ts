import { tr } from '../../i18n/locale.ts';

/** The back-end refuses shorter and longer titles, too. */
export const longestTitle = 100;

export function titleProblem(title: string): string | undefined {
  return title.trim().length >= 3 ? undefined : tr('Escreva um título com pelo menos 3 caracteres.');
}
