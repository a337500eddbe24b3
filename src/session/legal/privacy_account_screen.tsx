/*
 * Lets the user read the legal documents, accept their current version, sign out, or go on to
 * delete the account. The screen refreshes the legal object on opening, and the links, the error
 * and the acceptance form all draw on that one object's state. The acceptance form is a component
 * of its own that appears once the terms and the privacy policy are both readable. Signing out
 * goes through the session, whose busy flag disables both account buttons meanwhile.
 */
import ArticleOutlined from '@mui/icons-material/ArticleOutlined';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Logout from '@mui/icons-material/LogoutRounded';
import PersonRemoveOutlined from '@mui/icons-material/PersonRemoveOutlined';
import { Checkbox, FormControlLabel, List, ListItem, ListItemButton, ListItemIcon, ListItemText } from '@mui/material';
import { useEffect, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useLegal, useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { isShownOnPage, outcomeSnackBar, useShownOnPage } from '../outcome_snack_bar.ts';
import { confirmSignOut } from '../sign_out_question.tsx';
import styles from './legal.module.css';
import { LegalError } from './legal_error.tsx';
import { legalTitle } from './legal_title.ts';

/** The legal documents, their acceptance, and the buttons for signing out and deleting the account. */
export function PrivacyAccountScreen() {
  const tr = useTr();
  const session = useSession();
  const legal = useLegal();
  const navigator = useNavigator();
  const signingOut = useSelect(session, (session) => session.busy);
  const loading = useSelect(legal, (legal) => legal.loading);
  // Stays undefined both before the first publication has loaded and when a loaded one has no
  // positive version number. The note below therefore also waits for loading to end.
  const version = useSelect(legal, (legal) => legal.publication?.version);
  useEffect(() => void legal.refresh(), [legal]);

  // Declining the question ends this before the session is touched.
  const signOut = async () => {
    if (!(await confirmSignOut(navigator, session, { onlyOnAir: true }))) return;
    // The phase is read from the session after the wait, not from the last render, so it reflects
    // how the sign-out ended.
    await session.signOut();
    // The sign-out failed, and this page doesn't show the session's message.
    if (session.phase === 'authenticated' && session.message) showSnackBar(session.message);
  };

  return (
    <BarPage title={tr('Privacidade e conta')}>
      {loading && <LineProgress className={styles.progress} />}
      <div className={styles.account}>
        <SurfaceCard className={styles.documents}>
          <List disablePadding>
            {['terms', 'privacy', 'deletion'].map((kind) => (
              <ListItem key={kind} disablePadding>
                <ListItemButton onClick={() => void navigator.open(`/legal/${kind}`)}>
                  <ListItemIcon>{kind === 'deletion' ? <PersonRemoveOutlined /> : <ArticleOutlined />}</ListItemIcon>
                  <ListItemText primary={tr(legalTitle(kind))} />
                  <ChevronRight className={styles.chevron} />
                </ListItemButton>
              </ListItem>
            ))}
          </List>
        </SurfaceCard>
        {!loading && version === undefined && (
          <p>{tr('Os documentos ainda não foram publicados. O aceite ficará disponível após a publicação.')}</p>
        )}
        <LegalError />
        <Acceptance />
        <hr className={styles.divider} />
        <Button
          variant="outlined"
          startIcon={<PersonRemoveOutlined />}
          disabled={signingOut}
          onClick={() => void navigator.open('/excluir-conta')}
        >
          {tr('Excluir minha conta')}
        </Button>
        <Button variant="outlined" startIcon={<Logout />} disabled={signingOut} onClick={() => void signOut()}>
          {tr('Sair da conta')}
        </Button>
      </div>
    </BarPage>
  );
}

/**
 * Offers the acceptance of the terms and the privacy policy together, under their common version
 * number. The deletion document plays no part in whether the form appears.
 */
function Acceptance() {
  const tr = useTr();
  const legal = useLegal();
  // `LegalError` on the same page already displays a failure. This registers the page as showing
  // it, which `accept` checks so that the error doesn't appear a second time as a snack bar.
  useShownOnPage(legal);
  const publication = useSelect(legal, (legal) => legal.publication);
  const required = useSelect(legal, (legal) => legal.required);
  const acceptedVersion = useSelect(legal, (legal) => legal.acceptedVersion);
  const accepting = useSelect(legal, (legal) => legal.accepting);
  const loading = useSelect(legal, (legal) => legal.loading);
  // The version that the checkbox was ticked for. A newer version needs a new tick.
  const [agreedVersion, setAgreedVersion] = useState<number>();

  // `readable` returns nothing without a version, so `version` is a number from here on. That
  // matters below: otherwise an undefined `agreedVersion` would equal an undefined `version` and
  // count as a tick.
  if (!publication?.readable('terms') || !publication.readable('privacy')) return null;
  const { version } = publication;
  if (!required) {
    // If no acceptance is required although another version or none was accepted, nothing is shown
    // rather than a false confirmation.
    return acceptedVersion === version ? <p>{tr('Você aceitou a versão atual dos documentos.')}</p> : null;
  }
  // With a tick for version 3, a refresh that brings version 4 makes this false: the box clears
  // and the button is disabled until the user ticks again.
  const agreed = agreedVersion === version;
  const accept = async () => {
    // Created before the request, so that the outcome is dropped if the session changes while
    // waiting. The subject is left out on purpose: with it, the success message would also be
    // suppressed while this page is open.
    const showOutcome = outcomeSnackBar(legal.session.api);
    if (await legal.accept()) showOutcome(tr('Aceite registrado.'));
    else if (legal.error && !isShownOnPage(legal)) showOutcome(legal.error);
  };
  // The button is also disabled during a refresh, since that may replace the version that the user
  // has just ticked.
  return (
    <>
      <hr className={styles.divider} />
      <FormControlLabel
        className={styles.agreement}
        disabled={accepting}
        control={
          <Checkbox
            checked={agreed}
            onChange={(event) => setAgreedVersion(event.target.checked ? version : undefined)}
          />
        }
        label={tr('Li e aceito os Termos de Uso e a Política de Privacidade, versão {0}.', [version])}
      />
      <Button
        variant="contained"
        busy={accepting}
        busyLabel={tr('Aguarde…')}
        disabled={!agreed || loading}
        onClick={() => void accept()}
      >
        {tr('Aceitar documentos')}
      </Button>
    </>
  );
}
