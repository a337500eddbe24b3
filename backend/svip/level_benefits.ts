import type { Person } from '../people/people.ts';

/** The lowest level that includes each benefit. */
export const benefitLevels: Readonly<Record<string, number>> = {
  title: 1,
  avatarFrame: 1,
  liveBubble: 1,
  nickname: 1,
  entrance: 1,
  specialLike: 1,
  exclusiveGift: 1,
  chatEmoji: 2,
  rechargeDiscount: 3,
  profileCard: 3,
  privateBubble: 3,
  liveFrame: 4,
  invitationCard: 4,
  anonymousRanking: 5,
  audioTheme: 5,
  enhancedEntrance: 8,
  superLike: 10,
};

/** The discount on recharges by level, in percent. */
export const rechargeDiscounts = [0, 0, 2, 3, 4, 5, 6, 8, 10, 12];

export const discountOf = ({ svip }: Person): number => rechargeDiscounts[(svip?.level ?? 0) - 1] ?? 0;

export function benefitsOf(level: number): Record<string, boolean> {
  return Object.fromEntries(Object.entries(benefitLevels).map(([benefit, minLevel]) => [benefit, level >= minLevel]));
}
