import { firstRound, roundLength } from '../gifts/festival_rounds.ts';
import { giftHistoryOf } from '../gifts/gift_history.ts';
import { ApiError } from '../http.ts';
import type { Service } from '../service.ts';
import { rankedPerson } from './ranked_person.ts';

const hour = 60 * 60_000;
const shownPlaces = 50;

interface Period {
  length: number;
  /** When one of them began. */
  origin: number;
  /** Diamonds for the first places. */
  rewards: number[];
}

const periods: Record<string, Period> = {
  hourly: { length: hour, origin: 0, rewards: [300, 200, 100] },
  // From Monday to Sunday in São Paulo.
  seven_days: { length: roundLength, origin: firstRound, rewards: [20_000, 12_000, 8_000, 4_000, 2_000] },
};

const startOf = ({ length, origin }: Period, time: number) => origin + Math.floor((time - origin) / length) * length;

/** Hosts by what they were given in this hour and this week. The first ones are paid when a period ends. */
export function liveRankings(service: Service): void {
  const { clock, people, wallets, notices, router } = service;
  const history = giftHistoryOf(service);
  /** Until when each ranking has been paid. */
  const settled = new Map(Object.entries(periods).map(([name, period]) => [name, startOf(period, clock.now())]));

  /** Those whose account is gone leave their place to the next. */
  const placesOf = (start: number, end: number) =>
    history
      .received(start, end)
      .flatMap(({ personId, diamonds }) => {
        const person = people.find(personId);
        return person && diamonds > 0n ? [{ person, diamonds }] : [];
      })
      .slice(0, shownPlaces);

  function pay({ length, rewards }: Period, start: number): void {
    const winners = placesOf(start, start + length).slice(0, rewards.length);
    for (const [index, { person }] of winners.entries()) {
      const diamonds = rewards[index]!;
      wallets.diamonds.change(person.id, BigInt(diamonds), 'Recompensa de ranking');
      notices.add(person.id, { type: 'ranking.reward', data: { rank: index + 1, diamonds, frameIds: [] } });
    }
  }

  /** Also what ended while the service was stopped. */
  function settle(): void {
    for (const [name, period] of Object.entries(periods)) {
      for (let start = settled.get(name)!; start + period.length <= clock.now(); start += period.length) {
        settled.set(name, start + period.length);
        pay(period, start);
      }
    }
  }
  const settleAtFullHour = () =>
    clock.after(hour - (clock.now() % hour), () => {
      settle();
      settleAtFullHour();
    });
  settleAtFullHour();

  router.on('GET', '/live-rankings', ({ query }) => {
    const period = periods[query.get('period') ?? 'hourly'];
    if (!period) throw new ApiError(422, 'INVALID_PERIOD', 'Confira os dados informados.');
    const start = startOf(period, clock.now());
    const endAt = new Date(start + period.length).toISOString();
    return {
      entries: placesOf(start, start + period.length).map(({ person, diamonds }, index) => ({
        rank: index + 1,
        diamonds: `${diamonds}`,
        user: rankedPerson(person),
        anonymous: person.hidesInRankings === true,
      })),
      endAt,
      timezone: 'BRT',
      partialPeriod: false,
      rewardsEnabled: true,
      nextSettlementAt: endAt,
      rewards: period.rewards.map((diamonds, index) => ({ rank: index + 1, diamonds: `${diamonds}` })),
      serverTime: clock.iso(),
    };
  });

  service.keep('live-rankings', {
    read: () => [...settled],
    restore: (kept) => {
      for (const [name, until] of kept) settled.set(name, until);
      settle();
    },
  });
}
