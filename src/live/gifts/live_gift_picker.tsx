import { GiftPanel } from '../../gifts/choosing/gift_panel.tsx';
import { isImpatientTap, rememberSentGift } from '../../gifts/choosing/impatient_taps.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { ContentSheet } from '../../my_content/my_content_sheet.tsx';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { balanceRefresherOf } from './balance_elsewhere.ts';
import { LiveGiftChoice } from './live_gift_choice.ts';
import styles from './live_gift_picker.module.css';

/** Opens the gift picker for a viewer, or for a host in a duo. Resolves when it is closed. */
export async function openGiftPicker(page: RoomPage, giftId?: string): Promise<void> {
  page.dismissChatFocus();
  // The page below may have a gift where the send button was. Without a chosen gift, the next press can't pay again.
  const choice = new LiveGiftChoice(page.controller, isImpatientTap() ? undefined : giftId);
  await page.openSheet((route) => <LiveGiftPicker choice={choice} page={page} onClose={() => route.close()} />, {
    compact: true,
  });
  if (choice.sent) rememberSentGift();
  if (choice.sending) {
    const showOutcome = outcomeSnackBar(choice.api);
    const refreshBalance = balanceRefresherOf(page.controller);
    await new Promise<void>((answered) => choice.subscribe(() => choice.sending || answered()));
    const { isOpen, phase } = page.controller;
    const hasEnded = phase === 'ended';
    if (choice.error !== undefined) {
      // A user who closed the picker while sending would assume success, so a snack bar tells about errors. If the live
      // has ended, `checkGiftOutcome` tells about an unconfirmed gift instead.
      if (!choice.isPending) showOutcome(choice.error);
      else if (!hasEnded) {
        showOutcome(tr('Este envio ainda aguarda confirmação. Consulte o mesmo envio antes de enviar outro presente.'));
      }
    } else if (hasEnded || !isOpen) {
      // In a running live the gift itself is visible.
      showOutcome(tr('Presente enviado.'));
      refreshBalance();
    }
  }
  choice.dispose();
}

interface LiveGiftPickerProps {
  choice: LiveGiftChoice;
  page: RoomPage;
  onClose: () => void;
}

/** The gift picker. Owned gifts are shown in one sheet with everything else that the user owns. */
function LiveGiftPicker({ choice, page, onClose }: LiveGiftPickerProps) {
  const tr = useTr();
  const source = useSelect(choice, (choice) => choice.source);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  const { openRecharge } = page.actions;
  const gifts = (
    <GiftPanel
      choice={choice}
      inventoryLabel={tr('Meu conteúdo')}
      embedded={source === 'inventory'}
      target={<Target choice={choice} />}
      onSent={onClose}
      onClose={onClose}
      onRecharge={openRecharge && (() => void openRecharge({ overGifts: true }))}
    />
  );
  if (source === 'wallet') return gifts;
  return (
    <ContentSheet
      firstSection={choice.isPending ? 'gifts' : 'frames'}
      gifts={gifts}
      backLabel={tr('Voltar para Diamantes')}
      locked={isLocked}
      onBack={() => choice.chooseSource('wallet')}
      onClose={onClose}
      onChanged={() => void page.controller.sync.refresh()}
    />
  );
}

/** The receiver. During a duo the user chooses between two. */
function Target({ choice }: { choice: LiveGiftChoice }) {
  const tr = useTr();
  const rooms = useSelect(choice, (choice) => choice.rooms, sameShallow);
  const target = useSelect(choice, (choice) => choice.target);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  if (rooms.length < 2) {
    return target && <p className={styles.target}>{tr('Um presente para {0}.', [target.host.name])}</p>;
  }
  return (
    <div className={styles.targets}>
      {rooms.map((room) => (
        <PressArea
          key={room.id}
          className={styles.choice}
          aria-pressed={room.id === target?.id}
          disabled={isLocked || choice.isOwn(room)}
          onClick={() => choice.chooseTarget(room)}
        >
          <bdi>{room.host.name}</bdi>
        </PressArea>
      ))}
    </div>
  );
}
