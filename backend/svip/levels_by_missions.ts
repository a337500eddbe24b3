import { day, minute, second } from '../../contract/durations.ts';
import { Lives } from '../lives/lives.ts';
import type { Peer } from '../lives/room.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { type MemberPlan, raiseLevel } from './membership.ts';

const minVisitTime = 3 * minute;
const maxLevel = 10;
/** Limited, so that members don't leave a live running all night. */
const dailyLimit = 120 * minute;

const empty = { visited: [], liked: [], watched: 0 };

const targetsOf = (level: number) => ({ lives: 1 + Math.ceil(level / 2), minutes: 15 * level });

/** The progress of a plan's missions, as the member sees it. */
export function planView(plan: MemberPlan, now: number) {
  const { id, expiresAt, level } = plan;
  const isRising = plan.rises && level < maxLevel;
  const { lives, minutes } = targetsOf(level + 1);
  const { visited, liked, watched } = plan.progress ?? empty;
  const mission = (type: string, done: number, target: number) => ({
    type,
    completed: done >= target,
    current: Math.min(done, target),
    target,
  });
  const { start, credited } = dayOf(plan, now);
  return {
    planId: id,
    expiresAt,
    earnedLevel: level,
    nextLevel: isRising ? level + 1 : null,
    missions: isRising
      ? [
          mission('visit_lives', visited.length, lives),
          mission('watch_minutes', Math.floor(watched / minute), minutes),
          mission('like_lives', liked.length, lives),
        ]
      : [],
    dailyWatch: {
      creditedSeconds: Math.floor(credited / second),
      limitSeconds: isRising ? dailyLimit / second : 0,
      resetsAt: new Date(start + day).toISOString(),
    },
  };
}

/** Counts how members watch and like other users' lives, and raises their level when all missions are completed. */
export function setUpMissions(service: Service): void {
  const { clock, people } = service;
  const lives = service.get(Lives);

  /** Returns the user's plan if its missions can still raise the level. */
  const risingPlan = ({ svip }: Person): MemberPlan | undefined => {
    const plan = svip?.plan;
    const rises = plan?.rises && plan.level < maxLevel && Date.parse(plan.expiresAt) > clock.now();
    return rises ? plan : undefined;
  };

  function rise(person: Person, plan: MemberPlan): void {
    if (!planView(plan, clock.now()).missions.every(({ completed }) => completed)) return;
    plan.level++;
    plan.progress = { ...empty };
    raiseLevel(person, { level: plan.level, expiresAt: plan.expiresAt, now: clock.iso() });
    people.looksChanged.emit(person);
  }

  lives.liked.subscribe((room, person) => {
    const plan = risingPlan(person);
    if (!plan || room.host.id === person.id) return;
    const progress = plan.progress ?? empty;
    plan.progress = { ...progress, liked: [...new Set([...progress.liked, room.host.id])] };
    rise(person, plan);
  });

  clock.every(5 * second, () => {
    const watching = new Map<Person, { host: string; peer: Peer }[]>();
    for (const room of lives.running()) {
      for (const peer of room.peers.values()) {
        if (peer.isInvented || peer.person.id === room.host.id || !risingPlan(peer.person)) continue;
        watching.set(peer.person, [...(watching.get(peer.person) ?? []), { host: room.host.id, peer }]);
      }
    }
    for (const [person, visits] of watching) {
      const plan = risingPlan(person)!;
      count(plan, visits);
      rise(person, plan);
    }
  });
}

/**
 * Adds the watched time up to the last heartbeat, because a silent client may not be watching. Parallel windows don't
 * count twice.
 */
function count(plan: MemberPlan, visits: { host: string; peer: Peer }[]): void {
  const from = Math.max(
    plan.countedUntil ?? Date.parse(plan.startedAt),
    Math.min(...visits.map(({ peer }) => peer.joinedAt)),
  );
  const until = Math.max(...visits.map(({ peer }) => peer.seenAt));
  const progress = plan.progress ?? empty;
  const bought = Date.parse(plan.startedAt);
  const visited = visits
    .filter(({ peer }) => peer.seenAt - Math.max(peer.joinedAt, bought) >= minVisitTime)
    .map(({ host }) => host);
  const { start, credited } = dayOf(plan, until);
  const more = Math.max(0, Math.min(until - from, dailyLimit - credited));
  plan.countedUntil = Math.max(until, from);
  plan.day = { start, credited: credited + more };
  plan.progress = {
    ...progress,
    visited: [...new Set([...progress.visited, ...visited])],
    watched: progress.watched + more,
  };
}

/** The plan's current day, in periods of 24 hours since the purchase. */
function dayOf({ startedAt, day: counted }: MemberPlan, now: number) {
  const bought = Date.parse(startedAt);
  const start = bought + Math.max(0, Math.floor((now - bought) / day)) * day;
  return { start, credited: counted?.start === start ? counted.credited : 0 };
}
