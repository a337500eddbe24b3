import { TextField } from '@mui/material';
import { maxMigrationPlanLength, maxPlatformNameLength } from '../../../contract/text_lengths.ts';
import { useTr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { ChipSet } from '../../widgets/choice.tsx';
import { CountedField } from '../../widgets/counted_field.tsx';
import { type AgencyForm, linesOf, maxReferencesLength, otherPlatform } from './founding_form.ts';
import styles from './founding_form_screen.module.css';

const platforms = ['TikTok', 'YouTube', 'Bigo Live', 'Kwai', otherPlatform];

/** The fields for an agency that already works on other platforms. */
export function ExperienceFields({ form }: { form: AgencyForm }) {
  const tr = useTr();
  const fields = useSelect(form, (form) => form.fields, sameShallow);
  const problems = useSelect(form, (form) => form.problems);
  const disabled = useSelect(form, (form) => form.submitting);
  const chosen = linesOf(fields.platforms);
  const number = (field: 'yearsOperating' | 'streamerCount', label: string, help?: string) => {
    const problem = problems[field];
    return (
      <TextField
        label={label}
        value={fields[field]}
        error={problem !== undefined}
        helperText={problem === undefined ? help : <span role="alert">{problem}</span>}
        onChange={(event) => form.edit(field, plainDigits(event.target.value))}
        disabled={disabled}
        slotProps={{ htmlInput: { inputMode: 'numeric', autoComplete: 'off', enterKeyHint: 'next' } }}
      />
    );
  };
  return (
    <>
      <hr className={styles.divider} />
      <div className={styles.platforms}>
        <h2>{tr('Sua experiência')}</h2>
        <p className={styles.muted}>{tr('Onde sua agência atua?')}</p>
        <ChipSet
          label={tr('Onde sua agência atua?')}
          options={[...new Set([...platforms, ...chosen])].map((platform) => [
            platform,
            platform === otherPlatform ? tr('Outra') : platform,
          ])}
          chosen={chosen}
          disabled={disabled}
          onToggle={(platform) => form.togglePlatform(platform)}
        />
      </div>
      {chosen.includes(otherPlatform) && (
        <CountedField
          label={tr('Outra plataforma')}
          value={fields.otherPlatform}
          limit={maxPlatformNameLength}
          problem={problems.otherPlatform}
          onEdit={(text) => form.edit('otherPlatform', text)}
          disabled={disabled}
          slotProps={{ htmlInput: { enterKeyHint: 'next' } }}
        />
      )}
      {number('yearsOperating', tr('Anos de atividade'), tr('Use 0 se sua agência tem menos de um ano.'))}
      {number('streamerCount', tr('Quantidade atual de criadores'))}
      <CountedField
        label={tr('Referências públicas')}
        help={tr('Um link HTTPS por linha. Não inclua documentos ou dados privados.')}
        value={fields.references}
        limit={maxReferencesLength}
        problem={problems.references}
        onEdit={(text) => form.edit('references', text)}
        disabled={disabled}
        multiline
        minRows={2}
        maxRows={5}
        slotProps={{ htmlInput: { inputMode: 'url', autoCapitalize: 'off', spellCheck: false } }}
      />
      <CountedField
        label={tr('Plano de migração (opcional)')}
        placeholder={tr('Como sua equipe pretende começar no Orvik?')}
        value={fields.migrationPlan}
        limit={maxMigrationPlanLength}
        onEdit={(text) => form.edit('migrationPlan', text)}
        disabled={disabled}
        multiline
        minRows={3}
        maxRows={5}
      />
    </>
  );
}
