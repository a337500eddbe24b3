/*
 * Renders the controls above a ranking: the choice of period, the countdown and the rewards. The
 * components hold no state of their own; they select from the LiveRanking and call its select and
 * tick methods. While the terms are mounted, their polling drives both the countdown and the
 * reloading of the list.
 */
import Week from '@mui/icons-material/DateRangeRounded';
import Clock from '@mui/icons-material/ScheduleRounded';
import { useId } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { usePolling } from '../../toolkit/on_screen.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { Collapsible } from '../../widgets/collapsible.tsx';
import { diamondCount, diamondLabel } from '../../widgets/money.ts';
import type { LiveRanking, PeriodTerms } from './live_ranking.ts';
import styles from './ranking_periods.module.css';
import { remainingTime, settlementTime } from './ranking_times.ts';

/** Switches between this hour and this week. */
export function RankingPeriods({ ranking }: { ranking: LiveRanking }) {
  const tr = useTr();
  // Radio buttons with the same name form one group, so a generated name keeps two mounted copies
  // of this control apart.
  const name = useId();
  const chosen = useSelect(ranking, (ranking) => ranking.period);
  const offered = useSelect(ranking, (ranking) => ranking.periods);
  // Needs an entry for each RankingPeriod, because the offered periods are looked up here without
  // a fallback.
  const look = { hourly: { label: tr('Por hora'), Icon: Clock }, seven_days: { label: tr('Semanal'), Icon: Week } };
  if (offered.length === 0) return null;
  return (
    <fieldset className={styles.periods} aria-label={tr('Período')}>
      {offered.map((period) => {
        const { label, Icon } = look[period];
        return (
          <label key={period} className={styles.period}>
            <input type="radio" name={name} checked={period === chosen} onChange={() => ranking.select(period)} />
            <Icon />
            {label}
          </label>
        );
      })}
    </fieldset>
  );
}

/** The time left in the period, and its rewards. */
export function RankingTerms({ ranking }: { ranking: LiveRanking }) {
  const tr = useTr();
  const terms = useSelect(ranking, (ranking) => ranking.terms);
  // Stands before the early return, both because hooks must run on every render and because ticks
  // are needed while there are no terms: they retry a failed first load once the poll interval has
  // passed.
  usePolling(() => ranking.tick(), 1_000);
  if (!terms) return null;
  // Each part is left out on its own when its value is missing. The settlement time is set only
  // for periods with rewards.
  const { endAt, isPartial, nextSettlementAt } = terms;
  return (
    <div className={styles.terms}>
      {isPartial && <p>{tr('Período de transição, sem premiação.')}</p>}
      {endAt !== undefined && <Countdown ranking={ranking} timezone={terms.timezone} />}
      {nextSettlementAt !== undefined && <p>{settlementTime(nextSettlementAt)}</p>}
      <Rewards terms={terms} />
    </div>
  );
}

function Countdown({ ranking, timezone }: { ranking: LiveRanking; timezone: string }) {
  const tr = useTr();
  // Selected here rather than in the parent, so the value that changes every second belongs to
  // this paragraph alone. It is 0 once the period is over, which shows the updating text until a
  // response brings a later end.
  const seconds = useSelect(ranking, (ranking) => ranking.secondsLeft);
  const period = useSelect(ranking, (ranking) => ranking.period);
  return (
    <p className={styles.countdown} role="timer">
      {seconds > 0
        ? tr('Reinicia em {0} · {1}', [remainingTime(period, seconds), timezone])
        : tr('Atualizando o período…')}
    </p>
  );
}

function Rewards({ terms: { rewards, minimum } }: { terms: PeriodTerms }) {
  const tr = useTr();
  // The list is also empty when the back-end has rewards turned off, so the minimum isn't shown
  // without them.
  if (rewards.length === 0) return null;
  return (
    <Collapsible className={styles.rewards} title={tr('Recompensas do período')}>
      {minimum > 0n && (
        <p>
          {tr('Para receber diamantes, acumule pelo menos {0} diamantes em presentes recebidos no período.', [
            diamondLabel(minimum),
          ])}
        </p>
      )}
      <ul>
        {rewards.map(({ rank, diamonds }) => (
          <li key={rank}>
            <span>{tr('{0}º lugar', [rank])}</span>
            <span>{diamondCount(diamonds)}</span>
          </li>
        ))}
      </ul>
    </Collapsible>
  );
}
