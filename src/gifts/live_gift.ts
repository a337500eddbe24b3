import { expensiveGift } from '../../contract/request_limits.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';

export class LiveGift {
  readonly id: string;
  readonly name: string;
  readonly symbol: string;
  readonly revision: number;
  readonly thumbnailUrl: string | undefined;
  readonly categoryId: string | undefined;
  /** Zero or less means no limit. */
  readonly maxQuantity: number;
  readonly animation: JsonMap;
  readonly animationVariants: JsonMap;
  readonly audio: JsonMap;
  readonly special: JsonMap;
  readonly presentation: JsonMap;
  /** The price of one gift. */
  readonly diamonds: bigint;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.name = jsonText(json.name) ?? tr('Presente');
    this.symbol = jsonText(json.symbol) ?? '✦';
    this.revision = jsonInt(json.revision);
    this.thumbnailUrl = jsonText(json.thumbnailUrl);
    this.categoryId = jsonText(json.categoryId);
    this.maxQuantity = jsonInt(json.maxQuantity);
    this.animation = jsonMap(json.animation);
    this.animationVariants = jsonMap(json.animationVariants);
    this.audio = jsonMap(json.audio);
    this.special = jsonMap(json.special);
    this.presentation = jsonMap(json.presentation);
    this.diamonds = jsonAmount(json.diamonds);
  }

  get isSpecial(): boolean {
    return this.special.chest === true;
  }

  get svipRestricted(): boolean {
    return this.isSpecial && this.special.svipRestricted === true;
  }

  get allowedSvipLevels(): number[] {
    const levels = jsonList(this.special.allowedSvipLevels).filter(
      (level): level is number => typeof level === 'number' && Number.isSafeInteger(level) && level > 0,
    );
    return [...new Set(levels)].sort((a, b) => a - b);
  }

  get liveFullscreen(): boolean {
    return this.presentation.layout === 'live_fullscreen';
  }

  /** The address of the animation as SVGA. */
  get svgaUrl(): string | undefined {
    return addressOf(this.animation, 'svga');
  }

  /** The address of the animation as WebP. It can be the only one, or a variant of the SVGA. */
  get webpUrl(): string | undefined {
    return addressOf(this.animationVariants.webp, 'webp') ?? addressOf(this.animation, 'webp');
  }

  get animated(): boolean {
    return (this.svgaUrl ?? this.webpUrl) !== undefined;
  }

  /** The highest quantity that can be sent at once, at most `requested`. */
  quantityLimit(requested: number): number {
    let limit = requested;
    if (this.maxQuantity > 0) limit = Math.min(limit, this.maxQuantity);
    if (this.isSpecial || this.diamonds > expensiveGift.price) limit = Math.min(limit, expensiveGift.maxQuantity);
    return limit;
  }
}

function addressOf(animation: unknown, format: string): string | undefined {
  return isJsonMap(animation) && animation.format === format ? jsonText(animation.url) : undefined;
}

export interface LiveGiftCategory {
  readonly id: string;
  readonly name: string;
  readonly sortOrder: number;
}

export function liveGiftCategories(value: unknown): LiveGiftCategory[] {
  const byId = new Map<string, LiveGiftCategory>();
  for (const entry of jsonList(value).filter(isJsonMap)) {
    const id = jsonText(entry.id) ?? '';
    const name = jsonText(entry.name) ?? '';
    if (id && name && !byId.has(id)) byId.set(id, { id, name, sortOrder: jsonInt(entry.sortOrder) });
  }
  return [...byId.values()].sort((a, b) => a.sortOrder - b.sortOrder || (a.id < b.id ? -1 : 1));
}
