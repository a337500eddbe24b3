import { day } from '../../contract/durations.ts';
import type { Person } from '../people/people.ts';
import { entrances } from '../shop/entrances.ts';
import { benefitLevels, benefitsOf } from './level_benefits.ts';

/** A user's SVIP membership and preferences. Stored with the user. */
export interface Membership {
  level: number;
  expiresAt: string;
  /** The levels whose style the user can wear, and until when. */
  styles: { level: number; expiresAt: string }[];
  preferences: Preferences;
  /** When the membership began. Missing for members from before plans were introduced. */
  since?: string;
  /** The current plan that was bought with diamonds. */
  plan?: MemberPlan;
}

export interface MemberPlan {
  id: string;
  startedAt: string;
  expiresAt: string;
  /** The level that the plan has reached. */
  level: number;
  /** Whether missions can raise the level, up to 10. */
  rises: boolean;
  /** Progress towards the next level: hosts whose lives were visited and liked, and watched time in milliseconds. */
  progress?: { visited: string[]; liked: string[]; watched: number };
  /** The time that was counted on the plan's current day, which has a daily limit. */
  day?: { start: number; credited: number };
  /** Watched time is counted up to this timestamp. */
  countedUntil?: number;
}

export interface Preferences {
  /** The level whose style the user wears. Null means the highest one. */
  styleLevel: number | null;
  anonymousRanking: boolean;
  friendsOnly: boolean;
  showAvatarFrame: boolean;
  showLiveBubble: boolean;
  showEntrance: boolean;
  /** Separate levels for frame, bubble and entrance. Null means `styleLevel`. */
  frameStyleLevel: number | null;
  bubbleStyleLevel: number | null;
  arrivalStyleLevel: number | null;
}

export const defaultPreferences: Preferences = {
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

/** Returns the style for one purpose: the one chosen for it, or the general one, or the highest that the user owns. */
export function wornStyle({ styles, preferences }: Membership, chosen: number | null) {
  const owned = (wanted: number | null) => styles.find(({ level }) => level === wanted);
  return owned(chosen) ?? owned(preferences.styleLevel) ?? styles.toSorted((a, b) => b.level - a.level)[0];
}

/** Raises a user to a level, with all styles up to it. Styles that last longer keep their date. */
export function raiseLevel(
  person: Person,
  { level, expiresAt, now }: { level: number; expiresAt: string; now: string },
): Membership {
  const ends = new Map(person.svip?.styles.map((style) => [style.level, style.expiresAt]));
  for (let opened = 1; opened <= level; opened++) {
    if ((ends.get(opened) ?? '') < expiresAt) ends.set(opened, expiresAt);
  }
  const styles = [...ends].map(([level, expiresAt]) => ({ level, expiresAt })).sort((a, b) => a.level - b.level);
  const earlier = person.svip?.preferences ?? {
    ...defaultPreferences,
    anonymousRanking: person.anonymousRanking ?? false,
  };
  const preferences = { ...earlier, styleLevel: null };
  person.svip = { since: now, ...person.svip, ...highestOf(styles), styles, preferences };
  person.hidesInRankings ||= mayHide(person.svip) && preferences.anonymousRanking;
  return person.svip;
}

/** Whether a member can be anonymous in rankings. */
export const mayHide = ({ level }: Membership): boolean => level >= benefitLevels.anonymousRanking!;

/** The highest style determines the level of the membership. */
export function highestOf(styles: Membership['styles']): Pick<Membership, 'level' | 'expiresAt'> {
  const { level, expiresAt } = styles.toSorted((a, b) => b.level - a.level)[0]!;
  return { level, expiresAt };
}

/** A user's level and benefits. The level is 0 without a membership. */
export function svipOf({ svip }: Person) {
  const { level, expiresAt } = svip ?? { level: 0, expiresAt: null };
  return { level, expiresAt, benefits: benefitsOf(level) };
}

/** The public part of a membership, which is sent with the user's frame. */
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

/** The frame of the membership, which takes precedence over others. Undefined if it isn't worn. */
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

/** The membership's frames for the collection page. */
export function memberFrames({ svip }: Person, now: number) {
  return (svip?.styles ?? []).map((style) => ({
    ...frameOfStyle(style),
    owned: true,
    eligible: true,
    price: '0',
    durationDays: Math.ceil((Date.parse(style.expiresAt) - now) / day),
    criterion: 'svipLevel',
    threshold: style.level,
  }));
}

/**
 * Wears a frame of the membership, or takes it off if `id` is null, which shows the frame from the collection. Returns
 * false if the user doesn't own such a frame.
 */
export function wearMemberFrame({ svip }: Person, id: string | null): boolean {
  const style = svip?.styles.find(({ level }) => `svip-${level}` === id);
  if (!svip || (id !== null && !style)) return false;
  svip.preferences.showAvatarFrame = id !== null;
  if (style) svip.preferences.frameStyleLevel = style.level;
  return true;
}

/** The level of the entrance animation, from 1 to 10. Undefined if the user has none. */
export function arrivalLevelOf(person: Person): number | undefined {
  const bought = entrances.wornBy(person);
  if (bought) return bought.level;
  const { svip } = person;
  if (!svip?.preferences.showEntrance) return undefined;
  return wornStyle(svip, svip.preferences.arrivalStyleLevel)?.level;
}
