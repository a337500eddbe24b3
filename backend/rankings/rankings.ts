import { frameOf, frameWardrobe } from '../frames/worn_frames.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { earnedPerDiamond } from '../gifts/giving.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { publicProfile } from '../people/people.ts';
import type { Service } from '../service.ts';
import { daily, monthly, payAtEnd, weekly } from './periods.ts';
import { minimumFor, prizeDiamonds, prizesOf } from './prizes.ts';
import { rankedDetails } from './ranked_person.ts';
import { rechargeTotals } from './recharge_totals.ts';
import { type Place, placesOf, type Total } from './totals.ts';

const shownPlaces = 30;
const periods = { daily, weekly, monthly };
const withPrizes = ['supporters', 'streamers'] as const;

/** The rankings of who gave, received and bought most, by day, week and month, with prizes at the end. */
export function setUpRankings(service: Service): void {
  const { clock, people, wallets, notifications, router } = service;
  const history = service.get(GiftHistory);
  const options = { normalEnabled: true };

  const kinds: Record<string, (start: number, end: number) => Total[]> = {
    supporters: (start, end) => history.given(start, end),
    streamers: (start, end) => history.received(start, end),
    wealth: (start, end) => rechargeTotals(service, start, end),
  };

  payAtEnd(service, 'rankings', periods, (period, start, end) => {
    for (const kind of withPrizes) {
      const places = placesOf(kinds[kind]!(start, end), people);
      for (const { rank, diamonds: prize, frameIds } of prizesOf(kind, period)) {
        const place = places[rank - 1];
        if (!place) break;
        const { person } = place;
        const diamonds = place.diamonds >= minimumFor(prizeDiamonds[period]) ? prize : 0;
        if (diamonds) wallets.diamonds.change(person.id, BigInt(diamonds), phrase('Recompensa de ranking'));
        for (const id of frameIds) frameWardrobe.give(clock, person, id, frameWardrobe.find(id).durationDays);
        if (!diamonds && !frameIds.length) continue;
        notifications.add(person.id, {
          type: 'ranking.reward',
          data: { appPath: '/ranking', rank, diamonds, frameIds },
        });
      }
    }
  });

  router.on('GET', '/rankings', ({ person, query }) => {
    if (!options.normalEnabled) throw new ApiError(403, 'RANKINGS_CLOSED', 'Ranking temporariamente indisponível.');
    const kind = query.get('kind') ?? '';
    const period = (query.get('period') ?? '') as keyof typeof periods;
    if (!Object.hasOwn(kinds, kind) || !Object.hasOwn(periods, period)) {
      throw new ApiError(422, 'INVALID_RANKING', 'Este ranking não existe.');
    }
    const start = periods[period].startOf(clock.now());
    const end = periods[period].endOf(start);
    const rewardsEnabled = kind !== 'wealth';
    const earnsCoins = kind === 'streamers';
    const view = ({ rank, person, diamonds }: Place) => ({
      rank,
      score: earnsCoins ? wallets.coins.text(diamonds * earnedPerDiamond) : `${diamonds}`,
      ...(person.hidesInRankings
        ? { ...rankedDetails(person), user: {} }
        : { anonymous: false, user: publicProfile(person), frame: frameOf(person) }),
    });
    const places = placesOf(kinds[kind]!(start, end), people);
    const own = places.find((place) => place.person === person);
    return {
      kind,
      period,
      entries: places.slice(0, shownPlaces).map(view),
      ...(own && { me: view(own) }),
      scoreUnit: earnsCoins ? 'orvikcoins' : 'diamonds',
      endAt: new Date(end).toISOString(),
      timezone: 'BRT',
      rewardsEnabled,
      minimumDiamonds: rewardsEnabled ? `${minimumFor(prizeDiamonds[period])}` : '0',
      rewards: rewardsEnabled
        ? prizesOf(kind, period).map((prize) => ({ ...prize, diamonds: `${prize.diamonds}` }))
        : [],
    };
  });

  router.open('GET', '/rankings/availability', () => ({ ...options }));
  service.dev.on('POST', '/dev/rankings', 'opens or closes the rankings: {normalEnabled}', ({ body }) => {
    options.normalEnabled = body.normalEnabled === true;
    return { ...options };
  });
}
