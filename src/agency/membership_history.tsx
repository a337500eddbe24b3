/*
 * Covers what remains after a membership ends: a spoken message for the latest end and a visual
 * list of past entries. The message follows the hub, while the list draws just the `history` it is
 * given.
 */
import { Fragment } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { VisuallyHidden } from '../toolkit/visually_hidden.tsx';
import { SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { Collapsible } from '../widgets/collapsible.tsx';
import type { AgencyHub } from './agency_hub.ts';
import { type AgencyMembership, endOf, statusOf } from './agency_membership.ts';
import styles from './membership_history.module.css';

/**
 * The list is cut after this many entries and isn't sorted here, so the caller's order decides
 * which ones appear.
 */
const shown = 20;

/** Announces the end of a membership to screen reader users, who can't see that its card has disappeared. */
export function SpokenEnd({ hub }: { hub: AgencyHub }) {
  // Called as a hook without using its result, since the wording comes from `endOf`.
  useTr();
  const ended = useSelect(hub, (hub) => hub.ended);
  // The status element is rendered even while empty, because screen readers announce changes
  // inside a live region that already exists.
  return <VisuallyHidden role="status">{ended && endOf(ended)}</VisuallyHidden>;
}

/** The user's past memberships and requests, collapsed by default. */
export function MembershipHistory({ history }: { history: readonly AgencyMembership[] }) {
  const tr = useTr();
  return (
    <SurfaceCard className={styles.card}>
      <Collapsible title={tr('Histórico de participação')}>
        <ul className={styles.list}>
          {history.slice(0, shown).map((membership) => (
            <li key={membership.id}>
              <p className={styles.name}>
                <bdi>{membership.agency.name}</bdi>
              </p>
              <p className={styles.end}>
                {[statusOf(membership), membership.reason, membership.platformReason]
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
      </Collapsible>
    </SurfaceCard>
  );
}
