import { jsonAmount } from '../../data/json.ts';
import { OrvikLocale } from '../../i18n/locale.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { diamondLabel } from '../../widgets/money.ts';

/** The quantity of a gift message, at least 1. */
export function giftQuantity({ gift }: LiveMessage): bigint {
  const quantity = jsonAmount(gift.quantity);
  return quantity > 0n ? quantity : 1n;
}

/** Formats 12345 as "12,3mil", in the user's language. Truncates, so that it never shows more than was sent. */
export function compactGiftQuantity(quantity: bigint): string {
  if (quantity < 10_000n) return diamondLabel(quantity);
  const format = new Intl.NumberFormat(OrvikLocale.instance.code, {
    notation: 'compact',
    maximumFractionDigits: 1,
    roundingMode: 'trunc',
  });
  return format.format(quantity).replace(/\s/g, '');
}
