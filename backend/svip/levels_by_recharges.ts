import { creditedRecharges } from '../rankings/recharge_totals.ts';
import type { Service } from '../service.ts';
import { raise } from './membership.ts';
import type { Acquisition } from './membership_mode.ts';

const day = 86_400_000;
const timeEarned = 30 * day;

/** What a month's recharges have to come to for each level. */
export const goals = [500, 1_500, 4_000, 8_000, 15_000, 30_000, 60_000, 120_000, 250_000, 500_000];

/** The first moment of a month (UTC), counted from that in which a moment lies. */
export function monthAt(moment: number, later = 0): number {
  const date = new Date(moment);
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + later);
}

/** A diamond bought in the month of a moment is a point; without one, in this month. */
export function pointsOf(service: Service, personId: string, moment = service.clock.now()): number {
  const [start, end] = [monthAt(moment), monthAt(moment, 1)];
  let points = 0n;
  for (const { bought, at } of creditedRecharges(service, personId)) if (at >= start && at < end) points += bought;
  return Number(points);
}

/** The highest level for which so many points are enough; 0 for none. */
export const levelFor = (points: number): number => goals.findLastIndex((goal) => goal <= points) + 1;

/** While levels are earned with recharges, each that is reached holds for thirty days. */
export function earnLevels(service: Service, acquisition: Acquisition): void {
  const { clock, people, wallets } = service;
  wallets.onChange((personId, { kind, amount, bonus = '0' }) => {
    const person = people.find(personId);
    if (!person || kind !== 'recharge' || acquisition.of(person).displayMode !== 'recharge') return;
    const points = pointsOf(service, personId);
    const reached = levelFor(points);
    if (reached === levelFor(points - Number(BigInt(amount) - BigInt(bonus)))) return;
    raise(person, { level: reached, expiresAt: clock.iso(timeEarned), now: clock.iso() });
    people.looksChanged(person);
  });
}
