/*
 * Shows one support ticket as a page: its messages, followed by a form for the reply. A single
 * `TicketWithAgency` holds the state, and the components select values from it and pass the user's
 * input back to it. The page loads the ticket when it is mounted, and sending a reply loads it
 * again, so new messages arrive through the same path.
 */
import Refresh from '@mui/icons-material/RefreshRounded';
import { TextField } from '@mui/material';
import { useEffect, useState } from 'react';
import { agencyTicketReplyLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useDrafts } from '../../scopes.tsx';
import { SessionOnly } from '../../session/session_only.tsx';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { InfoNotice, SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { TicketWithAgency } from './agency_ticket.ts';
import styles from './agency_ticket_page.module.css';

/** The statuses that a user can choose for a ticket. */
const choices = [
  { status: 'open', label: 'Continuar atendimento' },
  { status: 'closed', label: 'Encerrar atendimento' },
  { status: 'escalated', label: 'Pedir análise à administração' },
];

/** Opens the page of a ticket with its messages and a reply field. */
export function openTicket(navigator: PageNavigator, id: string): Promise<unknown> {
  return navigator.push({
    render: () => (
      <SessionOnly>
        <AgencyTicket id={id} />
      </SessionOnly>
    ),
  });
}

/**
 * Keeps the ticket's state object for as long as the page is mounted and chooses between content,
 * retry and spinner.
 */
function AgencyTicket({ id }: { id: string }) {
  const tr = useTr();
  const api = useApi();
  const drafts = useDrafts();
  // The initializer runs once per mount, so re-rendering keeps the same object with its loaded
  // ticket and chosen status. A different `id` would need a new mount.
  const [support] = useState(() => new TicketWithAgency(api, drafts, id));
  // Each successful load assigns a new ticket object, so comparing by identity is enough to notice
  // new messages.
  const ticket = useSelect(support, (support) => support.ticket);
  const error = useSelect(support, (support) => support.error);
  // Leaving the page ends pending loads and drops the listeners. The typed reply survives, because
  // it is stored in the drafts and not in this object.
  useEffect(() => {
    void support.load();
    return () => support.dispose();
  }, [support]);
  // A loaded ticket stays visible when a later load fails, with the error above it. The retry
  // button appears when there is an error and no ticket, and the spinner when there is neither.
  return (
    <BarPage title={tr('Atendimento')}>
      <div className={styles.content}>
        {error !== undefined && <InfoNotice text={error} error />}
        {ticket ? (
          <>
            <h2 className={styles.subject} dir="auto">
              {ticket.subject}
            </h2>
            <div className={styles.messages} role="log">
              {ticket.messages.map(({ author, text }, index) => (
                <SurfaceCard key={index} className={styles.message}>
                  <strong>{author}</strong>
                  <p dir="auto">{text}</p>
                </SurfaceCard>
              ))}
            </div>
            <Reply support={support} />
          </>
        ) : error !== undefined ? (
          <Button variant="outlined" startIcon={<Refresh />} onClick={() => void support.load()}>
            {tr('Tentar novamente')}
          </Button>
        ) : (
          <LoadingSpinner />
        )}
      </div>
    </BarPage>
  );
}

/**
 * Mounted once a ticket is loaded, which `send` requires: it takes the version and the number of
 * known messages from it.
 */
function Reply({ support }: { support: TicketWithAgency }) {
  const tr = useTr();
  const reply = useSelect(support, (support) => support.reply);
  // Follows the ticket's own status until the user picks another. After a successful reply the
  // choice is cleared, and after a failed one it is kept for the next attempt.
  const status = useSelect(support, (support) => support.status);
  const busy = useSelect(support, (support) => support.busy);
  return (
    <form
      className={styles.reply}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a new document.
        event.preventDefault();
        // `send` handles its own failures, so the promise can be dropped. It returns without a
        // request while another reply is being sent or when the trimmed text is shorter than the
        // minimum.
        void support.send();
      }}
    >
      <CountedField
        label={tr('Sua resposta')}
        value={reply}
        limit={agencyTicketReplyLength.max}
        onEdit={(text) => support.writeReply(text)}
        multiline
        minRows={3}
        maxRows={6}
        // `readOnly` instead of `disabled`, which would close the keyboard of a phone.
        slotProps={{ htmlInput: { readOnly: busy } }}
      />
      <TextField
        select
        label={tr('Atendimento')}
        value={status}
        disabled={busy}
        onChange={(event) => support.chooseStatus(event.target.value)}
        slotProps={{ select: { native: true } }}
      >
        {choices.map((choice) => (
          <option key={choice.status} value={choice.status}>
            {tr(choice.label)}
          </option>
        ))}
      </TextField>
      <Button type="submit" variant="contained" busy={busy} busyLabel={tr('Enviando…')}>
        {tr('Enviar resposta')}
      </Button>
    </form>
  );
}
