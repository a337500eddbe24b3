import type { ComponentProps, ReactNode } from 'react';
import styles from './icon.module.css';

export type IconProps = ComponentProps<'svg'>;

/** Glyphs that point along the line, or show lines of text: they turn with the direction of reading. */
const turning =
  /^(Arrow(Back|Forward|Outward)|Article|CallSplit|Chat|Chevron|FactCheck|Insights|Logout|NorthEast|OpenInNew|Playlist|QueueMusic|ReceiptLong|Reply|ScreenShare|Send|SpeakerNotes|TrendingUp|Volume)(?!Bubble)/;

/**
 * Draws a glyph, as large as `font-size` says and in the colour of the text. Icons are imported one by one from
 * `@mui/icons-material`: vite.config.ts lets that package make them with this instead of Material's own component.
 */
export function createSvgIcon(glyph: ReactNode, name: string) {
  const look = turning.test(name) ? `${styles.icon} ${styles.turning}` : styles.icon;
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each glyph, when its module is loaded
  return function Icon({ className = '', ...props }: IconProps) {
    return (
      <svg className={`${look} ${className}`} viewBox="0 0 24 24" aria-hidden {...props}>
        {glyph}
      </svg>
    );
  };
}
