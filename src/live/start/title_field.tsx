import { TextField, type TextFieldProps } from '@mui/material';
import { liveTitleLength } from '../../../contract/text_lengths.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { CountedField } from '../../widgets/counted_field.tsx';
import type { LivePreparation } from './live_preparation.ts';

const keyboard = { autoCapitalize: 'sentences', autoComplete: 'off', enterKeyHint: 'done' } as const;

type TitleFieldProps = Pick<TextFieldProps, 'label' | 'placeholder' | 'disabled'> & {
  preparation: LivePreparation;
  /** Shows the number of characters and the maximum. */
  counted?: boolean;
};

/** The field for the title of the new live. */
export function TitleField({ preparation, counted, ...field }: TitleFieldProps) {
  const title = useSelect(preparation, (preparation) => preparation.title);
  const problem = useSelect(preparation, (preparation) => preparation.problems.title);
  const edit = (text: string) => preparation.editTitle(text);
  if (counted) {
    return (
      <CountedField
        {...field}
        value={title}
        limit={liveTitleLength.max}
        problem={problem}
        onEdit={edit}
        slotProps={{ htmlInput: keyboard }}
      />
    );
  }
  return (
    <TextField
      {...field}
      value={title}
      onChange={(event) => edit(event.target.value)}
      error={problem !== undefined}
      helperText={
        problem && (
          <span role="alert">
            <Retranslated text={problem} />
          </span>
        )
      }
      slotProps={{ htmlInput: { ...keyboard, maxLength: liveTitleLength.max } }}
    />
  );
}
