import { useState } from 'react';

interface ProfileArtProps {
  /** "universe", "wallet", "streamer", "agency", "ranking" or "content". */
  name: string;
  /** The side length in pixels, unless a class sets it. */
  size?: number;
  className?: string;
}

/** A built-in picture of the profile page. If it can't be loaded, its space stays empty. */
export function ProfileArt({ name, size, className }: ProfileArtProps) {
  const [missing, setMissing] = useState(false);
  const place = { flex: 'none', width: size, height: size, objectFit: 'contain' } as const;
  if (missing) return <span className={className} style={place} />;
  return (
    <img
      src={`/assets/orvik/profile/${name}.webp`}
      alt=""
      draggable={false}
      className={className}
      style={place}
      onError={() => setMissing(true)}
    />
  );
}
