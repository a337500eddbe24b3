import { useState } from 'react';
import { giftQuantity } from '../../gifts/overlay/gift_quantity.ts';
import { useTr } from '../../i18n/locale.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { Spoken } from '../../toolkit/spoken.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { diamondLabel } from '../../widgets/money.ts';
import type { LiveController } from '../room/live_controller.ts';

const newestGift = ({ chat }: LiveController) => chat.messages.findLast(({ isGift }) => isGift);

/** Tells whoever can't see gifts fly by that one has come, or that their own has gone out. */
export function GiftNews({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const { isTop } = useRoute();
  const [old] = useState(() => newestGift(controller)?.id);
  const message = useSelect(controller, newestGift);
  const isNew = message !== undefined && message.id !== old;
  return (
    <Spoken role="status">
      {/* Below an open sheet nobody would hear it: it is said when that is closed. */}
      {isNew && isTop && (
        <span key={message.id}>
          {message.user.id === controller.userId
            ? tr('Presente enviado.')
            : tr('{0} enviou {1} ×{2}', [
                message.user.name,
                String(message.gift.name ?? tr('um presente')),
                diamondLabel(giftQuantity(message)),
              ])}
        </span>
      )}
    </Spoken>
  );
}
