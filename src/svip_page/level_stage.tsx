import DirectionsCar from '@mui/icons-material/DirectionsCarRounded';
import type { CSSProperties } from 'react';
import { svipCarAsset } from '../svip/arrivals/arrival_overlay.tsx';
import { levelLook } from '../svip/level_looks.ts';
import { SvipLiveBadge } from '../svip/svip_live_badge.tsx';
import { SvipLiveName } from '../svip/svip_live_name.tsx';
import { SvipPortrait } from '../svip/svip_portrait.tsx';
import { useBrokenPicture } from '../toolkit/broken_picture.ts';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { PaintedCover } from '../toolkit/painting.tsx';
import styles from './level_stage.module.css';
import { OwnFace } from './own_face.tsx';
import { previewDecoration } from './preview_decoration.ts';

const entranceRound = 3_000;

/**
 * Previews the user's looks at a level, animated: portrait, name, badge and entrance car. The frame grows with the
 * level.
 */
export function LevelStage({ level, name, nickname }: { level: number; name: string; nickname: boolean }) {
  const animate = useOnScreen();
  const { color, entrance } = levelLook(level);
  const car = svipCarAsset(level);
  const [brokenCar, setBrokenCar] = useBrokenPicture();
  const decoration = previewDecoration(level, nickname);
  return (
    <div className={styles.room}>
      <div
        key={level}
        className={styles.stage}
        data-appearance="dark"
        aria-hidden
        style={{ '--level': color, '--power': level / 10 } as CSSProperties}
      >
        <span className={styles.portrait}>
          <SvipPortrait level={level} size={144 + 6 * level} animate={animate}>
            <OwnFace />
          </SvipPortrait>
        </span>
        <p className={styles.name}>
          <SvipLiveName decoration={decoration} name={name} animate={animate} />
          <SvipLiveBadge decoration={decoration} animate={animate} />
        </p>
        {brokenCar === car ? (
          <DirectionsCar className={styles.noCar} />
        ) : (
          <span className={styles.car}>
            {entrance && <PaintedCover painter={entrance} clock={animate ? entranceRound : undefined} />}
            <img src={car} alt="" draggable={false} onError={() => setBrokenCar(car)} />
          </span>
        )}
      </div>
    </div>
  );
}
