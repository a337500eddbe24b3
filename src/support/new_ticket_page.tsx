import { TextField } from '@mui/material';
import { type FormEvent, useRef, useState } from 'react';
import { ticketSubjectLength, ticketTextLength } from '../../contract/text_lengths.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi, useDrafts } from '../scopes.tsx';
import { isShownOnPage, useShownOnPage } from '../session/outcome_snack_bar.ts';
import { Button } from '../toolkit/button.tsx';
import { useRoute } from '../toolkit/navigator.tsx';
import { sameShallow, useSelect } from '../toolkit/use_select.ts';
import { BarPage } from '../widgets/bar_page.tsx';
import { InfoNotice } from '../widgets/cards_and_notices.tsx';
import { CountedField } from '../widgets/counted_field.tsx';
import { NewTicket } from './new_ticket.ts';
import styles from './new_ticket_page.module.css';
import { departments } from './ticket_topics.ts';

interface SupportCreatePageProps {
  /** Set when the question is about an entry of the wallet's statement. */
  statementReference?: string;
  /** Called when the ticket has been created, even if the user has left the page. */
  onCreated?: () => void;
}

/** Creates a ticket. The page's result is the ticket's id, or `undefined` if the user leaves. */
export function SupportCreatePage({ statementReference, onCreated }: SupportCreatePageProps) {
  const tr = useTr();
  const api = useApi();
  const drafts = useDrafts();
  const route = useRoute();
  const form = useRef<HTMLFormElement>(null);
  const [ticket] = useState(() => new NewTicket(api, drafts, statementReference));
  useShownOnPage(ticket);
  const fields = useSelect(ticket, (ticket) => ticket.fields, sameShallow);
  const problems = useSelect(ticket, (ticket) => ticket.problems);
  const sending = useSelect(ticket, (ticket) => ticket.sending);
  const error = useSelect(ticket, (ticket) => ticket.error);

  const send = async (event: FormEvent) => {
    event.preventDefault();
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    const id = await ticket.send();
    if (id !== undefined) {
      onCreated?.();
      // If another page is open by now, return no id: the caller would open the ticket over it.
      route.close(isShownOnPage(ticket) ? id : undefined);
    } else form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus();
  };

  return (
    <BarPage title={tr('Abrir chamado')}>
      <form ref={form} className={styles.form} onSubmit={(event) => void send(event)} noValidate aria-busy={sending}>
        <div>
          <h2 className={styles.title}>{tr('Conte o que aconteceu.')}</h2>
          <p className={styles.advice}>
            {tr(
              'Inclua os passos para reproduzir o problema. Não envie senhas, códigos de autenticação ou dados de cartão.',
            )}
          </p>
        </div>
        <TextField
          select
          label={tr('Assunto')}
          value={fields.department}
          onChange={(event) => ticket.edit('department', event.target.value)}
          disabled={sending}
          slotProps={{ select: { native: true } }}
        >
          {departments.map(({ id, label }) => (
            <option key={id} value={id}>
              {tr(label)}
            </option>
          ))}
        </TextField>
        <CountedField
          label={tr('Título do chamado')}
          value={fields.subject}
          limit={ticketSubjectLength.max}
          problem={problems.subject}
          onEdit={(text) => ticket.edit('subject', text)}
          disabled={sending}
          slotProps={{ htmlInput: { enterKeyHint: 'next' } }}
        />
        <CountedField
          label={tr('Como podemos ajudar?')}
          value={fields.body}
          limit={ticketTextLength.max}
          problem={problems.body}
          onEdit={(text) => ticket.edit('body', text)}
          disabled={sending}
          multiline
          minRows={4}
          maxRows={8}
        />
        {error !== undefined && <InfoNotice text={error} error />}
        <Button type="submit" variant="contained" busy={sending} busyLabel={tr('Enviar chamado')}>
          {tr('Enviar chamado')}
        </Button>
      </form>
    </BarPage>
  );
}
