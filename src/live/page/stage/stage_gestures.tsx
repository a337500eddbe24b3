import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { PaintedCanvas } from '../../../toolkit/painting.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { redHeart } from '../../likes/hearts/red_heart_painter.ts';
import { doubleTapTime, useStageTaps } from '../../shared/stage_taps.ts';
import type { LiveRoomPage } from '../live_room_page.ts';
import styles from './stage_gestures.module.css';

const heartTime = 800;
const heartSize = 76;

interface TappedHeart {
  id: number;
  x: number;
  y: number;
  tilt: number;
}

/**
 * The touch area below the controls. A tap toggles them. A quick second tap and each further one send a like. While the
 * user is typing, a tap only closes the keyboard.
 */
export function StageGestures({ page }: { page: LiveRoomPage }) {
  const tr = useTr();
  const { controller } = page;
  const controlsShown = useSelect(page, (page) => page.showControls);
  const [hearts, setHearts] = useState<readonly TappedHeart[]>([]);
  const toggling = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(toggling.current), []);

  const like = (event: MouseEvent<HTMLElement>) => {
    if (!controller.likeSending.canLike) return;
    controller.likeSending.send();
    const area = event.currentTarget.getBoundingClientRect();
    const heart = {
      id: event.timeStamp,
      x: event.clientX - area.left,
      y: event.clientY - area.top,
      tilt: Math.random() * 40 - 20,
    };
    setHearts((hearts) => [...hearts.slice(-9), heart]);
    setTimeout(() => setHearts((hearts) => hearts.filter((other) => other !== heart)), heartTime);
  };

  const taps = useStageTaps(page, (event, follows) => {
    const isByKey = event.detail === 0;
    clearTimeout(toggling.current);
    if (isByKey || controller.isHosting) page.toggleControls();
    else if (follows) like(event);
    else toggling.current = setTimeout(() => page.toggleControls(), doubleTapTime);
  });

  return (
    <>
      <button
        type="button"
        className={styles.area}
        aria-label={controlsShown ? tr('Ocultar controles da live') : tr('Mostrar controles da live')}
        {...taps}
      />
      <div className={styles.hearts} aria-hidden>
        {hearts.map(({ id, x, y, tilt }) => (
          <span key={id} className={styles.heart} style={{ left: x, top: y, rotate: `${tilt}deg` }}>
            <PaintedCanvas painter={redHeart} width={heartSize} height={heartSize} />
          </span>
        ))}
      </div>
    </>
  );
}
