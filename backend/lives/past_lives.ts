import { hour, minute } from '../../contract/durations.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { isInteger } from '../http/router.ts';
import { Records } from '../restart/records.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';

/** As long as the longest month, because goals are monthly. */
const remembered = 31 * 24 * hour;

/** A live that is running or has ended. */
export interface HostedLive {
  hostId: string;
  title: string;
  startedAt: number;
  /** Undefined while the live is running. */
  endedAt?: number;
  /** Whether the media went over LiveKit, so that the back-end can't tell how long it was sent. */
  isUnmeasured?: boolean;
  peak: number;
  visitors: string[];
  supporters: string[];
  diamonds: string;
}

/** The lives of the last month and those that are running, for the overview of streamers and the goals of agencies. */
export class PastLives {
  private readonly endedLives = new Records<HostedLive>();

  constructor(private readonly lives: Lives) {
    const { clock, dev } = lives.service;
    lives.ended.subscribe((room) => {
      // Skips sample lives, which start again with the back-end, and lives that never started.
      if (!room.crowd && room.endedAt! > room.startedAt!) this.endedLives.set(room.id, this.read(room));
    });
    clock.every(hour, () => {
      for (const [id, { endedAt }] of this.endedLives)
        if (endedAt! < clock.now() - remembered) this.endedLives.delete(id);
    });
    lives.service.persistRecords('ended lives', this.endedLives);
    lives.service.onAccountDeletion((personId) => {
      for (const [id, { hostId }] of this.endedLives) if (hostId === personId) this.endedLives.delete(id);
    });

    dev.on(
      'POST',
      '/dev/held-live',
      'adds a past live of a user: {person, minutes?, minutesAgo?, unmeasured?}',
      ({ body }) => {
        const hostId = personNamed(lives.service, body.person).id;
        const endedAt = clock.now() - (isInteger(body.minutesAgo) ? body.minutesAgo : 0) * minute;
        const startedAt = endedAt - (isInteger(body.minutes) ? body.minutes : 60) * minute;
        const isUnmeasured = body.unmeasured === true;
        const figures = { peak: 0, visitors: [], supporters: [], diamonds: '0' };
        const live = { hostId, title: 'Live de teste', startedAt, endedAt, isUnmeasured, ...figures };
        this.endedLives.set(`test ${hostId} ${endedAt}`, live);
        return { live };
      },
    );
  }

  /** The host's lives that were running after `since`, latest first. */
  of(hostId: string, since: number): HostedLive[] {
    const running = this.lives.running().filter(({ host }) => host.id === hostId);
    return [...this.endedLives.values(), ...running.map((room) => this.read(room))]
      .filter((live) => live.hostId === hostId && (live.endedAt ?? Number.POSITIVE_INFINITY) > since)
      .sort((a, b) => b.startedAt - a.startedAt);
  }

  private read(room: Room): HostedLive {
    return {
      hostId: room.host.id,
      title: room.details.title,
      startedAt: room.startedAt!,
      endedAt: room.endedAt,
      ...(this.lives.livekit && !room.crowd && { isUnmeasured: true }),
      peak: room.peakViewers,
      visitors: [...room.visitors],
      supporters: [...room.supporters.keys()].map(({ id }) => id),
      diamonds: `${room.receivedDiamonds}`,
    };
  }
}
