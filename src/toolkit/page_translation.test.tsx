import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { allowPageTranslation } from './page_translation.ts';

allowPageTranslation();

function textsIn(place: Node): Text[] {
  const walker = document.createTreeWalker(place, NodeFilter.SHOW_TEXT);
  const found: Text[] = [];
  while (walker.nextNode()) found.push(walker.currentNode as Text);
  return found;
}

function font(...content: Array<string | Node>): Element {
  const element = document.createElement('font');
  element.append(...content);
  return element;
}

/** What the translators of browsers do to neighbouring texts. */
const translators: Record<string, (texts: Text[]) => void> = {
  'replaces each text (Chrome)': (texts) => {
    for (const text of texts) text.replaceWith(font(font(text.data.toUpperCase())));
  },
  'merges texts (Chrome, Edge)': ([first, ...others]) => {
    const all = [first!, ...others].map(({ data }) => data.toUpperCase());
    for (const text of others) text.remove();
    first!.replaceWith(font(all.join('')));
  },
  'moves texts (extensions)': (texts) => {
    for (const text of texts) {
      const place = font();
      text.replaceWith(place);
      place.append(text);
      text.data = text.data.toUpperCase();
    }
  },
  'merges texts into the first one (Firefox)': ([first, ...others]) => {
    for (const text of others) {
      first!.data += text.data;
      text.remove();
    }
    first!.data = first!.data.toUpperCase();
  },
  'creates new texts (Safari)': (texts) => {
    for (const text of texts) text.replaceWith(text.data.toUpperCase());
  },
};

test.each(Object.entries(translators))('React can change a page whose translator %s', (_, translateTexts) => {
  const place = document.body.appendChild(document.createElement('p'));
  const root = createRoot(place);
  /** In capitals: translated. */
  const show = (...content: Array<string | false>) => {
    const [icon, label, price, end] = content;
    flushSync(() =>
      root.render(
        <>
          {icon && <b>{icon}</b>}
          {label}
          {price}
          {end && <i>{end}</i>}
        </>,
      ),
    );
    return place.textContent;
  };
  const translate = () => {
    const runs = Map.groupBy(textsIn(place), (text) => text.parentNode);
    for (const texts of runs.values()) translateTexts(texts);
    return place.textContent;
  };
  show(false, 'price ', '1 real', false);
  expect(translate()).toBe('PRICE 1 REAL');
  expect(show(false, 'price ', '2 reais', false)).toMatch(/^price 2 reais$/i);
  expect(translate()).toBe('PRICE 2 REAIS');
  // Replacing the text while it is being pressed would prevent the click.
  expect(show(false, 'price ', '2 reais', ' now')).toBe('PRICE 2 REAIS now');
  expect(show('new ', 'price ', '2 reais', ' now')).toMatch(/^new price 2 reais now$/i);
  expect(translate()).toBe('NEW PRICE 2 REAIS NOW');
  // “Show original”, with new nodes.
  for (const text of textsIn(place)) text.replaceWith(text.data.toLowerCase());
  expect(show(false, false, '3 reais', ' now')).toBe('3 reais now');
  translate();
  expect(show('sold', false, false, false)).toBe('sold');
  root.unmount();
  expect(place.childNodes).toHaveLength(0);
  place.remove();
});
