import { minute } from '../../contract/durations.ts';
import { Giving } from '../gifts/giving.ts';
import { phrase } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import type { Acquisition } from './acquisition.ts';
import { levelFor, monthAt, pointsOf } from './levels_by_recharges.ts';

/** The bonus for each level at the end of a month, in diamonds. */
export const bonuses = [10, 40, 120, 280, 600, 1_350, 3_000, 6_600, 15_000, 35_000];

/**
 * Rewards for levels that are earned by recharges: the exclusive gift of each level once a month, and diamonds at the
 * end of the month.
 */
export function setUpLevelRewards(service: Service, acquisition: Acquisition): void {
  const { clock, people, wallets } = service;
  /** By user: the levels whose gift they have received this month. */
  const given = new Records<number[]>();
  let month = monthAt(clock.now());
  service.persist('svip level rewards', {
    read: () => ({ month }),
    restore: (kept) => {
      month = kept.month;
    },
  });
  service.persistRecords('svip level gifts', given);
  service.onAccountDeletion((personId) => given.delete(personId));

  wallets.balanceChanged.subscribe((personId, { kind }) => {
    const person = people.find(personId);
    if (!person || (kind !== 'recharge' && kind !== 'chargeback')) return;
    closeMonths();
    const { owned } = service.get(Giving);
    const had = given.get(personId) ?? [];
    const level = levelFor(pointsOf(service, personId));
    // After a chargeback, gifts that the user still owns are taken back. Levels whose gift was already given away stay
    // listed, so that it isn't paid a second time.
    const lost = had.filter((had) => had > level && owned.has(personId, `svip-${had}`));
    for (const level of lost) owned.take(personId, `svip-${level}`, 1);
    const earns = kind === 'recharge' && acquisition.of(person).displayMode === 'recharge';
    const won = Array.from({ length: earns ? level : 0 }, (_, i) => i + 1).filter((level) => !had.includes(level));
    for (const level of won) owned.add(personId, `svip-${level}`, 1);
    if (lost.length + won.length > 0) given.set(personId, [...had.filter((level) => !lost.includes(level)), ...won]);
  });

  /** Pays the bonus of every month that has ended since the last call, also while the back-end was down. */
  function closeMonths(): void {
    for (; month < monthAt(clock.now()); month = monthAt(month, 1)) {
      given.clear();
      for (const person of people.all()) {
        if (acquisition.of(person).displayMode !== 'recharge') continue;
        const level = levelFor(pointsOf(service, person.id, month));
        if (level === 0) continue;
        wallets.diamonds.change(person.id, BigInt(bonuses[level - 1]!), phrase('Bônus mensal SVIP {0}', level));
      }
    }
  }
  clock.every(minute, closeMonths);
}
