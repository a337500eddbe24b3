import { type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { LiveGift } from './live_gift.ts';

/** Gifts of one kind that somebody owns and can give without paying. */
export interface GiftInventoryItem {
  readonly gift: LiveGift;
  readonly quantity: number;
  /** Whether it may be given at the moment. */
  readonly enabled: boolean;
}

export function giftInventory(answer: JsonMap): GiftInventoryItem[] {
  return jsonList(answer.gifts)
    .map(jsonMap)
    .map((item) => {
      const gift = jsonMap(item.gift);
      return { gift: new LiveGift(gift), quantity: jsonInt(item.quantity), enabled: gift.enabled !== false };
    })
    .filter(({ quantity }) => quantity >= 1);
}
