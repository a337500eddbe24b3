import { day, second } from '../../../contract/durations.ts';
import { dayCount, mediumDate, timeOfDay } from '../../i18n/format.ts';
import { tr } from '../../i18n/locale.ts';
import type { SvipPlanOffer } from './plan_offer.ts';

/** Source texts. */
const names = new Map([
  ['daily', 'Diário'],
  ['weekly', 'Semanal'],
  ['monthly', 'Mensal'],
]);

export const svipPlanName = (id: string): string => tr(names.get(id) ?? 'Plano');

export function svipPlanDuration({ seconds }: SvipPlanOffer): string {
  const duration = seconds * second;
  return duration === day ? tr('24 horas') : dayCount(Math.floor(duration / day));
}

/** Says at which level a plan starts, and whether the level can rise. */
export function svipPlanStart({ progression, initialLevel }: SvipPlanOffer): string {
  return progression === 'instant'
    ? tr('SVIP {0} imediato', [initialLevel])
    : tr('Comece no SVIP {0} e avance com missões.', [initialLevel]);
}

/** Date and time in the device's time zone. */
export function formatSvipWebDate(date: Date | null | undefined): string {
  return date ? `${mediumDate(date)} · ${timeOfDay(date)}` : '—';
}
