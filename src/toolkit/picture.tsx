import type { ComponentProps, ReactNode } from 'react';
import { useBrokenPicture } from './broken_picture.ts';

interface PictureProps extends ComponentProps<'img'> {
  /** Shown if there is no picture, or while it can't be loaded. */
  placeholder?: ReactNode;
}

/**
 * A picture that loads again when the network is back. Until then, the placeholder replaces the browser's icon for
 * broken pictures.
 */
export function Picture({ src, alt = '', placeholder = null, ...props }: PictureProps) {
  const [broken, setBroken] = useBrokenPicture();
  if (!src || src === broken) return placeholder;
  return <img src={src} alt={alt} draggable={false} onError={() => setBroken(src)} {...props} />;
}
