import { jsonAmount } from '../../data/json.ts';
import { OrvikLocale } from '../../i18n/locale.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { diamondLabel } from '../../widgets/money.ts';

/** How many were given; nobody gives none. */
export function giftQuantity({ gift }: LiveMessage): bigint {
  const quantity = jsonAmount(gift.quantity);
  return quantity > 0n ? quantity : 1n;
}

/** 12345 becomes 12,3mil, in the words of the reader's language. Cut, not rounded: nobody gave more than is shown. */
export function compactGiftQuantity(quantity: bigint): string {
  if (quantity < 10_000n) return diamondLabel(quantity);
  const format = new Intl.NumberFormat(OrvikLocale.instance.code, {
    notation: 'compact',
    maximumFractionDigits: 1,
    roundingMode: 'trunc',
  });
  return format.format(quantity).replace(/\s/g, '');
}
