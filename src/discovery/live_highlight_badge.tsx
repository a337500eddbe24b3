import { useEffect, useState } from 'react';
import { useTr } from '../i18n/locale.ts';
import { SvipLikeHeart } from '../svip/special_heart.tsx';
import styles from './live_highlight_badge.module.css';

export const highlightExplanation = 'Esta live recebeu o Coração Supremo e está em destaque temporário.';

/** The badge of a live with an active highlight. */
export function LiveHighlightBadge({ className }: { className?: string }) {
  const tr = useTr();
  const explanation = tr(highlightExplanation);
  // Paints the heart when the browser is idle, because it takes longer than the rest of the card.
  const [isPainted, setPainted] = useState(false);
  useEffect(() => {
    const request = requestIdleCallback(() => setPainted(true), { timeout: 1000 });
    return () => cancelIdleCallback(request);
  }, []);
  return (
    <span className={`${styles.badge} ${className ?? ''}`} role="img" aria-label={explanation} title={explanation}>
      {isPainted ? <SvipLikeHeart size={26} crowned /> : <span className={styles.heartPlace} />}
      <span className={styles.text}>{tr('Coração Supremo')}</span>
    </span>
  );
}
