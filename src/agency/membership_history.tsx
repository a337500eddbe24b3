import { Fragment } from 'react';
import { type Translate, useTr } from '../i18n/locale.ts';
import { Spoken } from '../toolkit/spoken.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { Unfolding } from '../widgets/unfolding.tsx';
import type { AgencyHub } from './agency_hub.ts';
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

function endOf({ status }: AgencyMembership, tr: Translate): string {
  return Object.hasOwn(labels, status) ? tr(labels[status]!) : status;
}

/** Says how a membership has ended to whoever can't see that its card is gone. */
export function SpokenEnd({ hub }: { hub: AgencyHub }) {
  const tr = useTr();
  const ended = useSelect(hub, (hub) => hub.ended);
  return <Spoken role="status">{ended && `${ended.agency.name}: ${endOf(ended, tr)}`}</Spoken>;
}

/** The agencies that somebody was in or had asked, folded away until they want to know. */
export function MembershipHistory({ history }: { history: readonly AgencyMembership[] }) {
  const tr = useTr();
  return (
    <SurfaceCard className={styles.card}>
      <Unfolding title={tr('Histórico de participação')}>
        <ul className={styles.list}>
          {history.slice(0, shown).map((membership) => (
            <li key={membership.id}>
              <p className={styles.name}>
                <bdi>{membership.agency.name}</bdi>
              </p>
              <p className={styles.end}>
                {[endOf(membership, tr), membership.reason, membership.platformReason]
                  .filter(Boolean)
                  .map((part, place) => (
                    <Fragment key={place}>
                      {place > 0 && ' · '}
                      <bdi>{part}</bdi>
                    </Fragment>
                  ))}
              </p>
            </li>
          ))}
        </ul>
      </Unfolding>
    </SurfaceCard>
  );
}
