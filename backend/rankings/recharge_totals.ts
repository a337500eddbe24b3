import { day, hour } from '../../contract/durations.ts';
import type { Movement } from '../money/wallets.ts';
import { sampleCount, sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { chance } from './sample_gifts.ts';
import { type Total, Totals } from './totals.ts';

/** Longer than any payment takes to arrive, even if the back-end is down for a while. */
const maxPaymentTime = 31 * day;
const packages = [60, 300, 680, 1280, 3280, 6480, 12_960];

/** How many diamonds each user has bought, without bonuses and chargebacks. */
export function rechargeTotals(service: Service, start: number, end: number): Total[] {
  const now = service.clock.now();
  const totals = new Totals();
  for (const recharge of sampleRecharges(start, Math.min(end, now))) totals.add(...recharge);
  for (const id of service.wallets.purchases.keys()) {
    for (const { bought, at } of creditedRecharges(service, id, start, end)) totals.add(id, bought, at);
  }
  return totals.ranked;
}

/** What a user has bought from `start` until before `end`, without recharges that were charged back. */
export function creditedRecharges({ wallets }: Service, personId: string, start: number, end: number) {
  const purchases = wallets.purchases.get(personId) ?? [];
  const oldest = new Date(start - maxPaymentTime).toISOString();
  const recent = purchases.slice(purchases.findLastIndex(({ at }) => at < oldest) + 1);
  const chargedBack = new Set(recent.filter(({ kind }) => kind === 'chargeback').map(({ relatedId }) => relatedId));
  return recent
    .filter(({ kind, after, reference }) => kind === 'recharge' && after !== undefined && !chargedBack.has(reference))
    .map((movement) => ({ bought: boughtBy(movement), at: Date.parse(movement.changedAt ?? movement.at) }))
    .filter(({ at }) => at >= start && at < end);
}

const boughtBy = ({ amount, bonus = '0' }: Movement) => BigInt(amount) - BigInt(bonus);

/**
 * Invented recharges of sample people, so that no ranking is empty. They are computed from the date, so every request
 * gets the same ones. They aren't part of the balances.
 */
function* sampleRecharges(start: number, end: number): Generator<[string, bigint, number]> {
  // Without Ana, whom new users sign in as.
  for (let person = 1; person < sampleCount; person++) {
    for (let date = Math.floor(start / day); date * day < end; date++) {
      const seed = (date * sampleCount + person) * 10;
      const at = date * day + Math.floor(24 * chance(seed)) * hour;
      const wealth = chance(person + 0.5);
      if (at < start || at >= end || chance(seed + 1) > 0.25 + wealth / 2) continue;
      const bought = packages[Math.floor(packages.length * wealth * chance(seed + 2) ** 0.5)]!;
      yield [sampleId(person), BigInt(bought), at];
    }
  }
}
