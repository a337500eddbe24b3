import { Picture } from '../toolkit/picture.tsx';

interface ProfileArtProps {
  /** "universe", "wallet", "streamer", "agency", "ranking" or "content". */
  name: string;
  /** The side length in pixels, unless a class sets it. */
  size?: number;
  className?: string;
}

/** A built-in picture of the profile page. If it can't be loaded, its space stays empty. */
export function ProfileArt({ name, size, className }: ProfileArtProps) {
  const place = { flex: 'none', width: size, height: size, objectFit: 'contain' } as const;
  return (
    <Picture
      src={`/assets/orvik/profile/${name}.webp`}
      className={className}
      style={place}
      placeholder={<span className={className} style={place} />}
    />
  );
}
