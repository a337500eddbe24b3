import { creditedRecharges } from '../rankings/recharge_totals.ts';
import type { Service } from '../service.ts';
import type { Acquisition } from './acquisition.ts';
import { raise } from './membership.ts';

const day = 86_400_000;
const timeEarned = 30 * day;

/** What a month's recharges have to come to for each level. */
const goals = [500, 1_500, 4_000, 8_000, 15_000, 30_000, 60_000, 120_000, 250_000, 500_000];

export const levelTable = goals.map((points) => ({
  points: `${points}`,
  monthlyDiamonds: '0',
  discountPercent: 0,
}));

/** A diamond bought this month (UTC) is a point. */
export function pointsOf(service: Service, personId: string): number {
  const now = new Date(service.clock.now());
  const start = Date.UTC(now.getUTCFullYear(), now.getUTCMonth());
  let points = 0n;
  for (const { bought, at } of creditedRecharges(service, personId)) if (at >= start) points += bought;
  return Number(points);
}

/** While levels are earned with recharges, each that is reached holds for thirty days. */
export function earnLevels(service: Service, acquisition: Acquisition): void {
  const { clock, people, wallets } = service;
  wallets.onChange((personId, { kind, amount, bonus = '0' }) => {
    const person = people.find(personId);
    if (!person || kind !== 'recharge' || acquisition.of(person).displayMode !== 'recharge') return;
    const points = pointsOf(service, personId);
    const before = points - Number(BigInt(amount) - BigInt(bonus));
    const reached = goals.findLastIndex((goal) => goal <= points && goal > before) + 1;
    if (reached === 0) return;
    raise(person, { level: reached, expiresAt: clock.iso(timeEarned), now: clock.iso() });
    people.looksChanged(person);
  });
}
