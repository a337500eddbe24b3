import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import { useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { SvipEmojiPicker } from '../../svip/svip_emoji_picker.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { ChatField, type ChatFieldHandle } from './chat_field.tsx';
import { ChatSendButton } from './chat_send_button.tsx';
import styles from './wide_composer.module.css';

interface WideComposerProps {
  page: RoomPage;
  /** Set below the two pictures of a duo, where the composer has the only button for gifts. */
  overPicture?: boolean;
  tight?: boolean;
}

/** The chat field in the panel of the wide layout, and below the two pictures of a duo. */
export function WideComposer({ page, overPicture, tight }: WideComposerProps) {
  const tr = useTr();
  const field = useRef<ChatFieldHandle>(null);
  const { api, userId } = page.controller;
  const muted = useSelect(page.controller, (controller) => controller.chat.muted);
  const hasRoom = useSelect(page.controller, ({ room, isOpen }) => room !== undefined && isOpen);
  return (
    <div className={styles.composer} data-over-picture={overPicture || undefined}>
      <ChatField
        ref={field}
        page={page}
        hint={
          muted
            ? tr('Chat silenciado temporariamente')
            : overPicture
              ? tr('Diga alguma coisa…')
              : tr('Entre na conversa…')
        }
        maxLines={tight ? 2 : 3}
      >
        <SvipEmojiPicker api={api} userId={userId} onSelected={(emoji) => field.current?.insert(emoji)} />
      </ChatField>
      <ChatSendButton page={page} enabled={hasRoom} />
      {overPicture && <GiftButton page={page} />}
    </div>
  );
}

/** Hosts can send gifts only in a duo, to their partner. Alone, `openGifts` shows them what they have received. */
function GiftButton({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { openGifts } = page.actions;
  const isAlone = useSelect(page.controller, ({ isHosting, features }) => isHosting && !features.battles.inDuo);
  const label = isAlone ? tr('Ver presentes recebidos') : tr('Enviar presente');
  return (
    <button type="button" className={styles.gift} title={label} aria-label={label} onClick={() => openGifts()}>
      <CardGiftcard />
    </button>
  );
}
