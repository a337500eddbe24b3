import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import MoreHoriz from '@mui/icons-material/MoreHorizRounded';
import Reply from '@mui/icons-material/ReplyRounded';
import Mood from '@mui/icons-material/SentimentSatisfiedAltRounded';
import { type ReactNode, useRef } from 'react';
import { GiftIcon } from '../../gifts/gift_icon.tsx';
import { useTr } from '../../i18n/locale.ts';
import { keyboardInset } from '../../toolkit/keyboard.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { ChatField, type ChatFieldHandle } from './chat_field.tsx';
import { ChatSendButton } from './chat_send_button.tsx';
import { EmojiChoice } from './emoji_choice.tsx';
import styles from './phone_composer.module.css';

/**
 * The chat field over the picture of a phone. While the user writes, the send button replaces the buttons for gifts and
 * sharing.
 */
export function PhoneComposer({ page, withoutMore }: { page: RoomPage; withoutMore?: boolean }) {
  const tr = useTr();
  const field = useRef<ChatFieldHandle>(null);
  const muted = useSelect(page.controller, (controller) => controller.chat.muted);
  const hasText = useSelect(page.draft, (draft) => draft.value.trim() !== '');
  const typing = useSelect(keyboardInset, (inset) => inset.value > 0);
  const { openMore } = page.actions;
  const { api, userId } = page.controller;

  const chooseEmoji = () =>
    page.openSheet(
      (route) => (
        <EmojiChoice
          api={api}
          userId={userId}
          onChoose={(emoji) => {
            field.current?.insert(emoji);
            route.close();
          }}
        />
      ),
      { label: tr('Escolher emoji') },
    );
  return (
    <div className={styles.composer}>
      <ChatField ref={field} page={page} hint={muted ? tr('Chat silenciado') : tr('Comentar…')} maxLines={2}>
        <button
          type="button"
          className={styles.emoji}
          aria-label={tr('Escolher emoji')}
          title={tr('Escolher emoji')}
          onClick={() => void chooseEmoji()}
        >
          <Mood />
        </button>
      </ChatField>
      {hasText || typing ? <ChatSendButton page={page} enabled={hasText} /> : <ActionTiles page={page} />}
      {!withoutMore && (
        <Tile title={tr('Mais')} onPress={openMore}>
          <MoreHoriz />
        </Tile>
      )}
    </div>
  );
}

function ActionTiles({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { openGifts, openWallet, share } = page.actions;
  const isHosting = useSelect(page.controller, (controller) => controller.isHosting);
  const rose = useSelect(page.controller, ({ giftCatalog }) => giftCatalog.gifts.find((gift) => gift.id === 'rose'));
  return (
    <>
      {rose && !isHosting && (
        <Tile title={rose.name} onPress={() => openGifts(rose.id)}>
          <GiftIcon gift={rose} api={page.controller.api} size={24} />
        </Tile>
      )}
      {isHosting && (
        <Tile title={tr('Ganhos')} onPress={openWallet}>
          <CardGiftcard className={styles.giftIcon} />
        </Tile>
      )}
      {!isHosting && (
        <Tile title={tr('Presente')} onPress={() => openGifts()}>
          <CardGiftcard className={styles.giftIcon} />
        </Tile>
      )}
      <Tile title={tr('Compartilhar')} caption={shortOf(tr('Compartilhar'), tr('Enviar'))} onPress={share}>
        <Reply className={styles.shareIcon} />
      </Tile>
    </>
  );
}

/** Returns the longer text if it fits below a tile. */
const shortOf = (exact: string, shorter: string) => (exact.length < 10 ? exact : shorter);

interface TileProps {
  title: string;
  /** Shown below the icon instead of the title. */
  caption?: string;
  onPress: () => void;
  children: ReactNode;
}

function Tile({ title, caption = title, onPress, children }: TileProps) {
  return (
    <button type="button" className={styles.tile} title={title} onClick={onPress}>
      {children}
      <span className={styles.caption}>{caption}</span>
    </button>
  );
}
