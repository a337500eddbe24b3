import type { CSSProperties, ReactNode } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonInt, jsonMap } from '../data/json.ts';
import { useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_surface.module.css';

interface SvipSurfaceProps {
  api: OrvikApi;
  userId: string;
  /** The privilege that gives this surface its rim. */
  benefit: Surface;
  /** Of its corners, in pixels. */
  radius?: number;
  children: ReactNode;
}

type Surface = 'privateBubble' | 'invitationCard' | 'profileCard';

/** The colours of the rim that somebody's style gives to a surface, for those that draw it by themselves. */
export function rimOf({ styleLevel, benefits }: JsonMap, benefit: Surface): string | undefined {
  const level = jsonInt(styleLevel);
  return level > 0 && jsonMap(benefits)[benefit] === true ? levelRim(level) : undefined;
}

function levelRim(level: number): string {
  const { color } = levelLook(level);
  return `linear-gradient(to right, ${color}e6, ${color}1a, ${color}b3)`;
}

/** A card with a rim in the colours of its owner's style; without that privilege, just what is on it. */
export function SvipSurface({ api, userId, benefit, radius, children }: SvipSurfaceProps) {
  const rim = rimOf(useSvipDecoration(api, userId), benefit);
  if (rim === undefined) return children;
  return (
    <Rim rim={rim} radius={radius}>
      {children}
    </Rim>
  );
}

interface RimProps {
  radius?: number;
  children: ReactNode;
}

export function SvipSurfaceArt({ level, ...card }: RimProps & { level: number }) {
  return <Rim rim={levelRim(level)} {...card} />;
}

function Rim({ rim, radius = 18, children }: RimProps & { rim: string }) {
  return (
    <div className={styles.rim} style={{ background: rim, '--radius': `${radius}px` } as CSSProperties}>
      <div className={styles.surface}>{children}</div>
    </div>
  );
}
