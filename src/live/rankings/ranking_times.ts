import { localizedInteger, shortDate, timeOfDay } from '../../i18n/format.ts';
import { tr } from '../../i18n/locale.ts';
import type { RankingPeriod } from './live_ranking.ts';

const minute = 60;
const hour = 60 * minute;
const day = 24 * hour;

/** The time left in a period. Shows seconds only in the last hour. */
export function remainingTime(period: RankingPeriod, seconds: number): string {
  const whole = (unit: number, within = Number.POSITIVE_INFINITY) =>
    localizedInteger(String(Math.floor((seconds % within) / unit)));
  if (period === 'seven_days') {
    if (seconds >= day) return tr('{0} d {1} h', [whole(day), whole(hour, day)]);
    if (seconds >= hour) return tr('{0} h {1} min', [whole(hour), whole(minute, hour)]);
  }
  const twoDigits = (number: number) => String(number).padStart(2, '0');
  return `${twoDigits(Math.floor(seconds / minute))}:${twoDigits(seconds % minute)}`;
}

/** When the next rewards are paid. */
export function settlementTime(settlementAt: number): string {
  const moment = new Date(settlementAt);
  return tr('Próxima apuração: {0} • horário local', [`${shortDate(moment)} ${timeOfDay(moment)}`]);
}
