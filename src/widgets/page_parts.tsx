import { type ReactNode, useCallback } from 'react';
import { useMediaQuery } from '../toolkit/media_queries.ts';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import styles from './page_parts.module.css';

const compactScreen = matchMedia('(width < 600px)');

/**
 * The breakpoint of phones: true on screens narrower than 600 pixels. Use `@media (width < 600px)` instead where CSS is
 * enough.
 */
export function useCompactLayout(): boolean {
  return useMediaQuery(compactScreen);
}

export function AdaptiveGap({ size }: { size: number }) {
  return <div className={styles.gap} style={{ '--size': `${size}px` } as React.CSSProperties} />;
}

/**
 * Returns a function that goes back. This works after a deep link too: the page's parent from the route table is below
 * it.
 */
export function useOrvikBack(): () => void {
  const navigator = useNavigator();
  return useCallback(() => void navigator.maybePop(), [navigator]);
}

/** Animates the content of a shell page into place, while header and tabs stay. */
export function OrvikContentTransition({ children }: { children: ReactNode }) {
  const route = useRoute();
  return <div className={route.isFirst ? styles.content : `${styles.content} ${styles.rising}`}>{children}</div>;
}
