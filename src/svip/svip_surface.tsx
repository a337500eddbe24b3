import type { CSSProperties, ReactNode } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { type SvipDecoration, useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_surface.module.css';

interface SvipSurfaceProps {
  api: OrvikApi;
  userId: string;
  /** The benefit that gives this surface its border. */
  benefit: Surface;
  /** The corner radius in pixels. */
  radius?: number;
  children: ReactNode;
}

type Surface = 'privateBubble' | 'invitationCard' | 'profileCard';

/** Returns the border of a surface in the colours of the user's style, for components that draw it themselves. */
export function rimOf({ styleLevel = 0, benefits }: SvipDecoration, benefit: Surface): string | undefined {
  return styleLevel > 0 && benefits?.[benefit] ? levelRim(styleLevel) : undefined;
}

function levelRim(level: number): string {
  const { color } = levelLook(level);
  return `linear-gradient(to right, ${color}e6, ${color}1a, ${color}b3)`;
}

/** A surface with a border in the colours of its owner's style. Without that benefit, only its content. */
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
