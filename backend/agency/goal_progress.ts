/*
 * Measures what an agency member achieved this month and sets it against the coach's goal.
 * `performanceOf` adds up live time per UTC day and the diamonds received, `goalsOf` lists the
 * goals by month, and `progressOf` combines one such goal with one performance. Nothing is stored:
 * results are computed from the clock, the past lives and the gift history at each call.
 */
import { day, hour } from '../../contract/durations.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { PastLives } from '../lives/past_lives.ts';
import type { Service } from '../service.ts';
import type { Membership } from './agencies.ts';
import { type MonthlyGoal, type Team, timeToWelcome } from './coaches_and_goals.ts';

/** For a day to count as active. */
const minActiveSeconds = 5 * 60;
const shownMonths = 3;

interface Performance {
  seconds: number;
  activeDays: number;
  diamonds: number;
  measurementComplete: boolean;
  unmeasuredLiveCount: number;
}

/** A member's measured results of this month (UTC), counted from when they joined. */
export function performanceOf(service: Service, { personId, joinedAt = 0 }: Membership): Performance {
  const now = service.clock.now();
  const start = Math.max(joinedAt, monthStart(now));
  const lives = service.get(PastLives).of(personId, start);
  const byDay = new Map<number, number>();
  for (const { startedAt, endedAt = now, isUnmeasured } of lives) {
    if (isUnmeasured) continue;
    // Splits a live at UTC midnight so that each day gets its own share. A live from 23:50 to
    // 00:10 adds 600 seconds to both days, and both count as active. A live that is still running
    // is measured up to now.
    for (let from = Math.max(start, startedAt); from < endedAt; ) {
      const today = Math.floor(from / day);
      const until = Math.min(endedAt, (today + 1) * day);
      byDay.set(today, (byDay.get(today) ?? 0) + (until - from) / 1000);
      from = until;
    }
  }
  const seconds = [...byDay.values()];
  const unmeasuredLiveCount = lives.filter(({ isUnmeasured }) => isUnmeasured).length;
  // The gift history has hourly totals, so the start is rounded down.
  const received = service.get(GiftHistory).received(Math.floor(start / hour) * hour, now);
  return {
    seconds: Math.floor(seconds.reduce((sum, part) => sum + part, 0)),
    activeDays: seconds.filter((part) => part >= minActiveSeconds).length,
    diamonds: Number(received.find((total) => total.personId === personId)?.diamonds ?? 0n),
    measurementComplete: unmeasuredLiveCount === 0,
    unmeasuredLiveCount,
  };
}

/** The goals of the last three months, newest first. Empty until the coach has welcomed the member. */
export function goalsOf({ clock }: Service, { joinedAt = 0 }: Membership, { goal }: Team) {
  if (clock.now() < joinedAt + timeToWelcome) return [];
  const goals: (MonthlyGoal & { period: string })[] = [];
  let month = monthStart(clock.now());
  while (goals.length < shownMonths) {
    goals.push({ period: new Date(month).toISOString().slice(0, 10), ...goal });
    // Stops at the month of joining. Someone who joined on 10 March sees two goals in April, for
    // April and March.
    if (month <= joinedAt) break;
    // One millisecond before a month starts lies in the previous month, which also works across a
    // change of year.
    month = monthStart(month - 1);
  }
  return goals;
}

/** Compares a member's results with the monthly goal. */
export function progressOf({ period, guidance, ...goal }: MonthlyGoal & { period: string }, done: Performance) {
  const { measurementComplete } = done;
  // A target of 0 yields the ratio 0 instead of a division by zero. The ratio may exceed 1, but
  // `remaining` stops at 0: a target of 600 with 150 done gives 0.25 and 450.
  const metric = (target: number, actual: number, isMeasured: boolean) => ({
    target,
    actual,
    ratio: target > 0 ? actual / target : 0,
    remaining: Math.max(0, target - actual),
    measurementComplete: isMeasured,
  });
  // Lives without a measurement leave minutes and days incomplete. Diamonds come from the gift
  // history instead, so they are always marked complete.
  return {
    period: period.slice(0, 7),
    guidance,
    measurementComplete,
    minutes: metric(goal.minutes, Math.floor(done.seconds / 60), measurementComplete),
    days: metric(goal.days, done.activeDays, measurementComplete),
    diamonds: metric(goal.diamonds, done.diamonds, true),
  };
}

function monthStart(time: number): number {
  const date = new Date(time);
  return Date.UTC(date.getUTCFullYear(), date.getUTCMonth());
}
