import { useState } from 'react';

/** The gift that only members of a level can send. Renders nothing if the picture is missing. */
export function GiftPicture({ level, className }: { level: number; className?: string }) {
  const [missing, setMissing] = useState<number>();
  if (missing === level) return null;
  return (
    <img
      className={className}
      src={`/assets/orvik/svip/svip-${level}.png`}
      alt=""
      draggable={false}
      onError={() => setMissing(level)}
    />
  );
}
