/*
 * Renders the back-end's answer to an account deletion as a status card, with the heading chosen
 * by `receipt.status`. Only `completed` announces a finished deletion; any other value reads as
 * requested, with the account deactivated. The code lists in the receipt are untyped JSON, so a
 * check drops a section without entries before the list component translates the codes. The
 * deletion form uses the same list to show the retained categories beforehand.
 */
import { useEffect, useRef } from 'react';
import type { JsonMap } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import styles from './account_deletion_receipt.module.css';
import { deletionDetail } from './deletion_details.ts';

/** The back-end's receipt for a deleted account. */
export function AccountDeletionReceipt({ receipt }: { receipt: JsonMap }) {
  const tr = useTr();
  const session = useSession();
  const place = useRef<HTMLDivElement>(null);
  // Below a sign-in form the receipt would be outside the visible area. Later, the form opens at its top.
  useEffect(() => {
    if (!session.isDeletionReceiptSeen) place.current?.scrollIntoView({ block: 'nearest' });
  }, [session]);
  return (
    <div ref={place} role="status" className={styles.place}>
      <SurfaceCard className={styles.receipt}>
        <h2>
          {receipt.status === 'completed'
            ? tr('Exclusão da conta concluída.')
            : tr('Exclusão solicitada. Sua conta foi desativada.')}
        </h2>
        <p>{tr('Suas sessões foram encerradas. Dados sujeitos a obrigações legais podem ser retidos.')}</p>
        {receipt.status === 'pending' && (
          <p>{tr('Há etapas de exclusão em andamento. Isso não significa que todos os dados já foram apagados.')}</p>
        )}
        <DeletionDetails title={tr('Categorias retidas')} codes={receipt.retainedCategories} />
        <DeletionDetails title={tr('Etapas pendentes')} codes={receipt.pendingTasks} />
      </SurfaceCard>
    </div>
  );
}

function DeletionDetails({ title, codes }: { title: string; codes: unknown }) {
  // A missing, null or non-array field counts as no entries, so an absent `pendingTasks` or `[]`
  // leaves out the heading too.
  if (!Array.isArray(codes) || codes.length === 0) return null;
  return (
    <section>
      <h3>{title}</h3>
      <DeletionDetailList codes={codes} />
    </section>
  );
}

/** Descriptions of the data that is retained, or of the tasks that are still pending. */
export function DeletionDetailList({ codes }: { codes: readonly unknown[] }) {
  const tr = useTr();
  // Entries that aren't strings are skipped. The code is the React key and has to be unique within
  // the list. The text couldn't serve as the key, since unknown codes share one description.
  return (
    <ul>
      {codes
        .filter((code) => typeof code === 'string')
        .map((code) => (
          <li key={code}>{tr(deletionDetail(code))}</li>
        ))}
    </ul>
  );
}
