/*
 * Checks what happens around the gift sheet, without rendering it. The fake sheet calls the render
 * function, takes the choice from the props of the returned element and works with it directly;
 * when its promise resolves, the sheet counts as closed. Whether it awaits the sending decides
 * which path is tested: closing in the middle of a request, or after the gift was sent.
 */
import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { FakeLive } from '../../testing/fake_live.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { ignoreStrayTaps } from '../../toolkit/stray_taps.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import type { LiveGiftChoice } from './live_gift_choice.ts';
import { openGiftPicker } from './live_gift_picker.tsx';

vi.mock('../../toolkit/snack_bar.tsx');

test.each([
  {
    outcome: 'fails',
    isThere: true,
    told: ['Este envio ainda aguarda confirmação. Consulte o mesmo envio antes de enviar outro presente.'],
  },
  { outcome: 'arrives', isThere: true, told: [] },
  { outcome: 'arrives', isThere: false, told: ['Presente enviado.'] },
])(
  'after the sheet was closed, the sender of a gift that $outcome sees the snack bars $told',
  async ({ outcome, isThere, told }) => {
    // The rows of the table share one mock, so the calls of the previous row must go first.
    vi.mocked(showSnackBar).mockClear();
    const live = new FakeLive();
    live.events = { gifts: [{ id: 'rose', name: 'Rosa', revision: 1, diamonds: '10' }], wallet: { balance: '100' } };
    let respond = () => {};
    const decided = new Promise<void>((resolve) => {
      respond = resolve;
    });
    live.backend.on('POST', '/lives/:id/gifts', async () => {
      await decided;
      if (outcome === 'fails') throw live.backend.offline();
      return {};
    });
    await live.watch();
    const openSheet = async (render: (route: StackRoute) => unknown) => {
      const { choice } = (render({} as StackRoute) as ReactElement<{ choice: LiveGiftChoice }>).props;
      choice.chooseGift(choice.offered[0]!);
      // Not awaited, so the sheet closes while the gift is still in flight.
      void choice.send();
    };
    const room = { controller: live.controller, actions: {}, dismissChatFocus() {}, openSheet };
    const closed = openGiftPicker(room as unknown as RoomPage);
    // The request must have reached the back-end before the live is closed, or there would be no
    // gift to report.
    await expect.poll(() => live.count('POST', '/lives/:id/gifts')).toBe(1);
    // In an open live the gift itself is visible; after closing, only a snack bar can tell that it
    // arrived.
    if (!isThere) void live.controller.close();
    respond();
    await closed;
    expect(vi.mocked(showSnackBar).mock.calls.map(([text]) => text)).toEqual(told);
    live.controller.dispose();
  },
);

test("an impatient tap that hits a gift below the sheet doesn't choose it, so that the next one can't pay again", async () => {
  ignoreStrayTaps();
  const live = new FakeLive();
  live.events = { gifts: [{ id: 'rose', name: 'Rosa', revision: 1, diamonds: '10' }], wallet: { balance: '100' } };
  live.backend.on('POST', '/lives/:id/gifts', () => ({}));
  await live.watch();
  const chosen: Array<string | undefined> = [];
  const openSheet = async (render: (route: StackRoute) => unknown) => {
    const { choice } = (render({} as StackRoute) as ReactElement<{ choice: LiveGiftChoice }>).props;
    chosen.push(choice.gift?.id);
    // Awaited here, so the choice counts as sent when the sheet closes, and the tap is remembered.
    await choice.send();
  };
  const room = { controller: live.controller, actions: {}, dismissChatFocus() {}, openSheet };
  // The tap at 500 sends a rose. The one at 510 is close to it and opens the picker without a
  // gift, so nothing is sent; 600 is far enough away to choose the rose again.
  for (const clientX of [500, 510, 600]) {
    document.body.dispatchEvent(new PointerEvent('click', { clientX, detail: 1, bubbles: true }));
    await openGiftPicker(room as unknown as RoomPage, 'rose');
  }
  // With the keyboard, there is no new tap.
  await openGiftPicker(room as unknown as RoomPage, 'rose');
  expect(chosen).toEqual(['rose', undefined, 'rose', 'rose']);
  live.controller.dispose();
});
