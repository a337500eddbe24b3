import type { ComponentProps } from 'react';
import styles from './visually_hidden.module.css';

/** Words for whoever can't see the screen: what others read off colours, places and pictures. */
export function VisuallyHidden(props: ComponentProps<'span'>) {
  return <span className={styles.spoken} {...props} />;
}
