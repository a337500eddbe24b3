import AccountBalanceWallet from '@mui/icons-material/AccountBalanceWalletRounded';
import Apartment from '@mui/icons-material/ApartmentRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import Paid from '@mui/icons-material/PaidRounded';
import Schedule from '@mui/icons-material/ScheduleRounded';
import Sensors from '@mui/icons-material/SensorsRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { type ComponentType, useEffect, useState } from 'react';
import { dayAndTime, localizedDecimalSeparator, localizedInteger } from '../i18n/format.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi, useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { ChoiceChips } from '../widgets/choice.tsx';
import { Collapsible } from '../widgets/collapsible.tsx';
import { FailedRefresh, LoadingBar } from '../widgets/list_parts.tsx';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import styles from './streamer_center_screen.module.css';
import { type Overview, type OverviewDays, StreamerOverview, sessionTime } from './streamer_overview.ts';

const maxLives = 10;

/** Statistics of a streamer's last lives. The key resets the page when another user signs in. */
export function StreamerCenterScreen() {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  return <Center key={userId} />;
}

function Center() {
  const tr = useTr();
  const api = useApi();
  const [days, keepDays] = useKeptState<OverviewDays>('days', 7);
  const [center] = useState(() => new StreamerOverview(api, days));
  const overview = useSelect(center, ({ value }) => value);
  const loading = useSelect(center, ({ loading }) => loading);
  const error = useSelect(center, ({ error }) => error);
  // A live may have ended while the page was covered.
  usePolling(() => void center.load({ quiet: true }));
  useEffect(() => () => center.dispose(), [center]);
  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <h1>{tr('Central do streamer')}</h1>
        <RefreshButton label={tr('Atualizar desempenho')} busy={loading} onRefresh={() => void center.load()} />
        <p>{tr('Sua trajetória ao vivo, em um só lugar.')}</p>
      </header>
      <Shortcuts />
      <ChoiceChips
        label={tr('Central do streamer')}
        options={[
          ['7', tr('Últimos {0} dias', [7])],
          ['30', tr('Últimos {0} dias', [30])],
        ]}
        current={`${days}`}
        onChoose={(chosen) => {
          const days = chosen === '30' ? 30 : 7;
          keepDays(days);
          center.choose(days);
        }}
      />
      {loading && <LoadingBar label={tr('Carregando desempenho')} />}
      {error !== undefined && <FailedRefresh text={error} onRefresh={() => void center.load()} />}
      {overview && <Totals overview={overview} />}
      {overview && <RecentLives overview={overview} />}
    </div>
  );
}

function Shortcuts() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <div className={styles.shortcuts}>
      <Button variant="contained" startIcon={<Videocam />} onClick={() => void navigator.open('/transmitir')}>
        {tr('Transmitir')}
      </Button>
      <Button variant="outlined" startIcon={<AccountBalanceWallet />} onClick={() => void navigator.open('/carteira')}>
        {tr('Carteira')}
      </Button>
      <Button startIcon={<Apartment />} onClick={() => void navigator.open('/agencia')}>
        {tr('Minha agência')}
      </Button>
    </div>
  );
}

function Totals({ overview }: { overview: Overview }) {
  const tr = useTr();
  return (
    <section aria-label={tr('Central do streamer')}>
      <dl className={styles.metrics}>
        <Metric icon={Videocam} label={tr('Lives')} value={localizedInteger(overview.sessions)} />
        <Metric icon={Schedule} label={tr('Tempo de sessões')} value={sessionTime(overview.time)} />
        <Metric icon={Diamond} label={tr('Diamantes recebidos')} value={localizedInteger(overview.diamonds)} />
        <Metric
          icon={Paid}
          label={tr('Orvik Coins creditados')}
          value={overview.coins.replace('.', localizedDecimalSeparator())}
        />
      </dl>
      <p className={styles.small}>
        <span>
          {tr(overview.supporters === '1' ? '{0} apoiador' : '{0} apoiadores', [localizedInteger(overview.supporters)])}
        </span>
        <span>
          {tr(overview.newViewers === '1' ? '{0} espectador novo nas salas' : '{0} espectadores novos nas salas', [
            localizedInteger(overview.newViewers),
          ])}
        </span>
        <span>{tr('Pico de {0} por live', [localizedInteger(overview.peakViewers)])}</span>
      </p>
    </section>
  );
}

interface MetricProps {
  icon: ComponentType<{ className?: string }>;
  label: string;
  value: string;
}

function Metric({ icon: Icon, label, value }: MetricProps) {
  return (
    <div className={styles.metric}>
      <Icon className={styles.icon} />
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}

function RecentLives({ overview: { lives } }: { overview: Overview }) {
  const tr = useTr();
  return (
    <section className={styles.recent}>
      <h2>{tr('Lives recentes')}</h2>
      {lives.length === 0 && (
        <p className={styles.live}>
          {tr('Nenhuma transmissão neste período. Quando você entrar ao vivo, seu desempenho aparecerá aqui.')}
        </p>
      )}
      <ul>
        {lives.map((live, index) => (
          <li key={index} className={styles.live}>
            {live.isLive ? <Sensors className={styles.icon} /> : <Videocam className={styles.icon} />}
            <div>
              <h3 dir="auto">{live.title}</h3>
              <p>
                {dayAndTime(live.startedAt) || tr('Data indisponível')} ·{' '}
                {live.isLive ? tr('Ao vivo') : tr('Encerrada')}
              </p>
              <p className={styles.small}>
                <span>{tr('{0} no período', [sessionTime(live.time)])}</span>
                <span>
                  {tr(live.diamonds === '1' ? '{0} diamante na sessão' : '{0} diamantes na sessão', [
                    localizedInteger(live.diamonds),
                  ])}
                </span>
              </p>
            </div>
          </li>
        ))}
      </ul>
      {lives.length === maxLives && (
        <p className={styles.small}>{tr('Mostrando as 10 sessões mais recentes do período.')}</p>
      )}
      <Collapsible title={tr('Como ler seus números')}>
        <p className={styles.explanation}>
          {tr(
            'Períodos móveis de 7 ou 30 dias. O tempo considera a duração das sessões dentro do período, não horas verificadas para metas. Os espectadores são pessoas que entraram pela primeira vez em uma das suas salas no período, sem duplicar a pessoa entre salas. O pico e os diamantes de cada sessão são totais daquela live. Os Coins mostram créditos de presentes de live; presentes do chat ficam na carteira. Não representam um saque disponível.',
          )}
        </p>
      </Collapsible>
    </section>
  );
}
