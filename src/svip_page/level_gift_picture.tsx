import { Picture } from '../toolkit/picture.tsx';

/** The gift that only members of a level can send. Renders nothing if the picture is missing. */
export function GiftPicture({ level, className }: { level: number; className?: string }) {
  return <Picture className={className} src={`/assets/orvik/svip/svip-${level}.png`} />;
}
