import { useCallback, useEffect, useRef, useSyncExternalStore } from 'react';
import { animateWhileVisible } from '../films/frames/animate_while_visible.ts';
import { usePixelRatio, useReducedMotion } from '../toolkit/media_queries.ts';
import { PaintedCover, type Painter } from '../toolkit/painting.tsx';
import { svipLoopDuration } from './art/canvas_tools.ts';
import { stillPicture } from './art/still_picture.ts';

interface MarkProps {
  painter: Painter;
  /** The approximate side length in pixels. The art fills the positioned element around it. */
  side: number;
  animate: boolean;
  /** The duration of the loop in milliseconds. */
  loopDuration?: number;
}

/** Larger art is rare, and painting it live costs less than the memory of a recorded film. */
const maxFilmSide = 80;

/**
 * Square SVIP art such as emblems and frames. Small art is shown as pictures, so that many of them in a chat cost
 * little.
 */
export function Mark({ painter, side, animate, loopDuration = svipLoopDuration }: MarkProps) {
  if (side > maxFilmSide) return <PaintedCover painter={painter} clock={animate ? loopDuration : undefined} />;
  return <SmallMark painter={painter} side={side} loopDuration={animate ? loopDuration : undefined} />;
}

function SmallMark({ painter, side, loopDuration }: Pick<MarkProps, 'painter' | 'side' | 'loopDuration'>) {
  const image = useRef<HTMLImageElement>(null);
  const ratio = usePixelRatio();
  const isStill = useReducedMotion();
  const listen = useCallback((listener: () => void) => painter.onChange?.(listener) ?? (() => {}), [painter]);
  const still = useSyncExternalStore(listen, () => stillPicture(painter, side));
  useEffect(() => {
    if (loopDuration === undefined || isStill) return;
    const take = async () => {
      const [{ shareFilm }, { paintedFilm }] = await Promise.all([
        import('../films/frames/shared_films.ts'),
        import('../films/frames/painted_film.ts'),
      ]);
      return shareFilm(`painted ${still.id} ${ratio}`, (signal) =>
        paintedFilm({ painter, side, ratio, loopDuration }, signal),
      );
    };
    return animateWhileVisible(image.current!, { still: still.address, take });
  }, [painter, side, ratio, loopDuration, isStill, still]);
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
