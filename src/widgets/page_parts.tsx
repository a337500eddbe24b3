import { type ReactNode, useCallback } from 'react';
import { useMediaQuery } from '../toolkit/media_queries.ts';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import styles from './page_parts.module.css';

const compactScreen = matchMedia('(width < 600px)');

/** True on screens narrower than 600. Where CSS can decide, use `@media (width < 600px)` instead. */
export function useCompactLayout(): boolean {
  return useMediaQuery(compactScreen);
}

/** A vertical gap that shrinks on compact screens. */
export function AdaptiveGap({ size }: { size: number }) {
  return <div className={styles.gap} style={{ '--size': `${size}px` } as React.CSSProperties} />;
}

/** Goes back. A page that was opened by its address has its parent, as the route table names it, below it. */
export function useOrvikBack(): () => void {
  const navigator = useNavigator();
  return useCallback(() => void navigator.maybePop(), [navigator]);
}

/** The content of a shell page rises into place while header and tabs stand still. */
export function OrvikContentTransition({ children }: { children: ReactNode }) {
  const route = useRoute();
  return <div className={route.isFirst ? styles.content : `${styles.content} ${styles.rising}`}>{children}</div>;
}
