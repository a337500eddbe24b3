import type { ComponentProps, ReactNode } from 'react';
import styles from './icon.module.css';

export type IconProps = ComponentProps<'svg'>;

/** Icons with a direction, or with lines of text in them. They are mirrored in right-to-left languages. */
const turning =
  /^(Arrow(Back|Forward|Outward)|Article|CallSplit|Chat|Chevron|FactCheck|Insights|Logout|NorthEast|OpenInNew|Playlist|QueueMusic|ReceiptLong|Reply|ScreenShare|Send|SpeakerNotes|TrendingUp|Volume)(?!Bubble)/;

/**
 * Creates an icon component that follows `font-size` and the text colour. vite.config.ts makes `@mui/icons-material`
 * use this function instead of Material UI's own. Import icons one by one from that package.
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
