import { useState } from 'react';
import { jsonText } from '../../data/json.ts';
import { giftQuantity } from '../../gifts/playing/shown_quantity.ts';
import { useTr } from '../../i18n/locale.ts';
import { useAnnouncement } from '../../toolkit/use_announcement.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { VisuallyHidden } from '../../toolkit/visually_hidden.tsx';
import { diamondLabel } from '../../widgets/money.ts';
import type { LiveController } from '../room/live_controller.ts';

const newestGift = ({ chat, userId }: LiveController) =>
  chat.messages.findLast(({ isGift, user }) => isGift && user.id !== userId);

/** Announces received gifts, and the user's own once they are sent, to screen readers. */
export function GiftNews({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const [old] = useState(() => newestGift(controller)?.id);
  const message = useAnnouncement(useSelect(controller, newestGift));
  // Kept separate from received gifts, because in a busy room the next one would replace it before the sheet is closed.
  const sent = useAnnouncement(useSelect(controller, ({ giftSending }) => giftSending.arrivedKey));
  return (
    <VisuallyHidden role="status">
      {sent !== undefined && <span key={sent}>{tr('Presente enviado.')}</span>}
      {message !== undefined && message.id !== old && (
        <span key={message.id}>
          {tr('{0} enviou {1} ×{2}', [
            message.user.name,
            jsonText(message.gift.name) ?? tr('um presente'),
            diamondLabel(giftQuantity(message)),
          ])}
        </span>
      )}
    </VisuallyHidden>
  );
}
