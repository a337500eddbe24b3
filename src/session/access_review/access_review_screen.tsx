/*
 * Shows why the access is unavailable and lets the user write to the support team. The screen
 * creates one `AccessContact` and passes it to `ContactForm`, which writes each edit to the shared
 * drafts, from where `send` reads it. The screen follows the state of both through `useSelect` and
 * switches between the button, the form and the confirmation.
 */
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import MailOutline from '@mui/icons-material/MailOutlineRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { TextField } from '@mui/material';
import { type FormEvent, useState } from 'react';
import { accessMessageLength } from '../../../contract/text_lengths.ts';
import { copyText } from '../../device/clipboard.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useDrafts } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { IconTile, InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import { AccessContact, contactForm } from './access_contact.ts';
import styles from './access_review_screen.module.css';

interface AccessReviewScreenProps {
  /** The back-end's explanation of the review, with the protocol number. */
  message: string;
  onRetry: () => void;
}

/**
 * The only screen while the access is under review: the explanation, a form to contact the team, and a retry button.
 */
export function AccessReviewScreen({ message, onRetry }: AccessReviewScreenProps) {
  const tr = useTr();
  const api = useApi();
  const drafts = useDrafts();
  // The initializer runs once per mounted screen. A new controller on each render would forget
  // `sending` and `sent`, and with them the protection against sending twice.
  const [contact] = useState(() => new AccessContact(api, drafts));
  // Also decides the focus: the form takes it when the user has pressed the button, but not when
  // it's shown only because a draft was found.
  const [opened, setOpened] = useState(false);
  // Blocks the retry button as well, because a rebuilt screen gets a new controller that doesn't
  // know of the running request.
  const sending = useSelect(contact, (contact) => contact.sending);
  // Tested before `opened`, which is still true after sending from an opened form and would keep
  // the form on the screen.
  const sent = useSelect(contact, (contact) => contact.sent);
  // The form stays open if it has a draft, because checking the access again rebuilds this screen.
  const hasDraft = useSelect(drafts, (drafts) => drafts.read(contactForm) !== undefined);
  const copy = async () => {
    // Copies the whole message, because the protocol number is only available as part of that
    // text.
    if (!(await copyText(message))) showSnackBar(tr('Não foi possível copiar. Tente novamente.'));
  };

  return (
    <main className={styles.page}>
      <div className={styles.column}>
        <IconTile icon={SupportAgent} size={88} radius={28} iconSize={48} />
        <h1 className={styles.title}>{tr('Acesso indisponível')}</h1>
        <p className={styles.message}>{message}</p>
        {sent ? (
          <p className={styles.received} role="status">
            <CheckCircle />
            {tr('Mensagem recebida. Nossa equipe analisará seu atendimento.')}
          </p>
        ) : opened || hasDraft ? (
          <ContactForm contact={contact} takesFocus={opened} />
        ) : (
          <Button
            className={styles.wide}
            variant="contained"
            startIcon={<MailOutline />}
            onClick={() => setOpened(true)}
          >
            {tr('Falar com o suporte')}
          </Button>
        )}
        <div className={styles.others}>
          <Button onClick={() => void copy()}>{tr('Copiar protocolo')}</Button>
          <Button disabled={sending} onClick={onRetry}>
            {tr('Verificar acesso novamente')}
          </Button>
        </div>
      </div>
    </main>
  );
}

/**
 * Keeps no text of its own: the fields show the draft and write back to it one field at a time, so
 * what the user sees is what `contact.send` reads.
 */
function ContactForm({ contact, takesFocus }: { contact: AccessContact; takesFocus: boolean }) {
  const tr = useTr();
  const drafts = useDrafts();
  // The empty defaults keep both fields controlled from the first render, before a draft exists.
  const { email = '', body = '' } = useSelect(drafts, (drafts) => drafts.read(contactForm)) ?? {};
  const sending = useSelect(contact, (contact) => contact.sending);
  const error = useSelect(contact, (contact) => contact.error);
  const send = (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Not awaited, because a failed request ends up in `contact.error` and is shown in the notice.
    void contact.send();
  };
  // `noValidate` turns off the browser's own check of the e-mail field, so a malformed address
  // still reaches `send` and the back-end's explanation appears in the form.
  return (
    <form className={styles.form} onSubmit={send} noValidate aria-busy={sending}>
      <TextField
        label={tr('E-mail para retorno')}
        value={email}
        onChange={(event) => drafts.write(contactForm, { email: event.target.value })}
        disabled={sending}
        autoFocus={takesFocus}
        slotProps={{ htmlInput: { type: 'email', autoComplete: 'email', enterKeyHint: 'next' } }}
      />
      <CountedField
        label={tr('Como podemos ajudar?')}
        value={body}
        limit={accessMessageLength.max}
        onEdit={(body) => drafts.write(contactForm, { body })}
        disabled={sending}
        multiline
        minRows={3}
        maxRows={5}
      />
      {error && <InfoNotice text={error} error />}
      <Button type="submit" variant="contained" busy={sending} busyLabel={tr('Enviando…')}>
        {tr('Enviar ao suporte')}
      </Button>
    </form>
  );
}
