import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import { GiftPanel } from '../../gifts/choosing/gift_panel.tsx';
import { rememberSentGift } from '../../gifts/choosing/impatient_taps.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { type PageNavigator, useNavigator } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { openRecharge } from '../../wallet/recharge/open_recharge.tsx';
import { canRecharge } from '../../wallet/recharge/use_recharge.ts';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { showOrvikModalBottomSheet } from '../../widgets/modals.tsx';
import { ChatEmpty } from '../chat_empty.tsx';
import type { ConversationController } from '../conversation/conversation_controller.ts';
import { ChatGiftChoice } from './chat_gift_choice.ts';
import styles from './chat_gift_picker.module.css';

/** Opens the gift sheet of a conversation. Resolves to whether a gift was sent. */
export async function giveInChat(
  navigator: PageNavigator,
  conversation: ConversationController,
  replyToMessageId?: string,
): Promise<boolean> {
  if (conversation.outbox.pending) {
    showSnackBar(tr('Confirme o envio anterior em Reenviar antes de enviar um presente.'));
    return false;
  }
  const choice = new ChatGiftChoice(conversation, replyToMessageId);
  const isSent = await showOrvikModalBottomSheet<boolean>(
    navigator,
    (route) => {
      const close = () => route.close(true);
      choice.onArrived = close;
      return <ChatGiftSheet choice={choice} onSent={close} />;
    },
    { maxWidth: 540, safeArea: true, tall: true, label: tr('Presentes') },
  );
  choice.dispose();
  if (isSent) rememberSentGift();
  return isSent === true;
}

function ChatGiftSheet({ choice, onSent }: { choice: ChatGiftChoice; onSent: () => void }) {
  const tr = useTr();
  const state = useSelect(choice, (choice) => choice.catalogState);
  const error = useSelect(choice, (choice) => choice.catalogError);
  const navigator = useNavigator();
  const sells = useSelect(useSession(), canRecharge);
  const recharge = () =>
    void openRecharge(navigator, { height: 'low', closeButton: true, onCredited: () => void choice.load() });
  if (state === 'ready') {
    return <GiftPanel choice={choice} onSent={onSent} onRecharge={sells ? recharge : undefined} />;
  }
  return (
    <div className={styles.waiting}>
      {state === 'loading' ? (
        <LoadingSpinner />
      ) : (
        <ChatEmpty
          icon={CardGiftcard}
          title={tr('Não foi possível abrir os presentes.')}
          message={error ?? ''}
          action={<Button onClick={() => void choice.load()}>{tr('Tentar novamente')}</Button>}
        />
      )}
    </div>
  );
}
