/*
 * Lists past withdrawal requests and, below them, conversions, both in the order of the snapshot.
 * It only reads the snapshot it is given, so a new one has to be passed in for the lists to
 * change.
 */
import { shortDate } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { orvikCoinLabel } from '../../widgets/money.ts';
import { centsLabel } from './payout_labels.ts';
import type { PayoutRequest, PayoutSnapshot } from './payout_response.ts';
import styles from './withdrawals_screen.module.css';

/** Source texts. */
const statuses = {
  reviewing: 'Em análise',
  paid: 'Quitado · simulação',
  rejected: 'Recusado · saldo devolvido',
  other: 'Solicitado',
};

/**
 * Rows are keyed by index, because an id can be undefined. That is enough while rows keep no state
 * of their own.
 */
export function PayoutHistory({ snapshot: { requests, conversions } }: { snapshot: PayoutSnapshot }) {
  const tr = useTr();
  return (
    <>
      {requests.length === 0 ? (
        <p className={styles.note}>{tr('Você ainda não solicitou saques.')}</p>
      ) : (
        <ul className={styles.requests}>
          {requests.map((request, index) => (
            <li key={index}>
              <Request request={request} />
            </li>
          ))}
        </ul>
      )}
      <hr />
      <h2>{tr('Conversões recentes')}</h2>
      <ul className={styles.conversions}>
        {conversions.map(({ dollars, at }, index) => (
          <li key={index} className={styles.conversion}>
            <span>{tr('+ US$ {0}', [orvikCoinLabel(dollars)])}</span>
            <span className={styles.note}>{shortDate(at)}</span>
          </li>
        ))}
      </ul>
    </>
  );
}

/**
 * The dot between recipient and day appears only if both have text; with one missing, the other
 * stands alone.
 */
function Request({ request: { amountCents, status, recipient, reason, at } }: { request: PayoutRequest }) {
  const tr = useTr();
  const day = shortDate(at);
  // `hasOwn` ignores inherited names, so a status such as "constructor" isn't mistaken for a known
  // one. Whatever isn't in the table becomes "other", for the text "Solicitado" as well as for
  // `data-status`.
  const known = Object.hasOwn(statuses, status) ? (status as keyof typeof statuses) : 'other';
  return (
    <>
      <p className={styles.request} data-status={known}>
        <strong>{centsLabel(amountCents)}</strong>
        {' · '}
        <span>{tr(statuses[known])}</span>
      </p>
      <p className={styles.note}>
        <bdi>{recipient}</bdi>
        {recipient && day && ' · '}
        {day}
      </p>
      {reason !== undefined && (
        <p className={styles.note}>
          <bdi>{reason}</bdi>
        </p>
      )}
    </>
  );
}
