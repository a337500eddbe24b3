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
    for (const { bought, at } of creditedRecharges(service, id, start)) if (at < end) totals.add(id, bought, at);
  }
  return totals.ranked;
}

/** A user's credited recharges from `start`, latest first, without those that were charged back. */
export function* creditedRecharges(
  { wallets }: Service,
  personId: string,
  start: number,
): Generator<{ bought: bigint; at: number }> {
  const movements = wallets.purchases.get(personId);
  if (!movements) return;
  const oldest = new Date(start - maxPaymentTime).toISOString();
  const takenBack = new Set<string | undefined>();
  for (let index = movements.length - 1; index >= 0 && movements[index]!.at >= oldest; index--) {
    const movement = movements[index]!;
    if (movement.kind === 'chargeback') takenBack.add(movement.relatedId);
    if (movement.kind !== 'recharge' || movement.after === undefined || takenBack.has(movement.reference)) continue;
    const at = Date.parse(movement.changedAt ?? movement.at);
    if (at >= start) yield { bought: boughtBy(movement), at };
  }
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
