import { day } from '../../contract/durations.ts';
import { creditedRecharges } from '../rankings/recharge_totals.ts';
import type { Service } from '../service.ts';
import type { Acquisition } from './acquisition.ts';
import { raiseLevel } from './membership.ts';

const timeEarned = 30 * day;

/** How many diamonds a user must buy in a month for each level. */
export const goals = [500, 1_500, 4_000, 8_000, 15_000, 30_000, 60_000, 120_000, 250_000, 500_000];

/** The start of a timestamp's month (UTC), or of a month `later`. */
export function monthAt(moment: number, later = 0): number {
  const date = new Date(moment);
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + later);
}

/** Points are the diamonds that a user has bought in a month, by default the current one. */
export function pointsOf(service: Service, personId: string, moment = service.clock.now()): number {
  const recharges = creditedRecharges(service, personId, monthAt(moment), monthAt(moment, 1));
  return Number(recharges.reduce((points, { bought }) => points + bought, 0n));
}

/** Returns the highest level for a number of points, or 0. */
export const levelFor = (points: number): number => goals.findLastIndex((goal) => goal <= points) + 1;

/** In the mode in which levels are earned by recharges, raises a user's level for thirty days when they reach it. */
export function setUpLevelsByRecharges(service: Service, acquisition: Acquisition): void {
  const { clock, people, wallets } = service;
  wallets.balanceChanged.subscribe((personId, { kind, amount, bonus = '0' }) => {
    const person = people.find(personId);
    if (!person || kind !== 'recharge' || acquisition.of(person).displayMode !== 'recharge') return;
    const points = pointsOf(service, personId);
    const reached = levelFor(points);
    if (reached === levelFor(points - Number(BigInt(amount) - BigInt(bonus)))) return;
    raiseLevel(person, { level: reached, expiresAt: clock.iso(timeEarned), now: clock.iso() });
    people.looksChanged.emit(person);
  });
}
