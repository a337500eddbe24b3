import { day } from '../../contract/durations.ts';
import { earnedPerDiamond } from '../gifts/giving.ts';
import { coinText } from '../money/wallets.ts';
import type { Service } from '../service.ts';
import type { HostedLive, PastLives } from './past_lives.ts';

const maxLives = 10;

/** The overview of a host's lives during the last 7 or 30 days. */
export function setUpStreamerOverview({ clock, router }: Service, past: PastLives): void {
  router.on('GET', '/streamer/overview', ({ person, query }) => {
    const now = clock.now();
    const start = now - (query.get('days') === '30' ? 30 : 7) * day;
    const lives = past.of(person.id, start);
    const seconds = ({ startedAt, endedAt = now }: HostedLive) =>
      Math.floor((endedAt - Math.max(startedAt, start)) / 1000);
    const diamonds = lives.reduce((sum, live) => sum + BigInt(live.diamonds), 0n);
    return {
      totals: {
        sessions: lives.length,
        sessionSeconds: lives.reduce((sum, live) => sum + seconds(live), 0),
        diamonds: `${diamonds}`,
        coins: coinText(diamonds * earnedPerDiamond),
        supporters: new Set(lives.flatMap(({ supporters }) => supporters)).size,
        newViewers: new Set(lives.flatMap(({ visitors }) => visitors)).size,
        peakViewers: Math.max(0, ...lives.map(({ peak }) => peak)),
      },
      lives: lives.slice(0, maxLives).map((live) => ({
        status: live.endedAt === undefined ? 'live' : 'ended',
        title: live.title,
        startedAt: new Date(live.startedAt).toISOString(),
        sessionSeconds: seconds(live),
        receivedDiamonds: live.diamonds,
      })),
    };
  });
}
