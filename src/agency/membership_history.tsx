import { useTr } from '../i18n/locale.ts';
import { SurfaceCard } from '../widgets/common.tsx';
import { Unfolding } from '../widgets/unfolding.tsx';
import type { AgencyMembership } from './agency_membership.ts';
import styles from './membership_history.module.css';

const shown = 20;
const labels: Record<string, string> = {
  pending: 'Em análise',
  active: 'Na equipe',
  rejected: 'Recusada',
  cancelled: 'Cancelada',
  left: 'Você saiu',
  removed: 'Vínculo encerrado',
};

/** The agencies that somebody was in or had asked, folded away until they want to know. */
export function MembershipHistory({ history }: { history: readonly AgencyMembership[] }) {
  const tr = useTr();
  return (
    <SurfaceCard className={styles.card}>
      <Unfolding title={tr('Histórico de participação')}>
        <ul className={styles.list}>
          {history.slice(0, shown).map(({ id, agency, status, reason, platformReason }) => (
            <li key={id}>
              <p className={styles.name}>{agency.name}</p>
              <p className={styles.end}>
                {[Object.hasOwn(labels, status) ? tr(labels[status]!) : status, reason, platformReason]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
            </li>
          ))}
        </ul>
      </Unfolding>
    </SurfaceCard>
  );
}
