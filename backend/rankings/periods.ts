import { hour } from '../../contract/durations.ts';
import { firstRound, roundLength } from '../gifts/festival_levels.ts';
import type { Service } from '../service.ts';

/** Midnight in São Paulo, which has no daylight saving time. */
const midnight = 3 * hour;

/** Consecutive periods that start on the hour. */
interface Period {
  /** The start of the period that contains a timestamp. */
  startOf(time: number): number;
  endOf(start: number): number;
}

const repeating = (length: number, origin: number): Period => ({
  startOf: (time) => origin + Math.floor((time - origin) / length) * length,
  endOf: (start) => start + length,
});

function firstOfMonth(time: number, monthsLater: number): number {
  const local = new Date(time - midnight);
  return Date.UTC(local.getUTCFullYear(), local.getUTCMonth() + monthsLater) + midnight;
}

export const hourly = repeating(hour, 0);
export const daily = repeating(24 * hour, midnight);
/** From Monday to Sunday. */
export const weekly = repeating(roundLength, firstRound);
export const monthly: Period = {
  startOf: (time) => firstOfMonth(time, 0),
  endOf: (start) => firstOfMonth(start, 1),
};

/** Calls `pay` once at the end of each period, also for periods that ended while the back-end was down. */
export function payAtEnd<Name extends string>(
  service: Service,
  keptAs: string,
  periods: Record<Name, Period>,
  pay: (name: Name, start: number, end: number) => void,
): void {
  const { clock } = service;
  const names = Object.keys(periods) as Name[];
  /** The end of the last paid period. */
  const settled = new Map(names.map((name) => [name, periods[name].startOf(clock.now())]));

  function settle(): void {
    for (const name of names) {
      for (;;) {
        const start = settled.get(name)!;
        const end = periods[name].endOf(start);
        if (end > clock.now()) break;
        settled.set(name, end);
        pay(name, start, end);
      }
    }
  }
  const settleAtFullHour = () =>
    clock.after(hour - (clock.now() % hour), () => {
      settleAtFullHour();
      settle();
    });
  settleAtFullHour();

  service.persist(keptAs, {
    read: () => [...settled],
    restore: (kept: [Name, number][]) => {
      for (const [name, until] of kept) settled.set(name, until);
      // When all data is restored, and a published service has removed its sample people.
      clock.after(0, settle);
    },
  });
}
