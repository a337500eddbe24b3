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
  expect(show('new ', false, '2 reais', ' now')).toMatch(/^new 2 reais now$/i);
  // “Show original”, with new nodes.
  for (const text of textsIn(place)) text.replaceWith(text.data.toLowerCase());
  expect(show(false, false, '3 reais', ' now')).toBe('3 reais now');
  translate();
  expect(show('sold', false, false, false)).toBe('sold');
  root.unmount();
  expect(place.childNodes).toHaveLength(0);
  place.remove();
});

test('the words of an element come back that a translator has moved to another place in the sentence (Chrome)', () => {
  const place = document.body.appendChild(document.createElement('p'));
  const root = createRoot(place);
  const show = (name: string, message: string) => {
    flushSync(() =>
      root.render(
        <>
          {name && <b>{name}</b>} says {message}
        </>,
      ),
    );
    return place.textContent;
  };
  const translate = () => {
    const name = place.querySelector('b')!;
    const copy = name.cloneNode() as Element;
    copy.append(name.textContent.toUpperCase());
    name.firstChild!.replaceWith(font());
    const [says, message] = textsIn(place);
    says!.replaceWith(font(`${message!.data.toUpperCase()}, SAYS `, copy));
    message!.replaceWith(font());
    return place.textContent;
  };
  show('Ana', 'hello');
  expect(translate()).toBe('HELLO, SAYS ANA');
  expect(show('Bia', 'hello')).toBe('Bia says hello');
  expect(translate()).toBe('HELLO, SAYS BIA');
  expect(show('Bia', 'bye')).toBe('Bia says bye');
  expect(translate()).toBe('BYE, SAYS BIA');
  expect(show('', 'bye')).toBe(' says bye');
  root.unmount();
  place.remove();
});
