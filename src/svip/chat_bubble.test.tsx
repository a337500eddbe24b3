/*
 * Renders a level's bubble in a narrow place with the root font size doubled and measures that
 * nothing reaches its right edge.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { OwnChatBubble } from './chat_bubble.tsx';

let root: Root;
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
  // The root element outlives the test, so its font size has to be reset.
  document.documentElement.style.fontSize = '';
});

test('with large text, a long name and the text after it stay inside the bubble', async () => {
  document.documentElement.style.fontSize = '200%';
  const place = document.body.appendChild(document.createElement('div'));
  place.style.width = '290px';
  root = createRoot(place);
  root.render(
    <OwnChatBubble
      decoration={{ level: 8, styleLevel: 8, benefits: { title: true, nickname: true } }}
      name="Maria Fernanda Albuquerque"
      text="Que noite linda, parabéns pelo show de hoje"
      avatar={<span />}
      compact
      animate={false}
    />,
  );
  // `render` doesn't finish at once, so this waits for both the name and the text.
  await expect.poll(() => place.querySelectorAll('bdi').length).toBe(2);
  const end = place.firstElementChild!.getBoundingClientRect().right;
  for (const text of place.querySelectorAll('bdi')) expect(text.getBoundingClientRect().right).toBeLessThan(end);
});
