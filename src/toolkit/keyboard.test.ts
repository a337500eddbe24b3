import { expect, test, vi } from 'vitest';
import { keyboardInset, watchKeyboard } from './keyboard.ts';

test('the keyboard stays open while Safari scrolls to the focused field', async () => {
  const full = innerHeight;
  const field = document.body.appendChild(document.createElement('input'));
  const stop = watchKeyboard();
  const show = (offsetTop: number) => {
    vi.spyOn(VisualViewport.prototype, 'height', 'get').mockReturnValue(full - 300);
    vi.spyOn(VisualViewport.prototype, 'offsetTop', 'get').mockReturnValue(offsetTop);
    vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(full - offsetTop);
    visualViewport!.dispatchEvent(new Event('scroll'));
  };
  field.focus();
  show(0);
  show(300);
  await new Promise(requestAnimationFrame);
  expect(keyboardInset.value).toBe(300);
  expect(document.activeElement).toBe(field);
  stop();
});
