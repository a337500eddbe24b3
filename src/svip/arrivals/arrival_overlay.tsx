import DirectionsCar from '@mui/icons-material/DirectionsCarRounded';
import { type CSSProperties, useEffect, useState } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import { useTr } from '../../i18n/locale.ts';
import { readLevelAndBenefits } from '../../people/outfit.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { PaintedCover } from '../../toolkit/painting.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { membershipOf } from '../decoration.ts';
import { levelLook } from '../level_looks.ts';
import { SvipPortrait } from '../svip_portrait.tsx';
import styles from './arrival_overlay.module.css';
import { type SvipArrival, type SvipArrivalQueue, shownFor } from './arrival_queue.ts';

interface SvipArrivalOverlayProps {
  queue: SvipArrivalQueue;
  api: OrvikApi;
  /** Sets the overlay's position in its parent. */
  className?: string;
  hidden?: boolean;
}

/** The picture of the car for a level's entrance. */
export const svipCarAsset = (level: number): string =>
  `/assets/orvik/svip/arrival-${Math.min(Math.max(level, 1), 10)}.png`;

/**
 * Shows a member entering the live: their car drives through the picture with their name below it. Doesn't block taps.
 */
export function SvipArrivalOverlay({ queue, api, className = '', hidden = false }: SvipArrivalOverlayProps) {
  const tr = useTr();
  const arrival = useSelect(queue, (queue) => queue.current);
  useEffect(() => {
    // Disabled in the background, so that the user doesn't find a queue of entrances on returning.
    const follow = () => queue.setEnabled(appLifecycle.state === 'resumed');
    follow();
    return appLifecycle.subscribe(follow);
  }, [queue]);
  return (
    <div className={`${styles.place} ${className}`} role="status">
      {arrival && !hidden && (
        <>
          <span className={styles.spoken}>
            {memberLevel(arrival) > 0 && `SVIP ${memberLevel(arrival)}. `}
            {arrival.user.name}. {tr('Entrou na sala')}
          </span>
          <SvipArrivalAnimation key={arrival.id} arrival={arrival} api={api} />
        </>
      )}
    </div>
  );
}

/**
 * Returns the user's own level. An entrance can also be bought, so its level may differ from the user's, who may not be
 * a member at all.
 */
function memberLevel({ user, level }: SvipArrival): number {
  return user.isOutfitKnown ? membershipOf(readLevelAndBenefits(user.outfit?.json.svip)).level : level;
}

function SvipArrivalAnimation({ arrival, api }: { arrival: SvipArrival; api: OrvikApi }) {
  const tr = useTr();
  const { level, user } = arrival;
  const ownLevel = memberLevel(arrival);
  const bannerLevel = ownLevel || level;
  const { entrance } = levelLook(level);
  const { color } = levelLook(bannerLevel);
  const [hasCar, setHasCar] = useState(true);
  const [hasFace, setHasFace] = useState(user.avatarUrl !== undefined);
  return (
    <div
      className={styles.room}
      aria-hidden
      style={{ '--level': color, '--shown-for': `${shownFor}ms` } as CSSProperties}
    >
      <div className={styles.arrival}>
        <div className={styles.scene}>
          {hasCar ? (
            <span className={styles.car}>
              {entrance && <PaintedCover painter={entrance} clock={shownFor} />}
              <img src={svipCarAsset(level)} alt="" draggable={false} onError={() => setHasCar(false)} />
            </span>
          ) : (
            <DirectionsCar className={styles.noCar} />
          )}
        </div>
        <div className={styles.banner}>
          <span className={styles.portrait}>
            <SvipPortrait level={bannerLevel} size={40} animate={false}>
              {hasFace && user.avatarUrl ? (
                <img src={api.mediaUrl(user.avatarUrl)} alt="" draggable={false} onError={() => setHasFace(false)} />
              ) : (
                <span className={styles.initials}>
                  <span>{user.initials}</span>
                </span>
              )}
            </SvipPortrait>
          </span>
          <span className={styles.texts}>
            <span className={styles.who}>
              <bdi className={styles.name}>{user.name}</bdi>
              {ownLevel > 0 && <b className={styles.level}>SVIP {ownLevel}</b>}
            </span>
            <span className={styles.entered}>{tr('Entrou na sala')}</span>
          </span>
        </div>
      </div>
    </div>
  );
}
