import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import EmojiEvents from '@mui/icons-material/EmojiEventsOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlineRounded';
import Mic from '@mui/icons-material/MicRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import WorkspacePremium from '@mui/icons-material/WorkspacePremiumRounded';
import { type ReactNode, useEffect, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useApi, useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice, SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { Segments } from '../widgets/choice.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import { HeadingButton } from '../widgets/wallet_heading.tsx';
import { RankingCrown, RankingGem, RankingPrize } from './medals_and_crowns.tsx';
import { rankingKindLabel, rankingKinds, rankingPeriodLabel, rankingPeriods } from './ranking_labels.ts';
import { RankingList } from './ranking_list.tsx';
import { showRankingPrizes } from './ranking_prizes_dialog.tsx';
import { Score } from './ranking_row.tsx';
import { showRankingRules } from './ranking_rules_dialog.tsx';
import { type RankingChoice, type RankingKind, Rankings } from './rankings.ts';
import styles from './rankings_screen.module.css';

const icons: Record<RankingKind, ReactNode> = {
  supporters: <CardGiftcard />,
  streamers: <Mic />,
  wealth: <RankingGem size={20} />,
};

/** What each ranking counts, as a short label and as a sentence. Source texts. */
const metrics: Record<RankingKind, readonly [metric: string, explanation: string]> = {
  supporters: ['Diamantes enviados', 'Diamantes enviados em presentes nas lives durante o período.'],
  streamers: ['OrvikCoins recebidos', 'OrvikCoins recebidos em presentes nas lives durante o período.'],
  wealth: ['Diamantes recarregados', 'Diamantes de recargas confirmadas no período. Bônus não entram na pontuação.'],
};

/** Rankings of the users who gave, received and bought most, for this day, week or month. */
export function RankingsScreen() {
  const owner = useSelect(useSession(), (session) => session.owner);
  return owner === undefined ? null : <RankingsOfAll key={owner} />;
}

function RankingsOfAll() {
  const api = useApi();
  const [choice, keepChoice] = useKeptState<RankingChoice>('choice', { kind: 'streamers', period: 'daily' });
  const [rankings] = useState(() => new Rankings(api, choice.kind, choice.period));
  const choose = (change: Partial<RankingChoice>) => {
    keepChoice({ ...choice, ...change });
    rankings.select(change);
  };
  usePolling(() => void rankings.load({ quiet: true }), 45_000);
  useEffect(() => () => rankings.dispose(), [rankings]);
  return (
    <div className={styles.page}>
      <Heading rankings={rankings} />
      <Filters rankings={rankings} onChoose={choose} />
      <Metric rankings={rankings} />
      <Content rankings={rankings} />
    </div>
  );
}

function Heading({ rankings }: { rankings: Rankings }) {
  const tr = useTr();
  const navigator = useNavigator();
  const kind = useSelect(rankings, (rankings) => rankings.kind);
  const loading = useSelect(rankings, (rankings) => rankings.loading);
  return (
    <header className={styles.heading}>
      <span className={styles.title}>
        <span className={styles.crown}>
          <RankingCrown size={29} />
        </span>
        <h1>{tr('Ranking')}</h1>
      </span>
      <span className={styles.actions}>
        <HeadingButton label={tr('Minhas molduras')} onClick={() => void navigator.open('/molduras')}>
          <WorkspacePremium />
        </HeadingButton>
        {kind !== 'wealth' && (
          <HeadingButton
            label={tr('Prêmios')}
            data-testid="ranking-prizes"
            onClick={() => void showRankingPrizes(navigator, kind, rankings.period)}
          >
            <RankingPrize size={26} />
          </HeadingButton>
        )}
        <RefreshButton label={tr('Atualizar ranking')} busy={loading} onRefresh={() => void rankings.load()} />
      </span>
    </header>
  );
}

interface FiltersProps {
  rankings: Rankings;
  onChoose: (change: Partial<RankingChoice>) => void;
}

function Filters({ rankings, onChoose }: FiltersProps) {
  const tr = useTr();
  const kind = useSelect(rankings, (rankings) => rankings.kind);
  const period = useSelect(rankings, (rankings) => rankings.period);
  return (
    <div className={styles.filters}>
      <Segments
        label={tr('Ranking')}
        options={rankingKinds.map((kind) => [
          kind,
          <span key={kind} className={styles.kind}>
            {icons[kind]}
            {rankingKindLabel(kind)}
          </span>,
        ])}
        current={kind}
        testId="ranking-filter"
        onChoose={(kind) => onChoose({ kind })}
      />
      <Segments
        label={tr('Período')}
        options={rankingPeriods.map((period) => [period, rankingPeriodLabel(period)])}
        current={period}
        testId="ranking-filter"
        onChoose={(period) => onChoose({ period })}
      />
    </div>
  );
}

function Metric({ rankings }: { rankings: Rankings }) {
  const tr = useTr();
  const navigator = useNavigator();
  const kind = useSelect(rankings, (rankings) => rankings.kind);
  return (
    <div className={styles.metric}>
      <div>
        <h2>{tr(metrics[kind][0])}</h2>
        <p>{tr('Top 30')}</p>
      </div>
      <Button className={styles.rules} startIcon={<InfoOutlined />} onClick={() => void showRankingRules(navigator)}>
        {tr('Regras')}
      </Button>
    </div>
  );
}

function Content({ rankings }: { rankings: Rankings }) {
  const tr = useTr();
  const table = useSelect(rankings, (rankings) => rankings.value);
  const loading = useSelect(rankings, (rankings) => rankings.loading);
  const error = useSelect(rankings, (rankings) => rankings.error);
  return (
    <>
      {table?.own && (
        <div className={styles.own} data-testid="ranking-my-position">
          <span>{tr('Sua posição · {0}º', [table.own.rank])}</span>
          <Score entry={table.own} />
        </div>
      )}
      {loading && !table && <LoadingSpinner />}
      {error !== undefined && (
        <div className={styles.failure}>
          <InfoNotice error text={error} />
          <Button startIcon={<Refresh />} disabled={loading} onClick={() => void rankings.load()}>
            {tr('Tentar novamente')}
          </Button>
        </div>
      )}
      {table && (
        <>
          {table.entries.length > 0 ? <RankingList entries={table.entries} /> : <Nobody kind={rankings.kind} />}
          <p className={styles.closing}>{table.closingLabel}</p>
        </>
      )}
    </>
  );
}

function Nobody({ kind }: { kind: RankingKind }) {
  const tr = useTr();
  return (
    <SurfaceCard className={styles.nobody}>
      <EmojiEvents />
      <h3>{tr('Um novo período, novas histórias.')}</h3>
      <p>{tr(metrics[kind][1])}</p>
    </SurfaceCard>
  );
}
