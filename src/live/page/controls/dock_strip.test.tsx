/*
 * Tests the dock in a real browser page: dragging the handle, keeping it within the strip, and
 * folding the controls. Each test gets a freshly rendered dock, and `drag` imitates a pointer with
 * synthetic events.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LiveControlsDock } from './dock_strip.tsx';

let root: Root;
const onMove = vi.fn();
const onOpen = vi.fn();
/**
 * `exact` matters once the dock is unfolded, because the name "Recolher controles" contains this
 * one too.
 */
const handle = page.getByRole('button', { name: 'Controles', exact: true });

beforeEach(async () => {
  vi.clearAllMocks();
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<LiveControlsDock controls={<button type="button">Som</button>} onMove={onMove} onOpen={onOpen} />);
  await expect.element(handle).toBeVisible();
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
  // The direction is set on the body itself, so removing the children does not reset it for the
  // next test.
  document.body.removeAttribute('dir');
});

/** Drags the handle. A click follows, because browsers send one even after a drag. */
function drag(right: number, down: number): void {
  const element = handle.element() as HTMLElement;
  // Synthetic events belong to no active pointer, and the browser's own method would throw for
  // them.
  element.setPointerCapture = () => {};
  const send = (type: string, x: number, y: number) =>
    element.dispatchEvent(
      new PointerEvent(type, { bubbles: true, isPrimary: true, clientX: 200 + x, clientY: 200 + y }),
    );
  send('pointerdown', 0, 0);
  send('pointermove', right / 2, down / 2);
  send('pointermove', right, down);
  send('pointerup', right, down);
  element.click();
}

test('only a long vertical drag moves the dock, and no drag unfolds it', () => {
  // The threshold is 35 and must be exceeded: 35 does nothing, 36 moves the dock down and -36
  // moves it up.
  for (const down of [35, 36, -36]) drag(0, down);
  expect(onMove.mock.calls).toEqual([[false], [true]]);
  expect(onOpen).not.toHaveBeenCalled();
});

test.each([
  ['ltr', -1],
  ['rtl', 1],
])(
  'in a page with the direction %s, the handle follows the finger and stays within the strip',
  async (direction, inwards) => {
    document.body.dir = direction;
    const { width } = handle.element().parentElement!.getBoundingClientRect();
    const left = () => Math.round(handle.element().getBoundingClientRect().left);
    const start = left();
    // The handle starts at the end of the strip, which is right in ltr and left in rtl. Inwards is
    // therefore -1 or 1.
    drag(inwards * 100, 0);
    await expect.poll(left).toBe(start + inwards * 100);
    // Pulls far beyond the strip. The handle must stop at its start, the strip's width less the
    // handle's 116 pixels away from where it began.
    drag(inwards * 5 * width, 0);
    await expect.poll(left).toBe(start + inwards * Math.round(width - 116));
  },
);

test('a tap unfolds the controls and calls onOpen, the next tap folds them', async () => {
  await handle.click();
  await expect.element(page.getByRole('button', { name: 'Som' })).toBeVisible();
  await page.getByRole('button', { name: 'Recolher controles' }).click();
  await expect.element(page.getByRole('button', { name: 'Som' })).not.toBeInTheDocument();
  expect(onOpen).toHaveBeenCalledOnce();
});
