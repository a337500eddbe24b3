import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, requiredMap, requiredText } from '../../data/json.ts';

const id = /^[0-9a-f-]{36}$/i;
const colour = /^#[0-9a-f]{6}$/i;
const amount = /^(0|[1-9]\d{0,15})$/;
const maxAmount = BigInt(Number.MAX_SAFE_INTEGER);

/**
 * An event with levels that users reach by spending, each with a reward. Rewards have a value, so a record with one
 * invalid field is rejected instead of being shown with a default.
 */
export class GiftFestival {
  readonly id: string;
  readonly title: string;
  /** What counts as progress. */
  readonly kind: 'gifts' | 'recharge';
  readonly rules: string;
  /** Only "active" is checked. */
  readonly phase: string;
  readonly color: string;
  readonly endAt: number;
  readonly progress: bigint;
  /** The user may not claim rewards. */
  readonly claimBlocked: boolean;
  /** A demo festival, whose rewards have no value. */
  readonly simulated: boolean;
  readonly levels: readonly FestivalLevel[];

  constructor(json: JsonMap) {
    this.id = matching(json, 'id', id);
    this.title = textUpTo(json, 'title', 100);
    this.kind = readKind(json.kind ?? 'gifts');
    this.rules = textUpTo(json, 'rules', 4000);
    this.phase = requiredText(json, 'phase');
    this.color = matching(json, 'color', colour);
    this.endAt = readInstant(requiredText(json, 'endAt')) ?? refuse('endAt');
    this.progress = readAmount(json, 'progressDiamonds');
    this.claimBlocked = json.claimBlocked === true;
    this.simulated = json.simulated === true;
    this.levels = readLevels(json.levels);
  }

  /** 0 if no target is reached. */
  get reachedLevel(): number {
    return this.levels.filter(({ target }) => target <= this.progress).length;
  }
}

export interface FestivalLevel {
  readonly level: number;
  readonly target: bigint;
  readonly diamonds: bigint;
  readonly gift: FestivalGift | undefined;
  readonly claimed: boolean;
  readonly claimable: boolean;
}

interface FestivalGift {
  readonly quantity: number;
  /** Undefined if the gift has been removed from the catalog. */
  readonly name: string | undefined;
  readonly thumbnailUrl: string | undefined;
}

function readGift(reward: JsonMap): FestivalGift | undefined {
  const quantity = readCount(reward, 'giftQuantity', 999);
  const hasGift = typeof reward.giftId === 'string';
  if (hasGift !== quantity > 0 || (!hasGift && reward.giftId != null)) refuse('giftId');
  if (!hasGift) return undefined;
  const { name, thumbnailUrl } = isJsonMap(reward.gift) ? reward.gift : {};
  return {
    quantity,
    name: typeof name === 'string' ? name : undefined,
    thumbnailUrl: typeof thumbnailUrl === 'string' ? thumbnailUrl : undefined,
  };
}

function readLevel(json: JsonMap): FestivalLevel {
  const reward = requiredMap(json.reward, 'reward');
  return {
    level: readCount(json, 'level', 20),
    target: readAmount(json, 'targetDiamonds') || refuse('targetDiamonds'),
    diamonds: readAmount(reward, 'diamonds'),
    gift: readGift(reward),
    claimed: json.claimed === true,
    claimable: json.claimable === true,
  };
}

/** Levels must be numbered from 1 without gaps, with rising targets. */
function readLevels(value: unknown): FestivalLevel[] {
  if (!Array.isArray(value) || value.length < 1 || value.length > 20) refuse('levels');
  const levels = value.map((level) => readLevel(requiredMap(level, 'level')));
  for (const [index, { level, target }] of levels.entries()) {
    const before = levels[index - 1];
    if (level !== index + 1 || (before && target <= before.target)) refuse('levels');
  }
  return levels;
}

function readKind(value: unknown): GiftFestival['kind'] {
  return value === 'gifts' || value === 'recharge' ? value : refuse('kind');
}

function readCount(json: JsonMap, key: string, max: number): number {
  const value = json[key];
  return typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= max ? value : refuse(key);
}

function readAmount(json: JsonMap, key: string): bigint {
  const value = BigInt(matching(json, key, amount));
  return value <= maxAmount ? value : refuse(key);
}

function textUpTo(json: JsonMap, key: string, maxLength: number): string {
  const text = requiredText(json, key);
  return text.length <= maxLength ? text : refuse(key);
}

function matching(json: JsonMap, key: string, pattern: RegExp): string {
  const text = requiredText(json, key);
  return pattern.test(text) ? text : refuse(key);
}

function refuse(field: string): never {
  throw new TypeError(`A festival can't have this ${field}`);
}
