import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { allowPageTranslation } from './page_translation.ts';

/** Does the same as Chrome's translator. */
function translate(place: Node): void {
  const texts = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
  const found: Text[] = [];
  while (texts.nextNode()) found.push(texts.currentNode as Text);
  for (const text of found) {
    const translation = document.createElement('font');
    translation.textContent = text.data.toUpperCase();
    text.before(translation);
    text.remove();
  }
}

test('a translated page shows new values, and its texts can be removed', async () => {
  allowPageTranslation();
  const place = document.body.appendChild(document.createElement('p'));
  const root = createRoot(place);
  const show = (price: string, isNew: boolean, isFree: boolean) =>
    flushSync(() =>
      root.render(
        <>
          {isNew && <b>new </b>}
          {isFree || 'price '}
          {price}
        </>,
      ),
    );
  show('1 real', false, false);
  translate(place);
  await expect.poll(() => place.textContent).toBe('PRICE 1 REAL');
  show('2 reais', true, false);
  await expect.poll(() => place.textContent).toBe('new PRICE 2 reais');
  translate(place);
  await Promise.resolve();
  show('2 reais', false, true);
  expect(place.textContent).toBe('2 REAIS');
  root.unmount();
  place.remove();
});
