import { frames } from '../frames/frame_catalog.ts';

export interface Prize {
  rank: number;
  /** Only paid if the place has reached the minimum. */
  diamonds: number;
  frameIds: string[];
}

const places = 10;

/** The prizes of the first places in diamonds, and how much they must have given or received for them. */
const terms = {
  daily: { minimum: 1_000, diamonds: [1_500, 900, 600, 300, 150] },
  weekly: { minimum: 10_000, diamonds: [12_000, 7_000, 4_000, 2_000, 1_000] },
  monthly: { minimum: 50_000, diamonds: [50_000, 30_000, 20_000, 10_000, 5_000] },
};
export type PrizePeriod = keyof typeof terms;

export const minimumFor = (period: PrizePeriod): number => terms[period].minimum;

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
    return { rank, diamonds: terms[period].diamonds[index] ?? 0, frameIds: won.map(({ id }) => id) };
  });
}

/** Prizes of the ranking of hosts by gifts in battles, in diamonds. */
export const battlePrizes = {
  hourly: [300, 200, 100],
  seven_days: [20_000, 12_000, 8_000, 4_000, 2_000],
};
