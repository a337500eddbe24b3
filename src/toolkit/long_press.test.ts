import { expect, test, vi } from 'vitest';
import { sendContextMenu } from './long_press.ts';
import { pause } from './pause.ts';

test('on iPhones, a long press opens the context menu, but scrolling and a short tap do not', async () => {
  vi.spyOn(CSS, 'supports').mockReturnValue(true);
  const target = document.body.appendChild(document.createElement('p'));
  const onOpen = vi.fn();
  target.addEventListener('contextmenu', onOpen);
  target.addEventListener('touchstart', (event) => sendContextMenu(event as never));
  const touch = (type: string, clientY: number) => {
    const touches = type === 'touchend' ? [] : [new Touch({ identifier: 1, target, clientX: 20, clientY })];
    const event = new TouchEvent(type, { touches, bubbles: true, cancelable: true });
    target.dispatchEvent(event);
    return event;
  };

  touch('touchstart', 20);
  touch('touchmove', 60);
  await pause(700);
  touch('touchend', 60);
  touch('touchstart', 20);
  expect(touch('touchend', 20).defaultPrevented).toBe(false);
  await pause(700);
  expect(onOpen).not.toHaveBeenCalled();

  touch('touchstart', 20);
  touch('touchmove', 23);
  await pause(700);
  expect(onOpen).toHaveBeenCalledOnce();
  // Otherwise, lifting the finger would tap the open menu.
  expect(touch('touchend', 23).defaultPrevented).toBe(true);
  target.remove();
});
