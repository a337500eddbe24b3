/*
 * Clicks the page once and checks that four players, taken one after another, had all been loaded
 * by that click.
 */
import { expect, test, vi } from 'vitest';
import { livePlayer } from './live_players.ts';

test('the tap that opens an audio room prepares a player for each of its four voices', () => {
  const loaded = vi.spyOn(HTMLMediaElement.prototype, 'load');
  document.body.click();
  for (let seat = 0; seat < 4; seat++) {
    const player = livePlayer();
    expect(loaded.mock.contexts).toContain(player);
    // A player without `srcObject` counts as free, so without this line the next round would get
    // the same one again.
    player.srcObject = new MediaStream();
  }
});
