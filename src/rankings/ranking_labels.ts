import { tr } from '../i18n/locale.ts';
import type { RankingKind, RankingPeriod } from './rankings.ts';

/** Source texts, in the order of the tabs. */
const kinds = {
  supporters: 'Doadores',
  streamers: 'Streamers',
  wealth: 'Riqueza',
} as const satisfies Record<RankingKind, string>;

const periods = {
  daily: 'Diário',
  weekly: 'Semanal',
  monthly: 'Mensal',
} as const satisfies Record<RankingPeriod, string>;

export const rankingKinds = Object.keys(kinds) as RankingKind[];
export const rankingPeriods = Object.keys(periods) as RankingPeriod[];

export const rankingKindLabel = (kind: RankingKind): string => tr(kinds[kind]);
export const rankingPeriodLabel = (period: RankingPeriod): string => tr(periods[period]);
