/*
 * Tests the formatted figures of an ended live from two sides. The table passes raw room and
 * summary data straight to `endedFigures` and compares just the figures that a case lists. The
 * last test lets a fake live run on a held clock until its controller has ended, then formats the
 * length from the controller's own room and summary.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { JsonMap } from '../../../data/json.ts';
import { FakeLive, holdTime, pass } from '../../../testing/fake_live.ts';
import { LiveRoom } from '../../room/live_room.ts';
import { endedFigures } from './ended_figures.ts';

/**
 * Lies 125 seconds before `endedAt`, hence the expected 2 min 5 s for a room that has no final
 * summary.
 */
const startedAt = '2026-12-30T10:00:00Z';
const endedAt = '2026-12-30T10:02:05Z';

interface Case {
  what: string;
  room?: JsonMap;
  summary?: JsonMap;
  figures: Partial<ReturnType<typeof endedFigures>>;
}

// In the first case 3725 s become 62 min 5 s, because minutes don't roll over into hours, and the
// null peak falls through to the room's 2. The diamond amount is 2^53 + 1, which a JavaScript
// number can't hold, so rounding on the way would show.
test.each<Case>([
  {
    what: 'the final figures before those of the room',
    room: { uniqueViewers: 3, peakViewers: 2, earnedCoins: '1', receivedDiamonds: '5' },
    summary: { durationSeconds: 3725, uniqueViewers: 9, peakViewers: null, earnedCoins: '912.50' },
    figures: { duration: '62 min 5 s', uniqueViewers: '9', peakViewers: '2', earned: '912,5', receivedDiamonds: '5' },
  },
  {
    what: 'the figures of the room without final ones',
    room: { startedAt, endedAt },
    figures: { duration: '2 min 5 s' },
  },
  {
    what: 'diamonds in an audio room that pays with them',
    room: { source: 'audio', rewardMode: 'diamonds', earnedDiamonds: '9007199254740993', earnedCoins: '7' },
    figures: { inDiamonds: true, earned: '9.007.199.254.740.993' },
  },
  {
    what: 'zeros if nothing is known',
    figures: { duration: '0 min 0 s', giftCount: '0', inDiamonds: false, earned: '—', receivedDiamonds: '0' },
  },
])('the summary of an ended live shows $what', ({ room, summary, figures }) => {
  expect(endedFigures({ room: room && new LiveRoom(room), summary })).toMatchObject(figures);
});

test.each([
  { end: 'its host ends it', isEndedByHost: true, duration: '1 min 5 s' },
  { end: 'a heartbeat is refused', isEndedByHost: false, duration: '1 min 10 s' },
])('a live that the back-end has forgotten was as long as until $end', async ({ isEndedByHost, duration }) => {
  holdTime(startedAt);
  onTestFinished(() => void vi.useRealTimers());
  const live = new FakeLive();
  onTestFinished(() => live.controller.dispose());
  live.live = { startedAt };
  live.join = { role: 'publisher' };
  await live.watch();
  await pass(65_000);
  // Refused only from now on, so that joining and the first 65 seconds work normally.
  for (const path of ['/lives/:id/heartbeat', '/lives/:id/end']) {
    live.backend.on('POST', path, () => {
      throw live.backend.refuse(404, 'LIVE_NOT_FOUND');
    });
  }
  if (isEndedByHost) await live.controller.ending.request();
  // Both cases wait equally long. After the host's end the length must stay at 65 s, while the
  // other live goes on until a heartbeat is refused at 70 s.
  await pass(20_000);
  const { phase, room, facts } = live.controller;
  expect([phase, endedFigures({ room, summary: facts.summary }).duration]).toEqual(['ended', duration]);
});
