import { localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';
import { confirmPurchase } from '../shop/confirm_purchase.tsx';
import type { Funds } from '../shop/funds.ts';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { diamondLabel } from '../widgets/money.ts';

/** Asks whether a frame is wanted at this price and for this time. */
export function confirmFramePurchase(navigator: PageNavigator, funds: Funds, frame: AvatarFrame): Promise<boolean> {
  const { name, price, owned } = frame;
  const isFree = price === 0n;
  return confirmPurchase(navigator, funds, () => ({
    title: tr(isFree ? 'Resgatar' : owned ? 'Renovar moldura?' : 'Adquirir moldura?'),
    text: isFree
      ? `${name}\n\n${tr('Grátis')} · ${frame.durationLabel}`
      : tr('{0}\n\n{1} diamantes · {2}\n\n{3}\n\nSaldo: {4} diamantes.', [
          name,
          diamondLabel(price),
          frame.durationLabel,
          validityNote(frame),
          diamondLabel(funds.balance ?? 0n),
        ]),
  }));
}

function validityNote({ durationDays, owned }: AvatarFrame): string {
  if (durationDays === undefined) return tr('A moldura ficará disponível permanentemente.');
  if (!owned) return tr('A validade começa na confirmação da compra. Não há renovação automática.');
  return tr('Os {0} dias serão somados à validade atual. Não há renovação automática.', [
    localizedInteger(String(durationDays)),
  ]);
}
