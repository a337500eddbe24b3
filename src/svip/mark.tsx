import { useCallback, useSyncExternalStore } from 'react';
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

/** Small square art of the membership. At rest it costs no more than any picture. */
export function Mark({ painter, side, animate, round = svipRound }: MarkProps) {
  if (animate) return <PaintedCover painter={painter} clock={round} />;
  return <StillMark painter={painter} side={side} />;
}

function StillMark({ painter, side }: Pick<MarkProps, 'painter' | 'side'>) {
  const listen = useCallback((listener: () => void) => painter.onChange?.(listener) ?? (() => {}), [painter]);
  const picture = useSyncExternalStore(listen, () => stillPicture(painter, side));
  return (
    <img
      src={picture}
      alt=""
      draggable={false}
      decoding="sync"
      style={{ position: 'absolute', inset: 0, width: '100%', height: '100%' }}
    />
  );
}
