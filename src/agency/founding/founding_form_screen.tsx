/*
 * Shows the page for founding an agency and connects its inputs to one AgencyForm. The outer
 * components create that form for the current user, load the last application and choose between a
 * spinner, a panel for an application that can't be submitted again, and the form itself. Inputs
 * are controlled: they show values selected from the AgencyForm, and each edit goes back to it.
 * Submitting waits for its result, then closes the page or moves the focus to an invalid field.
 */
import Apartment from '@mui/icons-material/ApartmentRounded';
import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import FactCheck from '@mui/icons-material/FactCheckRounded';
import { Checkbox, FormControlLabel, TextField } from '@mui/material';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { agencyDescriptionLength, agencyNameLength } from '../../../contract/text_lengths.ts';
import { lookUp } from '../../data/look_up.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useDrafts, useSession } from '../../scopes.tsx';
import { outcomeSnackBar, useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { EmptyPanel, InfoNotice, OutcomeNotice, SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { useOrvikBack } from '../../widgets/page_parts.tsx';
import { AgencyHeading, AgencyPathCard, AgencyPaths } from '../agency_parts.tsx';
import { ExperienceFields } from './experience_fields.tsx';
import { AgencyForm } from './founding_form.ts';
import styles from './founding_form_screen.module.css';

/**
 * The names are translated when they are rendered. If a draft or returned application has a code
 * that isn't listed here, such as "AR", the field adds an option showing the bare code, because a
 * native select can't show a value without an option.
 */
const countries: Record<string, string> = {
  BR: 'Brasil',
  PT: 'Portugal',
  MX: 'México',
  US: 'Estados Unidos',
  ES: 'Espanha',
};

/** The form for founding an agency, or for correcting an application that was sent back. */
export function AgencyFormScreen() {
  // As the key, the id makes React discard the old component and its AgencyForm when the user
  // changes, so that one user's state isn't carried over to the next.
  const userId = useSelect(useSession(), (session) => session.user?.id);
  return <Application key={userId} />;
}

function Application() {
  const tr = useTr();
  const api = useApi();
  const drafts = useDrafts();
  const session = useSession();
  const back = useOrvikBack();
  // The initializer runs once per mount, so later renders keep the same form. The session's e-mail
  // is read only then and serves as the initial contact address.
  const [form] = useState(() => new AgencyForm(api, drafts, session.user?.email ?? ''));
  const loading = useSelect(form, (form) => form.loading);
  const application = useSelect(form, (form) => form.application);
  useEffect(() => void form.load(), [form]);
  // Form and Fields mount after loading has ended. Fields relies on this: it takes the error of
  // its first render for the error of loading, and the initial values of a revision are in place
  // by then.
  if (loading) {
    return <LoadingSpinner />;
  }
  // Compares with false on purpose: without any application the value is undefined, and the user
  // must get to the form.
  if (application?.canSubmit === false) {
    return (
      <EmptyPanel
        icon={FactCheck}
        title={application.statusText}
        body={tr('Você já tem uma solicitação registrada. Acompanhe sua situação na área de agências.')}
        action={
          <Button variant="contained" onClick={back}>
            {tr('Ver solicitação')}
          </Button>
        }
      />
    );
  }
  return <Form form={form} />;
}

/**
 * Both path cards write "kind" to the same draft, so switching keeps the name, description and
 * other answers. What was typed about experience is hidden for a new agency and reappears on
 * switching back.
 */
function Form({ form }: { form: AgencyForm }) {
  const tr = useTr();
  const back = useOrvikBack();
  // Selects just the kind, so that typing in the fields below gives this component no new value to
  // render.
  const kind = useSelect(form, (form) => form.fields.kind);
  const submitting = useSelect(form, (form) => form.submitting);
  // Keeps the text in the form until the result is known.
  usePopGuard(!submitting);
  useShownOnPage(form);
  return (
    <div className={styles.page}>
      <Button className={styles.back} startIcon={<ArrowBack />} disabled={submitting} onClick={back}>
        {tr('Criar minha agência')}
      </Button>
      <AgencyHeading
        title={tr('Cada começo\ntem o seu caminho.')}
        subtitle={tr('Vamos pedir apenas o que faz sentido para você.')}
      />
      {form.isRevision && <InfoNotice text={form.application!.reviewReason} />}
      <AgencyPaths label={tr('Criar minha agência')}>
        <AgencyPathCard
          icon={AutoAwesome}
          title={tr('Estou começando agora')}
          body={tr('Quero construir minha primeira agência na Orvik.')}
          action={tr('Sem experiência anterior obrigatória')}
          selected={kind === 'new'}
          disabled={submitting}
          onPress={() => form.edit('kind', 'new')}
        />
        <AgencyPathCard
          icon={Apartment}
          title={tr('Já tenho uma agência')}
          body={tr('Tenho uma operação em outras plataformas e quero trazer minha equipe.')}
          action={tr('Apresentar minha operação')}
          selected={kind === 'existing'}
          disabled={submitting}
          onPress={() => form.edit('kind', 'existing')}
        />
      </AgencyPaths>
      <SurfaceCard className={styles.card}>
        <Fields form={form} />
      </SurfaceCard>
    </div>
  );
}

function Fields({ form }: { form: AgencyForm }) {
  const tr = useTr();
  const api = useApi();
  const route = useRoute();
  // Needed to search the rendered form for an invalid field after submitting.
  const place = useRef<HTMLFormElement>(null);
  // form.fields builds a new object on each read, so comparing by identity would see a change
  // every time. sameShallow compares the individual texts instead.
  const fields = useSelect(form, (form) => form.fields, sameShallow);
  const problems = useSelect(form, (form) => form.problems);
  const submitting = useSelect(form, (form) => form.submitting);
  const confirmed = useSelect(form, (form) => form.confirmed);
  // Equal to loadError, it appears as a plain notice; any other text comes from a later attempt
  // and appears as an OutcomeNotice.
  const error = useSelect(form, (form) => form.error);
  // The error of the first load. It is shown without scrolling to it, so that the page starts at its top.
  const [loadError] = useState(error);
  const isNew = fields.kind === 'new';
  const send = async (event: FormEvent) => {
    // Keeps the browser from sending the form itself and loading a new page.
    event.preventDefault();
    dismissKeyboard(event);
    const showOutcome = outcomeSnackBar(api);
    // Gives false both for input that was refused locally and for a failed request. The messages
    // are already in the form's state by then, so nothing has to be caught here.
    const hasArrived = await form.submit();
    // The page may no longer be the active one after the wait. Then it must neither close a route
    // nor move the focus.
    if (!route.isActive) return;
    // After a refusal the first element marked as invalid in document order gets the focus. A
    // missing confirmation or a failed request marks no field, so the search may find nothing,
    // hence the optional call.
    if (hasArrived) {
      showOutcome(tr('Solicitação enviada. Acompanhe a análise na área de agências.'));
      route.close();
    } else place.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  };
  // noValidate matters because of the e-mail field: with the browser's own validation the submit
  // event wouldn't fire for a malformed address, and AgencyForm couldn't show its messages. While
  // submitting, the inputs are disabled, so the text on screen stays the text that was sent.
  return (
    <form ref={place} className={styles.form} onSubmit={(event) => void send(event)} noValidate aria-busy={submitting}>
      <div>
        <h2>{tr('Os primeiros detalhes')}</h2>
        <p className={styles.muted}>
          {isNew
            ? tr('Você não precisa apresentar uma agência anterior. Queremos conhecer seu plano.')
            : tr('Ajude a equipe a conhecer sua experiência e as plataformas em que você atua.')}
        </p>
      </div>
      <CountedField
        label={tr('Nome da agência')}
        placeholder={tr('Como seu time será conhecido')}
        value={fields.name}
        limit={agencyNameLength.max}
        problem={problems.name}
        onEdit={(text) => form.edit('name', text)}
        disabled={submitting}
        slotProps={{ htmlInput: { enterKeyHint: 'next' } }}
      />
      <TextField
        select
        label={tr('País de atuação')}
        value={fields.country}
        onChange={(event) => form.edit('country', event.target.value)}
        disabled={submitting}
        slotProps={{ select: { native: true } }}
      >
        {Object.entries(countries).map(([code, name]) => (
          <option key={code} value={code}>
            {tr(name)}
          </option>
        ))}
        {!lookUp(countries, fields.country) && <option value={fields.country}>{fields.country}</option>}
      </TextField>
      <TextField
        label={tr('E-mail de contato')}
        type="email"
        value={fields.contactEmail}
        error={problems.contactEmail !== undefined}
        helperText={problems.contactEmail && <span role="alert">{problems.contactEmail}</span>}
        onChange={(event) => form.edit('contactEmail', event.target.value)}
        disabled={submitting}
        slotProps={{ htmlInput: { enterKeyHint: 'next' } }}
      />
      <CountedField
        label={isNew ? tr('Seu plano para a agência') : tr('Sobre sua agência')}
        placeholder={tr('Conte sobre as atividades, os criadores e como pretende acompanhar sua equipe.')}
        value={fields.description}
        limit={agencyDescriptionLength.max}
        problem={problems.description}
        onEdit={(text) => form.edit('description', text)}
        disabled={submitting}
        multiline
        minRows={4}
        maxRows={7}
      />
      {!isNew && <ExperienceFields form={form} />}
      <FormControlLabel
        className={styles.confirmation}
        control={<Checkbox checked={confirmed} onChange={(_, checked) => form.confirm(checked)} />}
        label={tr('Confirmo que as informações são verdadeiras e que posso representar esta agência.')}
        disabled={submitting}
      />
      {error !== undefined &&
        (error === loadError ? <InfoNotice text={error} error /> : <OutcomeNotice text={error} error />)}
      <Button
        type="submit"
        variant="contained"
        fullWidth
        disabled={submitting}
        endIcon={submitting ? <Spinner size={18} color="inherit" /> : <ArrowForward />}
      >
        {form.isRevision ? tr('Reenviar para análise') : tr('Enviar solicitação')}
      </Button>
      <p className={styles.footnote}>{tr('O envio não garante aprovação nem cria um vínculo com outros criadores.')}</p>
    </form>
  );
}
