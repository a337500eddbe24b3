import type { Person } from '../people/people.ts';
import { entrances } from '../shop/entrances.ts';
import { benefitsOf } from './level_benefits.ts';

/** What somebody has as a member, and how they want to be seen. It is written on the person, and kept with them. */
export interface Membership {
  level: number;
  expiresAt: string;
  /** The levels whose looks they own, each with its end. */
  styles: { level: number; expiresAt: string }[];
  preferences: Preferences;
  /** When it began; absent for those from before the first plans. */
  since?: string;
  /** Bought with diamonds, and not over yet. */
  plan?: MemberPlan;
}

export interface MemberPlan {
  id: string;
  startedAt: string;
  expiresAt: string;
  /** The level that it has reached. */
  level: number;
  /** With missions, up to the tenth. */
  rises: boolean;
  /** Towards the next level: whose lives were visited and liked, and the time watched in milliseconds. */
  progress?: { visited: string[]; liked: string[]; watched: number };
  /** The time that has counted on one day of the plan, which may not be without end. */
  day?: { start: number; credited: number };
  /** Everything before has been counted. */
  countedUntil?: number;
}

export interface Preferences {
  /** The level whose looks they wear; null for their own. */
  styleLevel: number | null;
  anonymousRanking: boolean;
  friendsOnly: boolean;
  showAvatarFrame: boolean;
  showLiveBubble: boolean;
  showEntrance: boolean;
  /** A level of its own for one of the looks; null follows `styleLevel`. */
  frameStyleLevel: number | null;
  bubbleStyleLevel: number | null;
  arrivalStyleLevel: number | null;
}

export const firstPreferences: Preferences = {
  styleLevel: null,
  anonymousRanking: false,
  friendsOnly: false,
  showAvatarFrame: true,
  showLiveBubble: true,
  showEntrance: true,
  frameStyleLevel: null,
  bubbleStyleLevel: null,
  arrivalStyleLevel: null,
};

/** The style shown for one purpose: the one chosen for it, else the general one, else the highest that is owned. */
export function wornStyle({ styles, preferences }: Membership, chosen: number | null) {
  const owned = (wanted: number | null) => styles.find(({ level }) => level === wanted);
  return owned(chosen) ?? owned(preferences.styleLevel) ?? styles.toSorted((a, b) => b.level - a.level)[0];
}

/** Gives somebody a level with all looks up to it, and puts them on. What they have for longer stays. */
export function raise(
  person: Person,
  { level, expiresAt, now }: { level: number; expiresAt: string; now: string },
): Membership {
  const ends = new Map(person.svip?.styles.map((style) => [style.level, style.expiresAt]));
  for (let opened = 1; opened <= level; opened++) {
    if ((ends.get(opened) ?? '') < expiresAt) ends.set(opened, expiresAt);
  }
  const styles = [...ends].map(([level, expiresAt]) => ({ level, expiresAt })).sort((a, b) => a.level - b.level);
  const preferences = { ...(person.svip?.preferences ?? firstPreferences), styleLevel: null };
  person.svip = { since: now, ...person.svip, ...highestOf(styles), styles, preferences };
  return person.svip;
}

/** The level that somebody has: that of their highest look. */
export function highestOf(styles: Membership['styles']): Pick<Membership, 'level' | 'expiresAt'> {
  const { level, expiresAt } = styles.toSorted((a, b) => b.level - a.level)[0]!;
  return { level, expiresAt };
}

/** What somebody's membership is worth; level 0 without one. */
export function svipOf({ svip }: Person) {
  const { level, expiresAt } = svip ?? { level: 0, expiresAt: null };
  return { level, expiresAt, benefits: benefitsOf(level) };
}

/** The membership as everybody may see it beside somebody's frame; null for whoever has none. */
export function memberView({ svip }: Person) {
  if (!svip) return null;
  const { preferences } = svip;
  const general = wornStyle(svip, null);
  const frame = wornStyle(svip, preferences.frameStyleLevel);
  const bubble = wornStyle(svip, preferences.bubbleStyleLevel);
  const arrival = wornStyle(svip, preferences.arrivalStyleLevel);
  return {
    level: svip.level,
    expiresAt: svip.expiresAt,
    styleLevel: general?.level ?? 0,
    styleExpiresAt: general?.expiresAt ?? null,
    benefits: benefitsOf(svip.level),
    appearance: {
      frameLevel: frame?.level ?? 0,
      bubbleLevel: bubble?.level ?? 0,
      arrivalLevel: arrival?.level ?? 0,
      showAvatarFrame: preferences.showAvatarFrame,
      showLiveBubble: preferences.showLiveBubble,
      showEntrance: preferences.showEntrance,
      frameExpiresAt: frame?.expiresAt ?? null,
      bubbleExpiresAt: bubble?.expiresAt ?? null,
      arrivalExpiresAt: arrival?.expiresAt ?? null,
    },
  };
}

/** The frame of the membership, which lies over every other; nothing when it isn't worn. */
export function memberFrame({ svip }: Person) {
  if (!svip?.preferences.showAvatarFrame) return undefined;
  const style = wornStyle(svip, svip.preferences.frameStyleLevel);
  if (!style) return undefined;
  return frameOfStyle(style);
}

const frameOfStyle = ({ level, expiresAt }: Membership['styles'][number]) => ({
  id: `svip-${level}`,
  name: `SVIP ${level}`,
  source: 'svip',
  enabled: true,
  animated: true,
  expiresAt,
});

/** The frames that a member owns, as their collection shows them. */
export function memberFrames({ svip }: Person, now: number) {
  return (svip?.styles ?? []).map((style) => ({
    ...frameOfStyle(style),
    owned: true,
    eligible: true,
    price: '0',
    durationDays: Math.ceil((Date.parse(style.expiresAt) - now) / 86_400_000),
    criterion: 'svipLevel',
    threshold: style.level,
  }));
}

/** Puts on a frame of the membership; null shows the one from the collection. False when it is none that they own. */
export function wearMemberFrame({ svip }: Person, id: string | null): boolean {
  const style = svip?.styles.find(({ level }) => `svip-${level}` === id);
  if (!svip || (id !== null && !style)) return false;
  svip.preferences.showAvatarFrame = id !== null;
  if (style) svip.preferences.frameStyleLevel = style.level;
  return true;
}

/** How festively somebody enters a live, from 1 to 10; nothing for those who enter like everybody. */
export function arrivalLevelOf(person: Person): number | undefined {
  const bought = entrances.wornBy(person);
  if (bought) return bought.level;
  const { svip } = person;
  if (!svip?.preferences.showEntrance) return undefined;
  return wornStyle(svip, svip.preferences.arrivalStyleLevel)?.level;
}
