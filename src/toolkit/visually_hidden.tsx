import type { ComponentProps } from 'react';
import styles from './visually_hidden.module.css';

/** Text for screen readers only. Use it for what others see from colours, positions and pictures. */
export function VisuallyHidden(props: ComponentProps<'span'>) {
  return <span className={styles.spoken} {...props} />;
}
