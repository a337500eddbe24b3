import { clockTime } from '../../i18n/clock_time.ts';

/** In local time, such as 05/03/2025 09:07; a dash for no time. */
export function dayAndTime(instant: number | undefined): string {
  if (instant === undefined) return '—';
  const moment = new Date(instant);
  const [day, month] = [moment.getDate(), moment.getMonth() + 1].map((part) => String(part).padStart(2, '0'));
  return `${day}/${month}/${moment.getFullYear()} ${clockTime(moment)}`;
}
