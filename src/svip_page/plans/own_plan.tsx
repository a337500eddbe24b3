import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUncheckedRounded';
import type { CSSProperties } from 'react';
import { type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { SvipLiveBadge } from '../../svip/svip_live_badge.tsx';
import { Button } from '../../toolkit/button.tsx';
import { SvipWebSection } from '../page_section.tsx';
import { previewDecoration } from '../preview_decoration.ts';
import styles from './own_plan.module.css';
import { formatSvipWebDate, svipPlanName } from './plan_names.ts';

/** Source texts. */
const missionNames = new Map([
  ['visit_lives', 'Visitas qualificadas a lives'],
  ['watch_minutes', 'Minutos assistidos'],
  ['like_lives', 'Lives curtidas'],
]);

/** The user's current plan, and the missions that lead to the next level. */
export function OwnPlan({ membership, onExplore }: { membership: JsonMap; onExplore: () => void }) {
  const tr = useTr();
  const { planId, expiresAt, earnedLevel, nextLevel } = membership;
  const missions = jsonList(membership.missions).map(jsonMap);
  return (
    <SvipWebSection
      title={tr('Seu plano {0}', [svipPlanName(jsonText(planId) ?? '')])}
      subtitle={tr('Disponível até {0}', [formatSvipWebDate(expiresAt)])}
      badge={<SvipLiveBadge decoration={previewDecoration(jsonInt(earnedLevel))} />}
    >
      {nextLevel !== undefined && nextLevel !== null && (
        <h3 className={styles.next}>{tr('Próximo nível: SVIP {0}', [nextLevel])}</h3>
      )}
      {missions.length > 0 && (
        <>
          <ul className={styles.missions}>
            {missions.map((mission, index) => (
              <Mission key={index} mission={mission} />
            ))}
          </ul>
          <p className={styles.note}>
            {tr('As visitas contam após 3 minutos assistidos. Visite e curta lives de criadores diferentes.')}
          </p>
          <DailyWatch watch={jsonMap(membership.dailyWatch)} />
          <Button variant="outlined" className={styles.explore} onClick={onExplore}>
            {tr('Explorar lives')}
          </Button>
          <p className={styles.note}>
            {tr('Seu progresso é confirmado pelo servidor. Avançar de nível não estende a validade do plano.')}
          </p>
        </>
      )}
      <p className={styles.note}>
        {tr('Este plano não entrega os presentes consumíveis nem o bônus mensal das recargas.')}
      </p>
    </SvipWebSection>
  );
}

function Mission({ mission: { type, completed, current, target } }: { mission: JsonMap }) {
  const tr = useTr();
  const isDone = completed === true;
  const Icon = isDone ? CheckCircle : RadioButtonUnchecked;
  const figure = (value: unknown) => localizedInteger(jsonText(value) ?? '0');
  const part = Math.min(Math.max(Number(current) / Number(target) || 0, 0), 1);
  return (
    <li className={styles.mission} style={{ '--part': part } as CSSProperties}>
      <Icon className={styles.mark} />
      <span className={styles.what}>{tr(missionNames.get(jsonText(type) ?? '') ?? 'Missão')}</span>
      <b dir="ltr">
        {figure(current)} / {figure(target)}
      </b>
    </li>
  );
}

/** Watching lives only counts for a limited time per day. */
function DailyWatch({ watch }: { watch: JsonMap }) {
  const tr = useTr();
  const [credited, limit] = [jsonInt(watch.creditedSeconds), jsonInt(watch.limitSeconds)];
  if (limit <= 0) return null;
  const minutes = (seconds: number) => localizedInteger(`${Math.trunc(seconds / 60)}`);
  return (
    <>
      <p className={styles.watched}>
        {tr('Tempo creditado nesta janela: {0} de {1} minutos.', [minutes(credited), minutes(limit)])}
      </p>
      <p className={styles.note}>{tr('Os limites de tempo usam janelas de 24 horas a partir da compra.')}</p>
      {credited >= limit && (
        <p className={styles.reached} data-testid="svip-watch-limit-reached">
          {tr('Seu limite de tempo desta janela foi atingido.')}
        </p>
      )}
      {watch.resetsAt !== undefined && watch.resetsAt !== null && (
        <p className={styles.note}>{tr('A próxima janela começa em {0}.', [formatSvipWebDate(watch.resetsAt)])}</p>
      )}
    </>
  );
}
