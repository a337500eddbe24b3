import { liveTitleLength } from '../../../contract/text_lengths.ts';
import { tr } from '../../i18n/locale.ts';

export function titleProblem(title: string): string | undefined {
  return title.trim().length >= liveTitleLength.min ? undefined : tr('Escreva um título com pelo menos 3 caracteres.');
}
