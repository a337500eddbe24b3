import Insights from '@mui/icons-material/InsightsRounded';
import { useId } from 'react';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import styles from './goal_progress.module.css';

const metrics = [
  { key: 'minutes', label: 'Minutos observados' },
  { key: 'days', label: 'Dias ativos' },
  { key: 'diamonds', label: 'Diamantes recebidos' },
];

/** The user's progress towards the agency's monthly goal, as calculated by the back-end. */
export function AgencyGoalProgress({ progress }: { progress: JsonMap }) {
  const tr = useTr();
  const guidance = jsonText(progress.guidance) ?? '';
  const shown = metrics
    .map(({ key, label }) => ({ label, metric: jsonMap(progress[key]) }))
    .filter(({ metric }) => Number(metric.target) > 0);
  return (
    <div className={styles.progress}>
      <h3 className={styles.title}>
        <Insights className={styles.icon} />
        {tr('Meu progresso · {0}', [jsonText(progress.period) ?? ''])}
      </h3>
      {progress.measurementComplete === false && (
        <p className={styles.note}>
          {tr(
            'Medição de tempo parcial. Minutos e dias de lives em LiveKit, Agora ou ZEGO aguardam medição verificável. Presentes e diamantes continuam registrados normalmente.',
          )}
        </p>
      )}
      {shown.length === 0 && <p>{tr('Sua meta traz orientações, sem objetivo numérico.')}</p>}
      {shown.map(({ label, metric }) => (
        <Metric key={label} label={tr(label)} metric={metric} />
      ))}
      {guidance !== '' && (
        <p>
          <bdi>{guidance}</bdi>
        </p>
      )}
      <p className={styles.closing}>
        {tr('Dia ativo: 5 minutos observados. Apuração em UTC. Metas não geram pagamento automático.')}
      </p>
    </div>
  );
}

function Metric({ label, metric }: { label: string; metric: JsonMap }) {
  const tr = useTr();
  const id = useId();
  const { actual, target, ratio, remaining, measurementComplete } = metric;
  const share = filledShare(ratio);
  const isReached = !(Number(remaining) > 0);
  const state =
    measurementComplete === false
      ? tr('Parcial · aguardando medição das lives externas')
      : isReached
        ? tr('Objetivo alcançado')
        : tr(Number(remaining) === 1 ? 'Falta {0}' : 'Faltam {0}', [jsonText(remaining)]);
  return (
    <div className={styles.metric} data-reached={(measurementComplete !== false && isReached) || undefined}>
      <p id={id}>{label}</p>
      <p className={styles.value}>
        <bdi dir="ltr">{`${jsonText(actual) ?? 0} / ${jsonText(target)}`}</bdi>
      </p>
      <div
        role="progressbar"
        aria-labelledby={id}
        aria-valuenow={Math.round(share * 100)}
        aria-valuetext={state}
        className={styles.bar}
      >
        <div style={{ inlineSize: `${share * 100}%` }} />
      </div>
      <p className={styles.note}>{state}</p>
    </div>
  );
}

/** A missing ratio counts as 0, an invalid one as 1. */
function filledShare(ratio: unknown): number {
  const share = Number(ratio ?? 0);
  return Number.isNaN(share) ? 1 : Math.min(1, Math.max(0, share));
}
