import { useTr } from '../i18n/locale.ts';
import { SvipLikeHeart } from '../live/likes/like_heart.tsx';
import styles from './live_highlight_badge.module.css';

export const highlightExplanation = 'Esta live recebeu o Coração Supremo e está em destaque temporário.';

/** Marks a live whose highlight is active. */
export function LiveHighlightBadge({ className }: { className?: string }) {
  const tr = useTr();
  const explanation = tr(highlightExplanation);
  return (
    <span className={`${styles.badge} ${className ?? ''}`} role="img" aria-label={explanation} title={explanation}>
      <SvipLikeHeart size={26} crowned phase={0} />
      <span className={styles.text}>{tr('Coração Supremo')}</span>
    </span>
  );
}
