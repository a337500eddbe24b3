import { readDate, readInstant } from '../data/instant.ts';
import { type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { type MemberPlan, readMemberPlan, readSentDate, type SentDate } from './plans/member_plan.ts';
import { type SvipPlanOffer, svipWebPlans } from './plans/plan_offer.ts';
import { type PrivilegeKey, privileges } from './privilege_texts.ts';

/** Levels are either earned with recharges or bought as plans. */
type AcquisitionMode = 'recharge' | 'plan';

/** The signed-in user's membership, and how they can reach other levels. */
export interface SvipState {
  enabled: boolean;
  /** The user's highest level; 0 for non-members. */
  activeLevel: number;
  expiresAt: Date | undefined;
  /** The level whose style the user wears. */
  equippedLevel: number;
  /** The levels that the user owns. Each has its own expiry. */
  styles: readonly OwnedStyle[];
  /** The level that continues when `activeLevel` expires. */
  afterwards: OwnedStyle | undefined;
  /** The user's choices for frame and bubble. Level 0 means the same as `equippedLevel`. */
  preferences: {
    showAvatarFrame: boolean;
    showLiveBubble: boolean;
    frameStyleLevel: number;
    bubbleStyleLevel: number;
  };
  /** Whether the user can be and is anonymous in rankings, and the levels that allow it. */
  rankingPrivacy: { enabled: boolean; eligible: boolean; active: boolean; levels: readonly number[] };
  /** The first level that includes each privilege; 0 if none does. */
  benefitLevels: Readonly<Record<PrivilegeKey, number>>;
  /** From this month's recharges. */
  points: bigint;
  /** What each of the ten levels requires and gives while levels are earned with recharges. */
  goals: ReadonlyArray<{ points: bigint; monthlyDiamonds: bigint; discountPercent: string }>;
  plan: MemberPlan | undefined;
  /** The plans that the page lists. */
  offers: readonly SvipPlanOffer[];

  /** The mode in which the user's membership is shown. */
  mode: AcquisitionMode | undefined;
  /** The mode for new members. */
  globalMode: AcquisitionMode | undefined;
  /** The mode in which the user can reach levels now. None while their membership is still in the other mode. */
  openMode: AcquisitionMode | undefined;
  /** The last change of mode, while the user's old membership continues. */
  legacyTransition: LegacyTransition | undefined;
  /** The announced next change of mode. */
  pendingTransition: Transition | undefined;

  /** For `ServerClock`. */
  serverTime: string | undefined;
  /** Timestamps at which a part of this state expires or changes. */
  changeTimes: readonly number[];
}

interface OwnedStyle {
  level: number;
  expiresAt: Date | undefined;
}

interface Transition {
  notice: string | undefined;
  effectiveAt: SentDate;
}

export interface LegacyTransition extends Transition {
  /** When the user's old membership ends. */
  legacyUntil: Date | undefined;
  /** Whether levels can still be reached in the old mode. */
  canAcquire: boolean;
}

/** Reads a response of GET /svip. */
export function readSvipState(json: JsonMap): SvipState {
  const activeLevel = jsonInt(json.activeLevel);
  const expiresAt = readDate(json.expiresAt);
  const styles = jsonList(json.styles).map(readStyle);
  const preferences = jsonMap(json.preferences);
  const privacy = jsonMap(json.rankingPrivacy);
  const benefitLevels = jsonMap(json.benefitLevels);
  const levels = jsonList(json.levels);
  return {
    enabled: json.enabled === true,
    activeLevel,
    expiresAt,
    equippedLevel: jsonInt(json.equippedLevel),
    styles,
    afterwards: styles
      .filter((style) => style.level < activeLevel && isAfter(style.expiresAt, expiresAt))
      .sort((a, b) => b.level - a.level)[0],
    preferences: {
      showAvatarFrame: preferences.showAvatarFrame !== false,
      showLiveBubble: preferences.showLiveBubble !== false,
      frameStyleLevel: jsonInt(preferences.frameStyleLevel),
      bubbleStyleLevel: jsonInt(preferences.bubbleStyleLevel),
    },
    rankingPrivacy: {
      enabled: privacy.enabled === true,
      eligible: privacy.eligible === true,
      active: privacy.active === true,
      levels: jsonList(privacy.levels).map(jsonInt),
    },
    benefitLevels: Object.fromEntries(
      privileges.map(({ key }) => [key, jsonInt(benefitLevels[key])]),
    ) as SvipState['benefitLevels'],
    points: jsonAmount(json.points),
    goals: Array.from({ length: 10 }, (_, index) => readGoal(jsonMap(levels[index]))),
    plan: readMemberPlan(jsonMap(json.membership)),
    offers: svipWebPlans(json),
    ...readModes(json),
    serverTime: jsonText(json.serverTime),
    changeTimes: changeTimesOf(json),
  };
}

function readStyle(json: unknown): OwnedStyle {
  const { level, expiresAt } = jsonMap(json);
  return { level: jsonInt(level), expiresAt: readDate(expiresAt) };
}

function readGoal({ points, monthlyDiamonds, discountPercent }: JsonMap): SvipState['goals'][number] {
  return {
    points: jsonAmount(points),
    monthlyDiamonds: jsonAmount(monthlyDiamonds),
    discountPercent: jsonText(discountPercent) ?? '0',
  };
}

type Modes = Pick<SvipState, 'mode' | 'globalMode' | 'openMode' | 'legacyTransition' | 'pendingTransition'>;

function readModes(json: JsonMap): Modes {
  const acquisition = jsonMap(json.acquisition);
  const isGiven = typeof json.acquisition === 'object' && json.acquisition !== null;
  const mode = validMode(isGiven ? acquisition.displayMode : json.acquisitionMode);
  const globalMode = validMode(acquisition.globalMode);
  const canAcquire = acquisition.canAcquire === true;
  const now = readDate(json.serverTime);

  const transition = jsonMap(acquisition.transition);
  const legacyUntil = readDate(acquisition.legacyUntil);
  const isLegacy = globalMode && mode && isAfter(legacyUntil, now) && hasName(transition);

  const pending = jsonMap(acquisition.pendingTransition);
  const isPending = validMode(pending.targetMode) && isAfter(readDate(pending.effectiveAt), now) && hasName(pending);
  return {
    mode,
    globalMode,
    openMode: json.enabled === true && canAcquire && globalMode === mode ? mode : undefined,
    legacyTransition: isLegacy ? { ...readTransition(transition), legacyUntil, canAcquire } : undefined,
    pendingTransition: isPending ? readTransition(pending) : undefined,
  };
}

const validMode = (value: unknown): AcquisitionMode | undefined =>
  value === 'recharge' || value === 'plan' ? value : undefined;

const hasName = ({ id }: JsonMap) => typeof id === 'string' && id !== '';

const readTransition = ({ notice, effectiveAt }: JsonMap): Transition => ({
  notice: jsonText(notice)?.trim(),
  effectiveAt: readSentDate(effectiveAt),
});

function changeTimesOf(json: JsonMap): number[] {
  const { legacyUntil, transition, pendingTransition } = jsonMap(json.acquisition);
  return [
    json.expiresAt,
    jsonMap(json.membership).expiresAt,
    legacyUntil,
    jsonMap(transition).effectiveAt,
    jsonMap(pendingTransition).effectiveAt,
    ...jsonList(json.styles).map((style) => jsonMap(style).expiresAt),
  ].flatMap((date) => readInstant(date) ?? []);
}

function isAfter(date: Date | undefined, other: Date | undefined): boolean {
  return date !== undefined && other !== undefined && date > other;
}
