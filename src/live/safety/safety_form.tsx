import { TextField } from '@mui/material';
import { type FormEvent, useEffect, useRef } from 'react';
import { muteDurations } from '../../../contract/request_limits.ts';
import { maxReportLength, moderationReasonLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { reportPromise, reportReasonTexts } from '../../people/report_reasons.ts';
import { Button } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { CountedField } from '../../widgets/counted_field.tsx';
import type { LiveSafety } from './live_safety.ts';
import styles from './safety_form.module.css';

/** Source texts for `tr`. */
const scopes = { room: 'Somente nesta sala', host: 'Em todas as minhas lives' };

/** The form before a report is sent or an action is taken. */
export function SafetyForm({ safety }: { safety: LiveSafety }) {
  const tr = useTr();
  const text = useSelect(safety, (safety) => safety.text);
  const submitting = useSelect(safety, (safety) => safety.submitting);
  const form = useRef<HTMLFormElement>(null);
  // The button that opened this form is gone, and it had the focus.
  useEffect(() => form.current!.focus({ preventScroll: true }), []);

  const isReport = safety.form?.kind === 'report';
  const isMute = safety.form?.kind === 'action' && safety.form.action === 'mute';
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void safety.submit();
  };
  return (
    <form ref={form} className={styles.form} tabIndex={-1} aria-busy={submitting} onSubmit={submit}>
      <p className={styles.explanation}>{tr(explanation(safety))}</p>
      {safety.hasScopes && (
        <Choice
          safety={safety}
          label={tr('Aplicar bloqueio')}
          field="scope"
          options={Object.entries(scopes).map(([key, label]) => [key, tr(label)])}
        />
      )}
      {isReport && (
        <Choice
          safety={safety}
          label={tr('Motivo')}
          field="category"
          options={Object.entries(reportReasonTexts).map(([key, label]) => [key, tr(label)])}
        />
      )}
      {isMute && (
        <Choice
          safety={safety}
          label={tr('Duração')}
          field="durationSeconds"
          options={muteDurations.map((seconds) => [seconds, tr('{0} minutos', [seconds / 60])])}
        />
      )}
      <CountedField
        label={isReport ? tr('Detalhes (opcional)') : tr('Motivo da ação')}
        value={text}
        limit={isReport ? maxReportLength : moderationReasonLength.max}
        onEdit={(text) => safety.edit({ text })}
        disabled={submitting}
        multiline
        minRows={2}
        maxRows={4}
      />
      <div className={styles.buttons}>
        <Button disabled={submitting} onClick={() => safety.cancel()}>
          {tr('Cancelar')}
        </Button>
        <Button type="submit" variant="contained" busy={submitting} busyLabel={tr('Enviando…')}>
          {isReport ? tr('Enviar denúncia') : tr('Confirmar ação')}
        </Button>
      </div>
    </form>
  );
}

function explanation({ form, hasScopes }: LiveSafety): string {
  if (form?.kind === 'report') return reportPromise;
  return hasScopes
    ? 'Escolha se o bloqueio vale para esta sala ou para suas próximas lives.'
    : 'Esta ação vale apenas para esta transmissão. O motivo ficará no histórico de moderação.';
}

interface ChoiceProps<Field extends 'scope' | 'category' | 'durationSeconds'> {
  safety: LiveSafety;
  label: string;
  field: Field;
  /** Pairs of a value and its translated label. */
  options: ReadonlyArray<readonly [LiveSafety[Field] | string, string]>;
}

function Choice<Field extends 'scope' | 'category' | 'durationSeconds'>(props: ChoiceProps<Field>) {
  const { safety, label, field, options } = props;
  const value = useSelect(safety, (safety) => safety[field]);
  const submitting = useSelect(safety, (safety) => safety.submitting);
  const choose = (chosen: string) => {
    const [option] = options.find(([key]) => String(key) === chosen)!;
    safety.edit({ [field]: option });
  };
  return (
    <TextField
      select
      label={label}
      value={value}
      onChange={(event) => choose(event.target.value)}
      disabled={submitting}
      slotProps={{ select: { native: true } }}
    >
      {options.map(([key, label]) => (
        <option key={key} value={key}>
          {label}
        </option>
      ))}
    </TextField>
  );
}
