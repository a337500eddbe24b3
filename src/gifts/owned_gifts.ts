import { type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { LiveGift } from './live_gift.ts';

/** Gifts that the user owns and can send without paying. */
export interface GiftInventoryItem {
  readonly gift: LiveGift;
  readonly quantity: number;
  /** Whether the gift can be sent at present. */
  readonly enabled: boolean;
}

export function giftInventory(response: JsonMap): GiftInventoryItem[] {
  return jsonList(response.gifts)
    .map(jsonMap)
    .map((item) => {
      const gift = jsonMap(item.gift);
      return { gift: new LiveGift(gift), quantity: jsonInt(item.quantity), enabled: gift.enabled !== false };
    })
    .filter(({ quantity }) => quantity >= 1);
}
