import Search from '@mui/icons-material/SearchRounded';
import type { ComponentProps, ReactNode } from 'react';
import styles from './search_field.module.css';

interface SearchFieldProps extends ComponentProps<'input'> {
  /** The placeholder and accessible name. */
  hint: string;
  /** Shown at the end of the field. */
  children?: ReactNode;
}

export function SearchField({ hint, className = '', children, ...input }: SearchFieldProps) {
  return (
    <label className={`${styles.field} ${className}`}>
      <Search />
      <input type="search" placeholder={hint} aria-label={hint} autoComplete="off" enterKeyHint="search" {...input} />
      {children}
    </label>
  );
}
