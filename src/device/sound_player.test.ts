import { expect, test, vi } from 'vitest';
import { soundPlayer } from './sound_player.ts';

test('a player is loaded by the last tap before it is created, or else by the next one', () => {
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load');
  const tap = () => document.body.click();
  tap();
  expect(load.mock.contexts).toEqual([soundPlayer()]);
  const second = soundPlayer();
  expect(load.mock.contexts).not.toContain(second);
  tap();
  expect(load.mock.contexts).toContain(second);
});
