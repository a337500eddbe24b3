/*
 * Collects the subject and text of a question and closes once they pass validation. The dialog
 * sends nothing itself: it edits the shared `AgencyRequest`, and its result tells the caller
 * whether to go on. Since each edit is written to the drafts, cancelling keeps what was typed.
 */
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { type FormEvent, useRef } from 'react';
import { agencyTicketSubjectLength, agencyTicketTextLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { CountedField } from '../../widgets/counted_field.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import type { AgencyRequest } from './new_agency_ticket.ts';
import styles from './new_agency_ticket_dialog.module.css';

/** Opens the form for a question to the agency. Closes with true when the fields are valid. */
export function writeToAgency(navigator: PageNavigator, request: AgencyRequest): Promise<boolean | undefined> {
  // The caller should treat `undefined` like false, because the dialog can end without a result.
  return showOrvikDialog<boolean>(
    navigator,
    (route) => <RequestForm request={request} onClose={(ready) => route.close(ready)} />,
    { width: 520 },
  );
}

function RequestForm({ request, onClose }: { request: AgencyRequest; onClose: (ready: boolean) => void }) {
  const tr = useTr();
  const form = useRef<HTMLFormElement>(null);
  // The `fields` getter builds a new object on each read, so identity would report a change every
  // time. The shallow comparison looks at the subject and the text instead.
  const fields = useSelect(request, (request) => request.fields, sameShallow);
  // `check` and `edit` replace this object instead of changing it, so the default comparison
  // notices new errors.
  const problems = useSelect(request, (request) => request.problems);
  const send = (event: FormEvent) => {
    event.preventDefault();
    // A failed check stores the errors and notifies, but the fields are marked invalid only after
    // rendering. Waiting for a frame lets the query find them, and it focuses the first in
    // document order: the subject if both are wrong.
    if (request.check()) onClose(true);
    else requestAnimationFrame(() => form.current?.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus());
  };
  // `noValidate` turns off the browser's own checks, so that `send` runs on each submit and the
  // errors come from `check`.
  return (
    <form ref={form} onSubmit={send} noValidate>
      <DialogTitle>{tr('Falar com a agência')}</DialogTitle>
      <DialogContent className={styles.fields}>
        <CountedField
          label={tr('Assunto')}
          value={fields.subject}
          limit={agencyTicketSubjectLength.max}
          problem={problems.subject}
          onEdit={(text) => request.edit('subject', text)}
          slotProps={{ htmlInput: { enterKeyHint: 'next' } }}
        />
        <CountedField
          label={tr('Como podemos ajudar?')}
          value={fields.text}
          limit={agencyTicketTextLength.max}
          problem={problems.text}
          onEdit={(text) => request.edit('text', text)}
          multiline
          minRows={3}
          maxRows={6}
        />
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onClose(false)}>{tr('Cancelar')}</Button>
        <Button type="submit" variant="contained">
          {tr('Enviar')}
        </Button>
      </DialogActions>
    </form>
  );
}
