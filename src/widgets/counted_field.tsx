import { TextField, type TextFieldProps } from '@mui/material';
import { Retranslated } from '../i18n/retranslated.tsx';
import styles from './counted_field.module.css';

type CountedFieldProps = Omit<TextFieldProps, 'value' | 'onChange' | 'error' | 'helperText'> & {
  value: string;
  /** The maximum length. The current length is shown below the field. */
  limit: number;
  onEdit: (value: string) => void;
  /** Measures the length as the back-end does, where that isn't `text.length`. */
  measure?: (value: string) => number;
  /** The validation error, already translated. */
  problem?: string;
  /** A hint, already translated. Replaced by `problem`. */
  help?: string;
};

/** A text field that shows its length and its limit. */
export function CountedField({
  value,
  limit,
  onEdit,
  measure = (text) => text.length,
  problem,
  help,
  slotProps,
  ...field
}: CountedFieldProps) {
  const length = measure(value);
  return (
    <TextField
      {...field}
      value={value}
      onChange={(event) => onEdit(event.target.value)}
      error={problem !== undefined}
      helperText={
        <>
          <span role={problem && 'alert'}>
            <Retranslated text={problem ?? help} />
          </span>
          <span className={styles.count} aria-hidden>
            {length}/{limit}
          </span>
        </>
      }
      slotProps={{
        ...slotProps,
        htmlInput: { maxLength: limit + value.length - length, ...slotProps?.htmlInput },
        formHelperText: { className: styles.below },
      }}
    />
  );
}
