/*
 * Shows the form for a report and sends it for the controller's live and target. The form goes
 * from writing to sending and then to sent, or back to writing with an error. It can be closed
 * from outside while a request is running, so the outcome has two places: the form while its route
 * is active, and otherwise a snack bar, which can also offer a retry.
 */
import { DialogActions, DialogContent, DialogTitle, TextField } from '@mui/material';
import { useState } from 'react';
import { failureText } from '../../data/api_failure.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import {
  defaultReportReason,
  reportLive,
  reportPromise,
  reportReasonTexts,
  reportReceived,
} from '../../people/report_reasons.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { type StackRoute, usePopGuard } from '../../toolkit/navigator.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import styles from './card_report.module.css';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';

const maxDescriptionLength = 1500;

interface CardReportProps {
  controller: LiveProfileCardController;
  route: StackRoute;
}

/** The form for reporting the user on the card to the moderators. */
export function CardReport({ controller, route }: CardReportProps) {
  const tr = useTr();
  const [category, setCategory] = useState(defaultReportReason);
  const [description, setDescription] = useState('');
  // There is no state for a failure: the form returns to 'writing' with `error` set, and category
  // and description keep what the user entered.
  const [state, setState] = useState<'writing' | 'sending' | 'sent'>('writing');
  const [error, setError] = useState<string>();
  const sending = state === 'sending';
  // Together with the disabled fields and buttons, this keeps the user in the form while the
  // report is being sent.
  usePopGuard(!sending);

  // Each render has its own `send`, which holds that render's category and description. A retry
  // from the snack bar therefore sends the same report again, although the form is gone.
  const send = async () => {
    const { api, liveId, targetId } = controller;
    const showOutcome = outcomeSnackBar(api);
    // Taken before the request, so that it stands for the session that sent the report. The snack
    // bar may outlive that session; a retry pressed after a change of session does nothing.
    const isSameSession = api.watchSession();
    setState('sending');
    setError(undefined);
    try {
      await reportLive(api, liveId, { category, description, targetId });
      setState('sent');
      // With the form gone, nobody sees its 'sent' state, so the snack bar confirms the report
      // instead.
      if (!route.isActive) showOutcome(tr(reportReceived));
    } catch (error) {
      const reason = failureText(error, tr('Não foi possível concluir a solicitação.'));
      setError(reason);
      setState('writing');
      // The form has closed with its live, so the snack bar offers the retry.
      const again = { label: tr('Tentar novamente'), onPress: () => void (isSameSession() && send()) };
      // A final refusal gets no retry button, since sending the same report again wouldn't help.
      if (!route.isActive) showOutcome(reason, { action: isFinalRefusal(error) ? undefined : again });
    }
  };

  // Once the report is sent, its confirmation replaces the fields and the send button disappears,
  // so the same form can't send it twice. The remaining button then reads as an acknowledgement
  // instead of a cancellation.
  return (
    <>
      <DialogTitle>{tr('Denunciar')}</DialogTitle>
      <DialogContent className={styles.content}>
        {state === 'sent' ? (
          <p role="status">{tr(reportReceived)}</p>
        ) : (
          <>
            <p>{tr(reportPromise)}</p>
            <TextField
              select
              label={tr('Motivo')}
              value={category}
              onChange={(event) => setCategory(event.target.value)}
              disabled={sending}
              slotProps={{ select: { native: true } }}
            >
              {Object.entries(reportReasonTexts).map(([key, label]) => (
                <option key={key} value={key}>
                  {tr(label)}
                </option>
              ))}
            </TextField>
            <CountedField
              label={tr('Descrição')}
              value={description}
              limit={maxDescriptionLength}
              onEdit={setDescription}
              disabled={sending}
              multiline
              minRows={2}
              maxRows={4}
            />
            {error !== undefined && (
              <p className={styles.error} role="alert">
                <Retranslated text={error} />
              </p>
            )}
          </>
        )}
      </DialogContent>
      <DialogActions>
        <Button disabled={sending} onClick={() => route.close()}>
          {state === 'sent' ? tr('Entendi') : tr('Cancelar')}
        </Button>
        {state !== 'sent' && (
          <Button variant="contained" busy={sending} onClick={() => void send()}>
            {tr('Enviar denúncia')}
          </Button>
        )}
      </DialogActions>
    </>
  );
}
