import { jsonAmount } from '../../../data/json.ts';
import type { LiveMessage } from '../../room/live_models.ts';

/** How many were given; nobody gives none. */
export function giftQuantity({ gift }: LiveMessage): bigint {
  const quantity = jsonAmount(gift.quantity);
  return quantity > 0n ? quantity : 1n;
}
