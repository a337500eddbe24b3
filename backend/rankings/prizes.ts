import { frames } from '../frames/frame_catalog.ts';

export interface Prize {
  rank: number;
  /** Only for a place with enough diamonds to its name. */
  diamonds: number;
  frameIds: string[];
}

const places = 10;

/** What the first places get in diamonds, and how many they need to have given or received for that. */
const terms = {
  daily: { minimum: 1_000, diamonds: [1_500, 900, 600, 300, 150] },
  weekly: { minimum: 10_000, diamonds: [12_000, 7_000, 4_000, 2_000, 1_000] },
  monthly: { minimum: 50_000, diamonds: [50_000, 30_000, 20_000, 10_000, 5_000] },
};
export type PrizePeriod = keyof typeof terms;

export const minimumFor = (period: PrizePeriod): number => terms[period].minimum;

/** The frames are those whose own terms the place fulfils: their collection says the same. */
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

/** What the first hosts of the ranking in lives get, which counts the gifts of battles; in diamonds. */
export const battlePrizes = {
  hourly: [300, 200, 100],
  seven_days: [20_000, 12_000, 8_000, 4_000, 2_000],
};
