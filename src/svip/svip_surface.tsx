import type { CSSProperties, ReactNode } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { jsonInt, jsonMap } from '../data/json.ts';
import { useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_surface.module.css';

interface SvipSurfaceProps {
  api: OrvikApi;
  userId: string;
  /** The privilege that gives this surface its rim. */
  benefit: 'privateBubble' | 'invitationCard' | 'profileCard';
  /** Of its corners, in pixels. */
  radius?: number;
  children: ReactNode;
}

/** A card with a rim in the colours of its owner's style; without that privilege, just what is on it. */
export function SvipSurface({ api, userId, benefit, radius, children }: SvipSurfaceProps) {
  const { styleLevel, benefits } = useSvipDecoration(api, userId);
  const level = jsonInt(styleLevel);
  if (level === 0 || jsonMap(benefits)[benefit] !== true) return children;
  return (
    <SvipSurfaceArt level={level} radius={radius}>
      {children}
    </SvipSurfaceArt>
  );
}

export function SvipSurfaceArt({
  level,
  radius = 18,
  children,
}: {
  level: number;
  radius?: number;
  children: ReactNode;
}) {
  return (
    <div
      className={styles.rim}
      style={{ '--level': levelLook(level).color, '--radius': `${radius}px` } as CSSProperties}
    >
      <div className={styles.surface}>{children}</div>
    </div>
  );
}
