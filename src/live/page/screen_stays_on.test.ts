/*
 * Counts what the device is told while two lives overlap: one switch on for both, and one off
 * after the last has gone.
 */
import { expect, test, vi } from 'vitest';
import { liveScreen } from '../../device/browser/live_screen.ts';
import { FakeLive } from '../../testing/fake_live.ts';
import { keepScreenOn } from './screen_stays_on.ts';

test('the screen stays on when one live replaces another, whose page opens before the first one closes', async () => {
  const told = vi.spyOn(liveScreen, 'setKeepScreenOn').mockResolvedValue(undefined);
  const lives = [new FakeLive(), new FakeLive()];
  for (const live of lives) await live.watch();
  const [leaveFirst, leaveSecond] = lives.map(({ controller }) => keepScreenOn(controller));
  // The second live still holds the screen, so the list of calls must stay at one.
  leaveFirst!();
  await vi.waitFor(() => expect(told.mock.calls).toEqual([[{ enabled: true }]]));
  leaveSecond!();
  await vi.waitFor(() => expect(told.mock.calls).toEqual([[{ enabled: true }], [{ enabled: false }]]));
  for (const { controller } of lives) controller.dispose();
});
