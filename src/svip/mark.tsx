import { useCallback, useEffect, useRef, useSyncExternalStore } from 'react';
import { moveWhileSeen } from '../films/frames/when_frames_move.ts';
import { usePixelRatio, useReducedMotion } from '../toolkit/media_queries.ts';
import { PaintedCover, type Painter } from '../toolkit/painting.tsx';
import { svipRound } from './art/canvas_tools.ts';
import { stillPicture } from './art/still_picture.ts';

interface MarkProps {
  painter: Painter;
  /** About how many pixels it is wide and high; it fills the positioned element around it. */
  side: number;
  animate: boolean;
  /** Milliseconds in which it turns once. */
  round?: number;
}

/** Larger art is seldom: painting it as it moves costs less than its film would hold. */
const largestFilm = 80;

/** Square art of the membership. However many of them a chat shows, they cost no more than pictures. */
export function Mark({ painter, side, animate, round = svipRound }: MarkProps) {
  if (side > largestFilm) return <PaintedCover painter={painter} clock={animate ? round : undefined} />;
  return <SmallMark painter={painter} side={side} round={animate ? round : undefined} />;
}

function SmallMark({ painter, side, round }: Pick<MarkProps, 'painter' | 'side' | 'round'>) {
  const image = useRef<HTMLImageElement>(null);
  const ratio = usePixelRatio();
  const isStill = useReducedMotion();
  const listen = useCallback((listener: () => void) => painter.onChange?.(listener) ?? (() => {}), [painter]);
  const still = useSyncExternalStore(listen, () => stillPicture(painter, side));
  useEffect(() => {
    if (round === undefined || isStill) return;
    const take = async () => {
      const [{ shareFilm }, { paintedFilm }] = await Promise.all([
        import('../films/frames/shared_films.ts'),
        import('../films/frames/painted_film.ts'),
      ]);
      return shareFilm(`painted ${still.id} ${ratio}`, (signal) =>
        paintedFilm({ painter, side, ratio, round }, signal),
      );
    };
    return moveWhileSeen(image.current!, { still: still.address, take });
  }, [painter, side, ratio, round, isStill, still]);
  return (
    <img
      ref={image}
      src={still.address}
      alt=""
      draggable={false}
      decoding="sync"
      style={{ position: 'absolute', inset: 0, width: '100%', height: '100%' }}
    />
  );
}
