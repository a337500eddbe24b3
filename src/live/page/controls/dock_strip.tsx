import Close from '@mui/icons-material/CloseRounded';
import Tune from '@mui/icons-material/TuneRounded';
import { type KeyboardEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { readingDirection } from '../../../toolkit/reading_direction.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import styles from './dock_strip.module.css';

const handleWidth = 116;
/** A vertical drag longer than this moves the dock, in pixels. */
const moveDistance = 35;
/** A shorter drag counts as a tap, in pixels. */
const tapDistance = 6;

interface LiveControlsDockProps {
  /** Shown when the dock is unfolded. */
  controls: ReactNode;
  /** Called when the dock was dragged above (`up`) or below the picture. */
  onMove: (up: boolean) => void;
  onOpen: () => void;
}

/**
 * A strip beside the picture. Its handle unfolds the controls, slides along the strip, and moves the strip to the other
 * side of the picture.
 */
export function LiveControlsDock({ controls, onMove, onOpen }: LiveControlsDockProps) {
  const tr = useTr();
  const [unfolded, setUnfolded] = useState(false);
  const strip = useRef<HTMLDivElement>(null);
  const handle = useHandle(strip, onMove);
  const toggle = () => {
    if (handle.wasDragged()) return;
    if (!unfolded) onOpen();
    setUnfolded(!unfolded);
  };
  return (
    <div ref={strip} className={styles.dock}>
      <button
        type="button"
        className={styles.handle}
        style={{
          insetInlineStart: `calc((100% - ${handleWidth}px) * ${(handle.position + 1) / 2})`,
          translate: `0 ${handle.lift}px`,
        }}
        title={tr('Arraste para os lados ou para cima e para baixo para reposicionar')}
        aria-expanded={unfolded}
        onClick={toggle}
        {...handle.listeners}
      >
        <Tune className={styles.icon} />
        {tr('Controles')}
      </button>
      {unfolded && (
        <div className={styles.controls}>
          {controls}
          <GlassButton icon={Close} label={tr('Recolher controles')} onPress={() => setUnfolded(false)} />
        </div>
      )}
    </div>
  );
}

interface Drag {
  x: number;
  y: number;
  /** The vertical distance from the start of the drag. */
  vertical: number;
  /** The length of the drag's path so far. */
  reach: number;
}

function useHandle(strip: React.RefObject<HTMLElement | null>, onMove: (up: boolean) => void) {
  /** -1 is the start of the strip, 1 is its end. */
  const [position, setPosition] = useState(1);
  /** How far the handle follows a vertical drag. */
  const [lift, setLift] = useState(0);
  const drag = useRef<Drag>(undefined);
  const dragged = useRef(false);

  const slide = (distance: number) => {
    const free = strip.current!.clientWidth - handleWidth;
    if (free <= 0) return;
    const way = (2 * distance * readingDirection(strip.current!)) / free;
    setPosition((position) => Math.max(-1, Math.min(1, position + way)));
  };
  const end = (isDone: boolean) => {
    const vertical = drag.current?.vertical ?? 0;
    drag.current = undefined;
    setLift(0);
    if (isDone && Math.abs(vertical) > moveDistance) onMove(vertical < 0);
  };

  const listeners = {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (!event.isPrimary || event.button !== 0) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      drag.current = { x: event.clientX, y: event.clientY, vertical: 0, reach: 0 };
      dragged.current = false;
    },
    onPointerMove({ clientX, clientY, isPrimary }: PointerEvent) {
      const now = drag.current;
      if (!now || !isPrimary) return;
      slide(clientX - now.x);
      const vertical = now.vertical + clientY - now.y;
      const reach = now.reach + Math.hypot(clientX - now.x, clientY - now.y);
      drag.current = { x: clientX, y: clientY, vertical, reach };
      dragged.current = reach > tapDistance;
      setLift(Math.max(-12, Math.min(12, vertical / 3)));
    },
    onPointerUp: () => end(true),
    onPointerCancel: () => end(false),
    /** Arrow keys slide and move the dock like a drag. */
    onKeyDown(event: KeyboardEvent) {
      dragged.current = false;
      const act = {
        ArrowLeft: () => slide(-40),
        ArrowRight: () => slide(40),
        ArrowUp: () => onMove(true),
        ArrowDown: () => onMove(false),
      }[event.key];
      if (!act) return;
      event.preventDefault();
      act();
    },
  };
  /** Browsers send a click at the end of a drag, which must not unfold the dock. */
  const wasDragged = () => dragged.current;
  return { position, lift, listeners, wasDragged };
}
