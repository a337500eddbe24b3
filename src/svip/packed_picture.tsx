import { type CSSProperties, useState } from 'react';

interface PackedPictureProps {
  address: string;
  className?: string;
  style?: CSSProperties;
}

/** Still art that is packed with the app. Where it can't be loaded there is nothing, not the sign of a broken picture. */
export function PackedPicture({ address, ...look }: PackedPictureProps) {
  const [missing, setMissing] = useState<string>();
  if (missing === address) return null;
  return <img src={address} alt="" draggable={false} onError={() => setMissing(address)} {...look} />;
}
