import { earnedPerDiamond } from '../gifts/giving.ts';
import { Records } from '../records.ts';
import { coinText } from '../wallets.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';

const hour = 60 * 60_000;
const day = 24 * hour;
const remembered = 30 * day;
const mostLives = 10;

interface Session {
  hostId: string;
  title: string;
  startedAt: number;
  /** Absent while the live runs. */
  endedAt?: number;
  peak: number;
  visitors: string[];
  supporters: string[];
  diamonds: string;
}

/** What streamers see of their lives of the last 7 or 30 days. */
export function streamerOverview(lives: Lives): void {
  const { clock, router } = lives.service;
  const ended = new Records<Session>();

  lives.onEnd((room) => {
    // Sample lives begin again with every start, and a live that never went on air is none.
    if (!room.crowd && room.endedAt! > room.startedAt!) ended.set(room.id, sessionOf(room));
  });
  clock.every(hour, () => {
    for (const [id, { endedAt }] of ended) if (endedAt! < clock.now() - remembered) ended.delete(id);
  });
  lives.service.keepRecords('ended lives', ended);

  router.on('GET', '/streamer/overview', ({ person, query }) => {
    const now = clock.now();
    const start = now - (query.get('days') === '30' ? 30 : 7) * day;
    const running = lives.unfinished().filter(({ status }) => status === 'live');
    const sessions = [...ended.values(), ...running.map(sessionOf)]
      .filter(({ hostId, endedAt = now }) => hostId === person.id && endedAt > start)
      .sort((a, b) => b.startedAt - a.startedAt);
    const seconds = ({ startedAt, endedAt = now }: Session) =>
      Math.floor((endedAt - Math.max(startedAt, start)) / 1000);
    const diamonds = sessions.reduce((sum, session) => sum + BigInt(session.diamonds), 0n);
    return {
      totals: {
        sessions: sessions.length,
        sessionSeconds: sessions.reduce((sum, session) => sum + seconds(session), 0),
        diamonds: `${diamonds}`,
        coins: coinText(diamonds * earnedPerDiamond),
        supporters: new Set(sessions.flatMap(({ supporters }) => supporters)).size,
        newViewers: new Set(sessions.flatMap(({ visitors }) => visitors)).size,
        peakViewers: Math.max(0, ...sessions.map(({ peak }) => peak)),
      },
      lives: sessions.slice(0, mostLives).map((session) => ({
        status: session.endedAt === undefined ? 'live' : 'ended',
        title: session.title,
        startedAt: new Date(session.startedAt).toISOString(),
        sessionSeconds: seconds(session),
        receivedDiamonds: session.diamonds,
      })),
    };
  });
}

function sessionOf(room: Room): Session {
  return {
    hostId: room.host.id,
    title: room.details.title,
    startedAt: room.startedAt!,
    endedAt: room.endedAt,
    peak: room.peakViewers,
    visitors: [...room.visitors],
    supporters: [...room.supporters.keys()].map(({ id }) => id),
    diamonds: `${room.receivedDiamonds}`,
  };
}
