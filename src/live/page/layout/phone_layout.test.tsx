import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { LiveGift } from '../../../gifts/live_gift.ts';
import { GiftStage } from '../../../gifts/playing/gift_overlay.tsx';
import type { GiftShow } from '../../../gifts/playing/gift_show.ts';
import { LiveMessage } from '../../../people/live_message.ts';
import { FakeBackend } from '../../../testing/fake_backend.ts';
import { person } from '../../../testing/fake_live.ts';
import { Notifier } from '../../../toolkit/notifier.ts';
import styles from './phone_layout.module.css';

let root: Root;
/** The element in which the gift's film plays. */
let film: HTMLElement | undefined;
afterEach(() => {
  film = undefined;
  root.unmount();
  document.body.replaceChildren();
});

/** Renders a gift whose film is playing, on a page as high as the window. */
function show(json: object, hidden: boolean): void {
  const gift = { name: 'Rosa', quantity: 1, ...json };
  const message = new LiveMessage({ id: '1', type: 'gift', gift, user: person('rui', 'Rui') });
  const animation = {
    show(space: HTMLElement) {
      film = space;
    },
  };
  const shown = { message, gift: new LiveGift(message.gift), animation };
  const show = Object.assign(new Notifier(), { shown, place: { api: new FakeBackend().session().api }, begin() {} });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <GiftStage show={show as unknown as GiftShow} className={styles.shows} hidden={hidden} leavesFullscreen />
    </div>,
  );
}
const giver = page.getByRole('img', { name: 'Rui enviou Rosa ×1' });

test('plays gifts on the smallest phones too', async () => {
  await page.viewport(320, 540);
  show({}, false);
  await expect.element(giver).toBeVisible();
  expect(film!.clientHeight).toBeGreaterThan(90);
});

test('names the sender of a full-screen gift even when the controls are hidden', async () => {
  show({ presentation: { layout: 'live_fullscreen' } }, true);
  await expect.element(giver).toBeVisible();
  root.unmount();
  show({}, true);
  await expect.element(page.getByText('Rui')).toBeInTheDocument();
  await expect.element(giver).not.toBeInTheDocument();
});
