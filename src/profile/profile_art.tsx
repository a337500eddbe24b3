import { useState } from 'react';

interface ProfileArtProps {
  /** "universe", "wallet", "streamer", "agency", "ranking" or "content". */
  name: string;
  /** Side in pixels, where no class says it. */
  size?: number;
  className?: string;
}

/** One of the packed pictures of the profile. Without it, its place stays empty. */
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
