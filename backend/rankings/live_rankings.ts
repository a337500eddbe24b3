import { GiftHistory } from '../gifts/gift_history.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import type { Service } from '../service.ts';
import { hourly, payAtEnd, weekly } from './periods.ts';
import { battlePrizes, minimumFor } from './prizes.ts';
import { rankedDetails, rankedPerson } from './ranked_person.ts';
import { placesOf } from './totals.ts';

const shownPlaces = 50;
const periods = { hourly, seven_days: weekly };
type PeriodName = keyof typeof periods;

/** The ranking of hosts by gifts in battles, for the current hour and week. The first places get prizes at the end. */
export function setUpLiveRankings(service: Service): void {
  const { clock, people, wallets, notifications, router } = service;
  const history = service.get(GiftHistory);

  const shown = (start: number, end: number) =>
    placesOf(history.receivedInBattles(start, end), people).slice(0, shownPlaces);

  payAtEnd(service, 'live-rankings', periods, (name, start, end) => {
    const prizes = battlePrizes[name];
    const winners = shown(start, end)
      .slice(0, prizes.length)
      .filter(({ diamonds }) => diamonds >= minimumFor(prizes));
    for (const { rank, person } of winners) {
      const diamonds = prizes[rank - 1]!;
      wallets.diamonds.change(person.id, BigInt(diamonds), phrase('Recompensa de ranking'));
      const data = { appPath: '/ranking', rank, diamonds, frameIds: [] };
      notifications.add(person.id, { type: 'ranking.reward', data });
    }
  });

  router.on('GET', '/live-rankings', ({ query }) => {
    const name = (query.get('period') ?? 'hourly') as PeriodName;
    if (!Object.hasOwn(periods, name)) throw new ApiError(422, 'INVALID_PERIOD', 'Confira os dados informados.');
    const start = periods[name].startOf(clock.now());
    const end = periods[name].endOf(start);
    const endAt = new Date(end).toISOString();
    return {
      entries: shown(start, end).map(({ rank, person, diamonds }) => ({
        rank,
        diamonds: `${diamonds}`,
        user: rankedPerson(person),
        ...rankedDetails(person),
      })),
      endAt,
      timezone: 'BRT',
      partialPeriod: false,
      rewardsEnabled: true,
      minimumDiamonds: `${minimumFor(battlePrizes[name])}`,
      nextSettlementAt: endAt,
      rewards: battlePrizes[name].map((diamonds, index) => ({ rank: index + 1, diamonds: `${diamonds}` })),
      serverTime: clock.iso(),
    };
  });
}
