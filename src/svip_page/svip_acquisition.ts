import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';

/** Levels are either earned with recharges or bought as plans. */
export type AcquisitionMode = 'recharge' | 'plan';

const validMode = (value: unknown): AcquisitionMode | undefined =>
  value === 'recharge' || value === 'plan' ? value : undefined;

/** The mode in which the user's membership is shown. */
export function svipAcquisitionMode({ acquisition, acquisitionMode }: JsonMap): AcquisitionMode | undefined {
  const isGiven = typeof acquisition === 'object' && acquisition !== null;
  return validMode(isGiven ? jsonMap(acquisition).displayMode : acquisitionMode);
}

/**
 * Whether the user can currently buy plans or collect recharges. False while their own membership is still in the other
 * mode.
 */
export function svipCanAcquire(svip: JsonMap, mode: AcquisitionMode): boolean {
  const { canAcquire, globalMode } = jsonMap(svip.acquisition);
  return svip.enabled === true && canAcquire === true && globalMode === mode && svipAcquisitionMode(svip) === mode;
}

const hasName = ({ id }: JsonMap) => typeof id === 'string' && id !== '';

/** The last change of mode, while the user's old membership continues. */
export function svipLegacyTransition(svip: JsonMap): JsonMap | undefined {
  const { globalMode, legacyUntil, transition } = jsonMap(svip.acquisition);
  const change = jsonMap(transition);
  const isKnown = validMode(globalMode) !== undefined && svipAcquisitionMode(svip) !== undefined;
  return isKnown && isAfter(legacyUntil, svip.serverTime) && hasName(change) ? change : undefined;
}

/** The announced next change of mode. */
export function svipPendingTransition(svip: JsonMap): JsonMap | undefined {
  const change = jsonMap(jsonMap(svip.acquisition).pendingTransition);
  const isKnown = validMode(change.targetMode) !== undefined && hasName(change);
  return isKnown && isAfter(change.effectiveAt, svip.serverTime) ? change : undefined;
}

/** Each level has its own expiry. Returns the one that continues when the current level ends. */
export function svipAfterwards({ activeLevel, expiresAt, styles }: JsonMap): JsonMap | undefined {
  const lasting = jsonList(styles)
    .map(jsonMap)
    .filter((style) => jsonInt(style.level) < jsonInt(activeLevel) && isAfter(style.expiresAt, expiresAt));
  return lasting.sort((a, b) => jsonInt(b.level) - jsonInt(a.level))[0];
}

function isAfter(date: unknown, other: unknown): boolean {
  const [end, now] = [readInstant(date), readInstant(other)];
  return end !== undefined && now !== undefined && end > now;
}
