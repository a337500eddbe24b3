import { frames } from '../frames/frame_catalog.ts';

interface Prize {
  rank: number;
  /** Only paid if the place has reached the minimum. */
  diamonds: number;
  frameIds: string[];
}

const places = 10;

/** The prizes of the first places, in diamonds. */
export const prizeDiamonds = {
  daily: [1_500, 900, 600, 300, 150],
  weekly: [12_000, 7_000, 4_000, 2_000, 1_000],
  monthly: [50_000, 30_000, 20_000, 10_000, 5_000],
};
type PrizePeriod = keyof typeof prizeDiamonds;

/** The same for the ranking of hosts by gifts in battles. */
export const battlePrizes = {
  hourly: [300, 200, 100],
  seven_days: [20_000, 12_000, 8_000, 4_000, 2_000],
};

/**
 * How many diamonds a user must have given or received to win one of these prizes. Users with several accounts can give
 * gifts to themselves: half of the value comes back as OrvikCoins, and the same gift counts in up to eight rankings. With
 * twenty times the first prize, they could earn money, because chests and festivals pay for the same gifts as well, and
 * the discounts for SVIP members and Pix make the diamonds a sixth cheaper.
 */
export const minimumFor = ([first = 0]: readonly number[]): number => 30 * first;

/** Frames are won according to their own conditions in the catalog, so that both say the same. */
export function prizesOf(kind: string, period: PrizePeriod): Prize[] {
  return Array.from({ length: places }, (_, index) => {
    const rank = index + 1;
    const earns: Record<string, (threshold?: number) => boolean> = {
      rank: (lowest = 0) => rank <= lowest,
      rankPlace: (place) => rank === place,
      supporterRankPlace: (place) => kind === 'supporters' && rank === place,
      monthlyRank: () => period === 'monthly' && rank === 1,
    };
    const won = frames.filter(({ criterion, threshold }) => earns[criterion]?.(threshold));
    return { rank, diamonds: prizeDiamonds[period][index] ?? 0, frameIds: won.map(({ id }) => id) };
  });
}
