import Search from '@mui/icons-material/SearchRounded';
import type { ComponentProps, ReactNode } from 'react';
import styles from './search_field.module.css';

interface SearchFieldProps extends ComponentProps<'input'> {
  /** Stands in the empty field and names it. */
  hint: string;
  /** Stands at its end. */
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
