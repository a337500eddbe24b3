import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { OwnChatBubble } from './chat_bubble.tsx';
import { SvipLiveName } from './svip_live_name.tsx';

let root: Root;
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/** Returns the position of the letters as if the window showed the whole text. */
function letters(element: Element): string {
  const range = document.createRange();
  range.selectNodeContents(element);
  return [...range.getClientRects()].map(({ x, y, width }) => [x, y, width].map(Math.round).join()).join(' ');
}

test.each([
  ['ltr', 'Que noite linda!'],
  ['rtl', 'Que noite linda!'],
  ['rtl', 'ليلة جميلة جدا!'],
])('on a page with the direction %s, the light shows the letters of “%s” in their place', async (direction, text) => {
  const place = document.body.appendChild(document.createElement('div'));
  place.dir = direction;
  root = createRoot(place);
  root.render(
    <OwnChatBubble
      decoration={{ level: 8, styleLevel: 8, benefits: {} }}
      name="A name that is longer than the text"
      text={text}
      avatar={<span />}
      compact={false}
      animate
    />,
  );
  await expect.poll(() => place.querySelectorAll('[aria-hidden] > bdi').length).toBe(1);
  const light = place.querySelector('[aria-hidden] > bdi')!;
  light.parentElement!.style.transform = 'none';
  for (const animation of document.getAnimations()) animation.cancel();
  expect(letters(light)).toBe(letters(light.parentElement!.previousElementSibling!));
});

test("the light has exactly the width of its name; otherwise it would end in “…” where the name doesn't", async () => {
  const names = ['Isabela', 'Rafael Lima', 'Otávio Barros', 'Ana Beatriz Nogueira de Albuquerque'];
  const place = document.body.appendChild(document.createElement('div'));
  place.style.width = '150px';
  root = createRoot(place);
  root.render(
    names.map((name) => (
      <div key={name}>
        <SvipLiveName decoration={{ level: 7, benefits: { nickname: true } }} name={name} maxLines={1} />
      </div>
    )),
  );
  await expect.poll(() => place.querySelectorAll('[aria-hidden] > bdi').length).toBe(names.length);
  for (const light of place.querySelectorAll('[aria-hidden] > bdi')) {
    const name = light.parentElement!.parentElement!;
    expect(light.getBoundingClientRect().width).toBe(name.getBoundingClientRect().width);
  }
});
