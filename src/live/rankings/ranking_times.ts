/*
 * Turns the seconds left in a period, and the moment of the next settlement, into localized text.
 */
import { day, hour, minute, second } from '../../../contract/durations.ts';
import { minutesAndSeconds } from '../../i18n/clock_time.ts';
import { localizedInteger, shortDate, timeOfDay } from '../../i18n/format.ts';
import { tr } from '../../i18n/locale.ts';
import type { RankingPeriod } from './live_ranking.ts';

/** The time left in a period. Shows seconds only in the last hour. */
export function remainingTime(period: RankingPeriod, seconds: number): string {
  const left = seconds * second;
  // Counts the full units left after taking out the larger unit given as within. For 180,000
  // seconds, whole(day) is 2, and whole(hour, day) divides the remaining 7,200 seconds into 2
  // hours. Without within, the remainder by infinity is the whole time.
  const whole = (unit: number, within = Number.POSITIVE_INFINITY) =>
    localizedInteger(String(Math.floor((left % within) / unit)));
  if (period === 'seven_days') {
    if (left >= day) return tr('{0} d {1} h', [whole(day), whole(hour, day)]);
    if (left >= hour) return tr('{0} h {1} min', [whole(hour), whole(minute, hour)]);
  }
  // Reached by the hourly ranking at any length and by the weekly one below an hour. Padding turns
  // a text such as 1:01 into 01:01.
  return minutesAndSeconds(seconds).padStart(5, '0');
}

/** When the next rewards are paid. */
export function settlementTime(settlementAt: number): string {
  const moment = new Date(settlementAt);
  return tr('Próxima apuração: {0} • horário local', [`${shortDate(moment)} ${timeOfDay(moment)}`]);
}
