/*
 * Shows the page on which a user deletes the account. The page creates one deletion object that
 * holds the form's state; the components read it through `useSelect` and hand input back through
 * its methods, so none of them keeps a copy. A receipt in the session takes the place of the form,
 * and without either the page asks the user to sign in again. Inside the form, an eligible account
 * and at least one method open the confirmation, where a proof, the ticked box and the button lead
 * to the deletion.
 */
import PersonRemove from '@mui/icons-material/PersonRemoveRounded';
import { Checkbox, FormControlLabel, TextField } from '@mui/material';
import { useEffect, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useKeepMounted, useNavigator } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { InfoNotice, SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { useShownOnPage } from '../outcome_snack_bar.ts';
import { AccountDeletion, type IdentityMethod, identityMethods } from './account_deletion.ts';
import { AccountDeletionReceipt, DeletionDetailList } from './account_deletion_receipt.tsx';
import styles from './account_deletion_screen.module.css';
import { IdentityProof } from './identity_proof.tsx';

export function AccountDeletionScreen() {
  const tr = useTr();
  const session = useSession();
  // The initializer form creates the object once per mounted page. Creating it directly in the
  // render would lose the typed proof and the sent code at the next render.
  const [deletion] = useState(() => new AccountDeletion(session));
  // The arrow function passes the result of `open()` on to React, which runs it as the cleanup on
  // unmount. With braces around the call, that cleanup would be lost.
  useEffect(() => deletion.open(), [deletion]);
  useShownOnPage(deletion);
  // Unmounting the page would lose the code that the user is waiting for.
  useKeepMounted(useSelect(deletion, (deletion) => deletion.busy || deletion.sentCode !== undefined));
  // Checked before `belongsToSession` below, because a successful deletion ends the session: the
  // receipt must still appear when the form no longer applies.
  const receipt = useSelect(session, (session) => session.deletionReceipt);
  // The value is read from the deletion but selected through the session, because a change of the
  // session, such as signing out, is what can alter it.
  const belongsToSession = useSelect(session, () => deletion.belongsToSession);
  const loading = useSelect(deletion, (deletion) => deletion.loading);

  return (
    <BarPage title={tr('Excluir minha conta')}>
      {loading && belongsToSession && !receipt && <LineProgress className={styles.progress} />}
      <div className={styles.page}>
        {receipt ? (
          <AccountDeletionReceipt receipt={receipt} />
        ) : belongsToSession ? (
          <DeletionForm deletion={deletion} />
        ) : (
          <p>{tr('Entre novamente para gerenciar sua conta.')}</p>
        )}
      </div>
    </BarPage>
  );
}

function DeletionForm({ deletion }: { deletion: AccountDeletion }) {
  const tr = useTr();
  const navigator = useNavigator();
  // An undefined status means that the options aren't known yet. Without this check, an account
  // would be called ineligible while its status is still loading or after loading failed.
  const isKnown = useSelect(deletion, (deletion) => deletion.status !== undefined);
  const eligible = useSelect(deletion, (deletion) => deletion.eligible);
  // Separates an eligible account without a way to prove its identity from an ineligible one. Each
  // case has its own notice, and neither shows the confirmation.
  const canConfirm = useSelect(deletion, (deletion) => deletion.methods.length > 0);
  // Comes from untyped JSON and is undefined before the status is known, so the card is rendered
  // only after an array check.
  const retained = useSelect(deletion, (deletion) => deletion.status?.retainedCategories);

  return (
    <>
      <p>
        {tr(
          'A exclusão desativa sua conta, encerra suas sessões e remove seus dados conforme a política publicada. Esta ação não é apenas sair da conta.',
        )}
      </p>
      <Button className={styles.policy} onClick={() => void navigator.open('/legal/deletion')}>
        {tr('Ler a política de exclusão')}
      </Button>
      <p className={styles.aside}>{tr('Esta ação não exclui sua conta externa do Google ou Facebook.')}</p>
      {Array.isArray(retained) && (
        <SurfaceCard className={styles.retained}>
          <h2>{tr('Categorias retidas')}</h2>
          <DeletionDetailList codes={retained} />
        </SurfaceCard>
      )}
      {isKnown && !eligible && (
        <InfoNotice text={tr('A exclusão não está disponível para esta conta. Consulte o suporte.')} />
      )}
      {eligible && !canConfirm && (
        <InfoNotice
          text={tr('Nenhuma forma de verificação está disponível no momento. Tente novamente ou procure o suporte.')}
        />
      )}
      {eligible && canConfirm && <Confirmation deletion={deletion} />}
      <DeletionError deletion={deletion} />
    </>
  );
}

function Confirmation({ deletion }: { deletion: AccountDeletion }) {
  const tr = useTr();
  const navigator = useNavigator();
  const methods = useSelect(deletion, (deletion) => deletion.methods);
  // The selected option is controlled by the deletion: a choice goes to `choose()` and comes back
  // through this value, which also decides the input that `IdentityProof` shows.
  const method = useSelect(deletion, (deletion) => deletion.method);
  const isConfirmedOutside = useSelect(deletion, (deletion) => deletion.isConfirmedOutside);
  const confirmed = useSelect(deletion, (deletion) => deletion.confirmed);
  // One of two independent conditions for the button. A ready proof without the ticked box, or the
  // box without a proof, leaves it disabled.
  const proofReady = useSelect(deletion, (deletion) => deletion.proofReady);
  const busy = useSelect(deletion, (deletion) => deletion.busy);
  const loading = useSelect(deletion, (deletion) => deletion.loading);

  // Restarts the navigation only if `delete()` resolves to a truthy result. Otherwise the page
  // stays open with its input, and `DeletionError` shows what the deletion reports.
  const deleteAccount = async () => {
    // Closes all pages of the deleted account, so that the next user doesn't find them.
    if (await deletion.delete()) navigator.restart([{ name: '/' }]);
  };

  return (
    // Pressing Enter in a field only closes the keyboard. The account is deleted with the button alone.
    <form className={styles.confirmation} onSubmit={(event) => event.preventDefault()} aria-busy={busy}>
      <TextField
        select
        label={tr('Confirme sua identidade')}
        value={method}
        onChange={(event) => deletion.choose(event.target.value as IdentityMethod)}
        disabled={busy || loading}
        slotProps={{ select: { native: true }, inputLabel: { shrink: true } }}
      >
        {methods.map((method) => (
          <option key={method} value={method}>
            {tr(identityMethods[method])}
          </option>
        ))}
      </TextField>
      <IdentityProof deletion={deletion} />
      {isConfirmedOutside && <InfoNotice text={tr('Identidade confirmada. Revise a confirmação antes de excluir.')} />}
      <InfoNotice
        text={tr(
          'A exclusão começa na hora e não pode ser desfeita. Diamantes, OrvikCoins, dólares, presentes guardados, molduras e assinaturas deixam de estar disponíveis.',
        )}
      />
      <FormControlLabel
        className={styles.agreement}
        disabled={busy}
        control={
          <Checkbox checked={confirmed} onChange={(event) => deletion.confirm(event.target.checked)} color="error" />
        }
        label={tr('Entendo as consequências e quero excluir minha conta.')}
      />
      <Button
        variant="contained"
        color="error"
        startIcon={!busy && <PersonRemove />}
        busy={busy}
        busyLabel={tr('Aguarde…')}
        disabled={loading || !confirmed || !proofReady}
        onClick={() => void deleteAccount()}
      >
        {tr('Excluir minha conta')}
      </Button>
    </form>
  );
}

function DeletionError({ deletion }: { deletion: AccountDeletion }) {
  const tr = useTr();
  const place = useRef<HTMLDivElement>(null);
  const error = useSelect(deletion, (deletion) => deletion.error);
  // Hides the reload button during an operation, so that `load()` can't be started from here while
  // a deletion or another step is running.
  const busy = useSelect(deletion, (deletion) => deletion.busy);
  useEffect(() => {
    // On a phone the error is below the button, outside the visible area.
    if (error !== undefined) place.current?.scrollIntoView({ block: 'nearest' });
  }, [error]);
  // Comes after all hooks, because React needs the same hooks in every render, including those
  // without an error.
  if (error === undefined) return null;
  return (
    <div ref={place} className={styles.error}>
      {error !== '' && <InfoNotice text={error} error />}
      {!busy && <Button onClick={() => void deletion.load()}>{tr('Atualizar opções')}</Button>}
    </div>
  );
}
