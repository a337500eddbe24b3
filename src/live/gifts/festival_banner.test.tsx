import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { type BannerEvent, EventBanner } from './festival_banner.tsx';

const events = ['First', 'Second', 'Third'].map(
  (title): BannerEvent => ({ id: title, kind: 'gifts', title, onOpen() {} }),
);

test.each([
  ['ltr', -60],
  ['rtl', 60],
])(
  'in a page with the direction %s, a swipe to the start shows the next event, one to the end the previous',
  async (direction, onwards) => {
    const place = document.body.appendChild(document.createElement('div'));
    place.dir = direction;
    const root = createRoot(place);
    root.render(<EventBanner events={events} />);
    const shown = () => place.querySelector('bdi')?.textContent;
    await expect.poll(shown).toBe('First');
    const swipe = (distance: number) => {
      const send = (type: string, clientX: number) =>
        place.querySelector('button')!.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX }));
      send('pointerdown', 100);
      send('pointerup', 100 + distance);
    };
    swipe(onwards);
    await expect.poll(shown).toBe('Second');
    swipe(-onwards);
    swipe(-onwards);
    await expect.poll(shown).toBe('Third');
    root.unmount();
    place.remove();
  },
);
