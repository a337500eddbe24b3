import type { ComponentProps, ReactNode } from 'react';
import styles from './icon.module.css';

export type IconProps = ComponentProps<'svg'>;

/**
 * Draws a glyph, as large as `font-size` says and in the colour of the text. Icons are imported one by one from
 * `@mui/icons-material`: vite.config.ts lets that package make them with this instead of Material's own component.
 */
export function createSvgIcon(glyph: ReactNode) {
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each glyph, when its module is loaded
  return function Icon({ className = '', ...props }: IconProps) {
    return (
      <svg className={`${styles.icon} ${className}`} viewBox="0 0 24 24" aria-hidden {...props}>
        {glyph}
      </svg>
    );
  };
}
