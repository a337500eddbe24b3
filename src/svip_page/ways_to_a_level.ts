import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';

/** Levels are earned with recharges, or bought as plans. */
export type AcquisitionMode = 'recharge' | 'plan';

const validMode = (value: unknown): AcquisitionMode | undefined =>
  value === 'recharge' || value === 'plan' ? value : undefined;

/** The way in which this person's membership is shown. */
export function svipAcquisitionMode({ acquisition, acquisitionMode }: JsonMap): AcquisitionMode | undefined {
  const isGiven = typeof acquisition === 'object' && acquisition !== null;
  return validMode(isGiven ? jsonMap(acquisition).displayMode : acquisitionMode);
}

/** Whether this person can become more in that way now: not while theirs is still of another than the service's. */
export function svipCanAcquire(svip: JsonMap, mode: AcquisitionMode): boolean {
  const { canAcquire, globalMode } = jsonMap(svip.acquisition);
  return svip.enabled === true && canAcquire === true && globalMode === mode && svipAcquisitionMode(svip) === mode;
}

const hasName = ({ id }: JsonMap) => typeof id === 'string' && id !== '';

/** The change after which this person keeps what they had for a while. */
export function svipLegacyTransition(svip: JsonMap): JsonMap | undefined {
  const { globalMode, legacyUntil, transition } = jsonMap(svip.acquisition);
  const change = jsonMap(transition);
  const isKnown = validMode(globalMode) !== undefined && svipAcquisitionMode(svip) !== undefined;
  return isKnown && isAfter(legacyUntil, svip.serverTime) && hasName(change) ? change : undefined;
}

/** A change that is yet to come. */
export function svipPendingTransition(svip: JsonMap): JsonMap | undefined {
  const change = jsonMap(jsonMap(svip.acquisition).pendingTransition);
  const isKnown = validMode(change.targetMode) !== undefined && hasName(change);
  return isKnown && isAfter(change.effectiveAt, svip.serverTime) ? change : undefined;
}

/** Each level lasts for its own time: the one that goes on when that of now is over. */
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
