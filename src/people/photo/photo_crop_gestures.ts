/*
 * Turns pointer and wheel events on an element into calls of `PhotoCrop.hold`. The map of pressed
 * pointers is the shared state: each change to it starts a new hold, and moves are measured
 * against that hold.
 */
import type { PhotoCrop, Point } from './photo_crop.ts';

/** Moves and scales the photo with touch, mouse and wheel. Returns an unsubscribe function. */
export function followGestures(viewport: HTMLElement, crop: PhotoCrop): () => void {
  const fingers = new Map<number, Point>();
  let move: (now: Point, scale?: number) => void = () => {};
  let firstSpread = 0;

  const pointOf = (event: MouseEvent): Point => {
    const box = viewport.getBoundingClientRect();
    return { x: (event.clientX - box.x) / box.width, y: (event.clientY - box.y) / box.height };
  };
  const middle = (): Point => {
    const points = [...fingers.values()];
    const mean = (of: (point: Point) => number) => points.reduce((sum, point) => sum + of(point), 0) / points.length;
    return { x: mean(({ x }) => x), y: mean(({ y }) => y) };
  };
  const spread = (): number => {
    const [one, other] = [...fingers.values()];
    // Returns 0 with fewer than two fingers. `drag` then keeps the scale at 1 instead of dividing
    // by zero.
    return one && other ? Math.hypot(one.x - other.x, one.y - other.y) : 0;
  };
  // Starts a new drag when a finger is added or removed. Otherwise the photo would jump to the new centre.
  const hold = () => {
    firstSpread = spread();
    // Without fingers there is no middle. The old `move` may stay, because `drag` ignores pointers
    // that aren't in the map.
    if (fingers.size > 0) move = crop.hold(middle());
  };

  const down = (event: PointerEvent) => {
    // Ignores other mouse buttons and a third finger.
    if (event.button !== 0 || fingers.size === 2) return;
    // Keeps the moves coming when the pointer leaves the viewport.
    viewport.setPointerCapture(event.pointerId);
    fingers.set(event.pointerId, pointOf(event));
    hold();
  };
  const drag = (event: PointerEvent) => {
    if (!fingers.has(event.pointerId)) return;
    fingers.set(event.pointerId, pointOf(event));
    move(middle(), firstSpread > 0 ? spread() / firstSpread : 1);
  };
  const up = (event: PointerEvent) => {
    if (fingers.delete(event.pointerId)) hold();
  };
  const wheel = (event: WheelEvent) => {
    event.preventDefault();
    const lines = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 16 : 1;
    // A pinch on a touchpad arrives as small wheel events with the control key.
    const speed = event.ctrlKey ? 0.01 : 0.002;
    const point = pointOf(event);
    // Holding and moving at the same point only zooms. A `deltaY` of -100 pixels scales by
    // exp(0.2), about 1.22.
    crop.hold(point)(point, Math.exp(-event.deltaY * lines * speed));
    // A drag in progress remembers the zoom at its start, so its next move would undo the wheel
    // without a new hold.
    hold();
  };

  viewport.addEventListener('pointerdown', down);
  viewport.addEventListener('pointermove', drag);
  viewport.addEventListener('pointerup', up);
  viewport.addEventListener('pointercancel', up);
  // `preventDefault` has no effect in a passive listener, and the page would scroll or zoom too.
  viewport.addEventListener('wheel', wheel, { passive: false });
  return () => {
    viewport.removeEventListener('pointerdown', down);
    viewport.removeEventListener('pointermove', drag);
    viewport.removeEventListener('pointerup', up);
    viewport.removeEventListener('pointercancel', up);
    viewport.removeEventListener('wheel', wheel);
  };
}
