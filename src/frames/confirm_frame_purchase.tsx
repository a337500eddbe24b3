/*
 * Builds the title and text of the purchase dialog for a frame, and leaves showing it and the
 * answer to confirmPurchase. A free frame gets a short text with its duration, while a paid one
 * also lists its price, what happens to the validity, and the balance.
 */
import { localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';
import { confirmPurchase } from '../shop/confirm_purchase.tsx';
import type { Funds } from '../shop/funds.ts';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { diamondCount, diamondLabel } from '../widgets/money.ts';

/** Asks the user to confirm the price and duration of a frame. */
export function confirmFramePurchase(navigator: PageNavigator, funds: Funds, frame: AvatarFrame): Promise<boolean> {
  const { name, price, owned } = frame;
  const isFree = price === 0n;
  // Passed as a function that reads the balance when it is called, not when the dialog is
  // requested.
  return confirmPurchase(navigator, funds, () => ({
    title: tr(isFree ? 'Resgatar' : owned ? 'Renovar moldura?' : 'Adquirir moldura?'),
    text: isFree
      ? `${name}\n\n${tr('Grátis')} · ${frame.durationLabel}`
      : [
          name,
          `${diamondCount(price)} · ${frame.durationLabel}`,
          validityNote(frame),
          balanceOf(funds.balance ?? 0n),
        ].join('\n\n'),
  }));
}

function balanceOf(balance: bigint): string {
  return tr(balance === 1n ? 'Saldo: {0} diamante.' : 'Saldo: {0} diamantes.', [diamondLabel(balance)]);
}

function validityNote({ durationDays, owned }: AvatarFrame): string {
  // Comes first, because a frame without a number of days has nothing to add to a validity, owned
  // or not.
  if (durationDays === undefined) return tr('A moldura ficará disponível permanentemente.');
  if (!owned) return tr('A validade começa na confirmação da compra. Não há renovação automática.');
  return tr('Os {0} dias serão somados à validade atual. Não há renovação automática.', [
    localizedInteger(String(durationDays)),
  ]);
}
