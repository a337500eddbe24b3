import type { CSSProperties } from 'react';
import { useBrokenPicture } from '../toolkit/broken_picture.ts';

interface PackedPictureProps {
  address: string;
  className?: string;
  style?: CSSProperties;
}

/**
 * A picture that is part of the app. If it can't be loaded, nothing is shown instead of the browser's icon for broken
 * pictures.
 */
export function PackedPicture({ address, ...look }: PackedPictureProps) {
  const [missing, setMissing] = useBrokenPicture();
  if (missing === address) return null;
  return <img src={address} alt="" draggable={false} onError={() => setMissing(address)} {...look} />;
}
