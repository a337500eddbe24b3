import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUncheckedRounded';
import type { CSSProperties } from 'react';
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { SvipLiveBadge } from '../../svip/svip_live_badge.tsx';
import { Button } from '../../toolkit/button.tsx';
import { PageSection } from '../page_section.tsx';
import { previewDecoration } from '../preview_decoration.ts';
import type { MemberPlan, Mission } from './member_plan.ts';
import styles from './own_plan.module.css';
import { formatSvipWebDate, svipPlanName } from './plan_names.ts';

/** Source texts. */
const missionNames = new Map([
  ['visit_lives', 'Visitas qualificadas a lives'],
  ['watch_minutes', 'Minutos assistidos'],
  ['like_lives', 'Lives curtidas'],
]);

/** The user's current plan, and the missions that lead to the next level. */
export function OwnPlan({ plan, onExplore }: { plan: MemberPlan; onExplore: () => void }) {
  const tr = useTr();
  const { id, expiresAt, earnedLevel, nextLevel, missions, dailyWatch } = plan;
  return (
    <PageSection
      title={tr('Seu plano {0}', [svipPlanName(id)])}
      subtitle={tr('Disponível até {0}', [formatSvipWebDate(expiresAt)])}
      badge={<SvipLiveBadge decoration={previewDecoration(earnedLevel)} />}
    >
      {nextLevel !== undefined && <h3 className={styles.next}>{tr('Próximo nível: SVIP {0}', [nextLevel])}</h3>}
      {missions.length > 0 && (
        <>
          <ul className={styles.missions}>
            {missions.map((mission, index) => (
              <MissionRow key={index} mission={mission} />
            ))}
          </ul>
          <p className={styles.note}>
            {tr('As visitas contam após 3 minutos assistidos. Visite e curta lives de criadores diferentes.')}
          </p>
          <DailyWatch watch={dailyWatch} />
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
    </PageSection>
  );
}

function MissionRow({ mission: { type, isDone, current, target, part } }: { mission: Mission }) {
  const tr = useTr();
  const Icon = isDone ? CheckCircle : RadioButtonUnchecked;
  return (
    <li className={styles.mission} style={{ '--part': part } as CSSProperties}>
      <Icon className={styles.mark} />
      <span className={styles.what}>{tr(missionNames.get(type) ?? 'Missão')}</span>
      <b dir="ltr">
        {localizedInteger(current)} / {localizedInteger(target)}
      </b>
    </li>
  );
}

/** Watching lives only counts for a limited time per day. */
function DailyWatch({ watch }: { watch: MemberPlan['dailyWatch'] }) {
  const tr = useTr();
  const { creditedSeconds, limitSeconds, resetsAt } = watch;
  if (limitSeconds <= 0) return null;
  const minutes = (seconds: number) => localizedInteger(`${Math.trunc(seconds / 60)}`);
  return (
    <>
      <p className={styles.watched}>
        {tr('Tempo creditado nesta janela: {0} de {1} minutos.', [minutes(creditedSeconds), minutes(limitSeconds)])}
      </p>
      <p className={styles.note}>{tr('Os limites de tempo usam janelas de 24 horas a partir da compra.')}</p>
      {creditedSeconds >= limitSeconds && (
        <p className={styles.reached} data-testid="svip-watch-limit-reached">
          {tr('Seu limite de tempo desta janela foi atingido.')}
        </p>
      )}
      {resetsAt !== undefined && (
        <p className={styles.note}>{tr('A próxima janela começa em {0}.', [formatSvipWebDate(resetsAt)])}</p>
      )}
    </>
  );
}
