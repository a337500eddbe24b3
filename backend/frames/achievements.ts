import { day, minute } from '../../contract/durations.ts';
import { isSentGift } from '../gifts/gift_statement_texts.ts';
import { phrase } from '../i18n/phrases.ts';
import { Lives } from '../lives/lives.ts';
import { sampleId } from '../people/sample_people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { frames, minMinutesPerDay } from './frame_catalog.ts';

/** Midnight in São Paulo, as UTC. */
const midnight = 3 * 60 * minute;
const minTimePerDay = minMinutesPerDay * minute;

/** Ana's live minutes on the last ten days. */
const anasDays = [95, 40, 72, 0, 65, 33, 0, 58, 71, 46];

interface Activity {
  /** Milliseconds live on the latest day, by days since 1970. The next live may still add to it. */
  live: Record<string, number>;
  /** Totals of all earlier days. `days` counts those that were long enough. */
  earlier?: { time: number; days: number };
  /** Diamonds given in lives, as decimal text. */
  diamonds: string;
}

export interface Progress {
  liveMinutes: number;
  liveDays: number;
  giftDiamonds: string;
}

const none = { time: 0, days: 0 };

/** Counts how long users were live and what they gave, for the frames that can be earned. */
export function setUpAchievements(service: Service): void {
  const achievements = service.provide(new Achievements(service));
  achievements.addAnasPast();
  const lives = service.get(Lives);
  lives.ended.subscribe(({ host, startedAt, endedAt, crowd }) => {
    if (!crowd) achievements.countAndNotify(host.id, () => achievements.addLive(host.id, startedAt!, endedAt!));
  });
  lives.giftSent.subscribe(({ person, gift, invented }) => {
    const diamonds = BigInt(gift.diamonds) * BigInt(gift.quantity);
    if (!invented) achievements.countAndNotify(person.id, () => achievements.addGift(person.id, diamonds));
  });
  service.onAccountDeletion((personId) => achievements.activities.delete(personId));
  service.persistRecords('deeds', achievements.activities);
}

export class Achievements {
  readonly activities = new Records<Activity>();

  constructor(private readonly service: Service) {}

  progressOf(personId: string): Progress {
    const { live, earlier = none, diamonds } = this.activities.get(personId) ?? { live: {}, diamonds: '0' };
    const times = { ...live };
    for (const { host, startedAt, crowd } of this.service.get(Lives).running()) {
      if (host.id === personId && !crowd) spread(times, startedAt!, this.service.clock.now());
    }
    const { time, days } = totalOf(earlier, Object.values(times));
    return { liveMinutes: Math.floor(time / minute), liveDays: days, giftDiamonds: diamonds };
  }

  /** Whether the progress is enough for a frame. Frames of rankings can't be claimed. */
  reaches(progress: Progress, { criterion, threshold }: { criterion: string; threshold?: number }): boolean {
    return threshold !== undefined && Object.hasOwn(progress, criterion)
      ? BigInt(progress[criterion as keyof Progress]) >= BigInt(threshold)
      : false;
  }

  /** Runs `count`, and notifies the user about frames that can be claimed since then. */
  countAndNotify(personId: string, count: () => void): void {
    const before = this.progressOf(personId);
    count();
    const now = this.progressOf(personId);
    for (const frame of frames) {
      if (!this.reaches(now, frame) || this.reaches(before, frame)) continue;
      this.service.notifications.add(personId, {
        type: 'frame.granted',
        title: phrase('Você conquistou uma moldura'),
        body: phrase('A moldura {0} já pode ser resgatada.', phrase(frame.name)),
        data: { appPath: '/molduras' },
      });
    }
  }

  /** Call in the order of the lives. */
  addLive(personId: string, start: number, end: number): void {
    const activity = this.of(personId);
    spread(activity.live, start, end);
    addUpEarlierDays(activity);
  }

  addGift(personId: string, diamonds: bigint): void {
    const activity = this.of(personId);
    activity.diamonds = `${BigInt(activity.diamonds) + diamonds}`;
  }

  addAnasPast(): void {
    const { clock, wallets } = this.service;
    const ana = sampleId(0);
    for (const [index, minutes] of [...anasDays.entries()].reverse()) {
      const start = clock.now() - (index + 1) * day;
      this.addLive(ana, start, start + minutes * minute);
    }
    for (const { label, amount } of wallets.movements(ana)) {
      if (isSentGift(label)) this.addGift(ana, -BigInt(amount));
    }
  }

  /** For changes: the returned object is saved. */
  private of(personId: string): Activity {
    const activity = this.activities.get(personId) ?? { live: {}, diamonds: '0' };
    this.activities.set(personId, activity);
    return activity;
  }
}

function totalOf({ time, days }: typeof none, times: number[]): typeof none {
  return {
    time: times.reduce((sum, each) => sum + each, time),
    days: days + times.filter((each) => each >= minTimePerDay).length,
  };
}

function addUpEarlierDays(activity: Activity): void {
  // Integer keys are in ascending order.
  const days = Object.entries(activity.live);
  activity.live = Object.fromEntries(days.splice(-1));
  const times = days.map(([, time]) => time);
  activity.earlier = totalOf(activity.earlier ?? none, times);
}

/** Splits the time between two timestamps into days. */
function spread(times: Record<string, number>, start: number, end: number): void {
  for (let from = start; from < end; ) {
    const date = Math.floor((from - midnight) / day);
    const until = Math.min(end, (date + 1) * day + midnight);
    times[date] = (times[date] ?? 0) + until - from;
    from = until;
  }
}
