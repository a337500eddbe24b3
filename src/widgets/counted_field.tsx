import { TextField, type TextFieldProps } from '@mui/material';
import { Retold } from '../i18n/retold.tsx';
import styles from './counted_field.module.css';

type CountedFieldProps = Omit<TextFieldProps, 'value' | 'onChange' | 'error' | 'helperText'> & {
  value: string;
  /** The most characters that fit; how many there are stands below the field. */
  limit: number;
  onEdit: (value: string) => void;
  /** How the back-end counts, where it counts otherwise than the browser. */
  measure?: (value: string) => number;
  /** What is wrong with the text, translated. */
  problem?: string;
  /** What to write there, translated; a problem takes its place. */
  help?: string;
};

/** A text field with a length limit that can be seen coming. */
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
            <Retold text={problem ?? help} />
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
