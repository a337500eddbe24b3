import type { ReactElement } from 'react';
import { expect, test, vi } from 'vitest';
import { FakeLive } from '../../testing/fake_live.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { RoomPage } from '../page/room_page_types.ts';
import type { LiveGiftChoice } from './live_gift_choice.ts';
import { openGiftPicker } from './live_gift_picker.tsx';

test.each([
  { outcome: 'fails', told: 1 },
  { outcome: 'arrives', told: 0 },
])('of a gift that $outcome after its sheet was closed, the giver is told $told times', async ({ told }) => {
  const live = new FakeLive();
  live.events = { gifts: [{ id: 'rose', name: 'Rosa', revision: 1, diamonds: '10' }], wallet: { balance: '100' } };
  let answer = () => {};
  const decided = new Promise<void>((resolve) => {
    answer = resolve;
  });
  live.backend.on('POST', '/lives/:id/gifts', async () => {
    await decided;
    if (told) throw live.backend.offline();
    return {};
  });
  await live.watch();
  const notice = vi.fn();
  const openSheet = async (render: (route: StackRoute) => unknown) => {
    const { choice } = (render({} as StackRoute) as ReactElement<{ choice: LiveGiftChoice }>).props;
    choice.chooseGift(choice.offered[0]!);
    void choice.send();
  };
  const room = { controller: live.controller, actions: {}, dismissChatFocus() {}, openSheet, notice };
  const closed = openGiftPicker(room as unknown as RoomPage);
  await expect.poll(() => live.count('POST', '/lives/:id/gifts')).toBe(1);
  answer();
  await closed;
  expect(notice).toHaveBeenCalledTimes(told);
  live.controller.dispose();
});
