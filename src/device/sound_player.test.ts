import { expect, test, vi } from 'vitest';
import { soundPlayer } from './sound_player.ts';

test('players are loaded during a tap: the last one, or else the next one', () => {
  const load = vi.spyOn(HTMLMediaElement.prototype, 'load');
  const tap = () => document.body.click();
  tap();
  expect(load.mock.contexts).toEqual([soundPlayer()]);
  const second = soundPlayer();
  expect(load.mock.contexts).not.toContain(second);
  tap();
  expect(load.mock.contexts).toContain(second);
});
