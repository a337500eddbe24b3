import { hour } from '../../contract/durations.ts';

export type Period = 'day' | 'week' | 'month';

export const timezone = 'America/Sao_Paulo';
/** São Paulo has no daylight saving time. */
const behindUtc = 3 * hour;

/** The day, week or month that contains a timestamp. Periods start at midnight in São Paulo, weeks on Monday. */
export function periodAround(moment: number, period: Period): { start: number; end: number } {
  const local = new Date(moment - behindUtc);
  const [year, month, day] = [local.getUTCFullYear(), local.getUTCMonth(), local.getUTCDate()];
  const from = (first: number, days: number) => ({
    start: Date.UTC(year, month, first) + behindUtc,
    end: Date.UTC(year, month, first + days) + behindUtc,
  });
  if (period === 'day') return from(day, 1);
  if (period === 'week') return from(day - ((local.getUTCDay() + 6) % 7), 7);
  return { start: Date.UTC(year, month, 1) + behindUtc, end: Date.UTC(year, month + 1, 1) + behindUtc };
}
