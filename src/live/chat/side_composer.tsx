import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../page/room_page.ts';
import { ChatField } from './chat_field.tsx';
import { ChatSendButton } from './chat_send_button.tsx';
import styles from './side_composer.module.css';

export function SideComposer({ room }: { room: RoomPage }) {
  const tr = useTr();
  const muted = useSelect(room.controller, (controller) => controller.chat.muted);
  const hasRoom = useSelect(room.controller, ({ room, isOpen }) => room !== undefined && isOpen);
  return (
    <div className={styles.composer}>
      <ChatField
        room={room}
        hint={muted ? tr('Chat silenciado temporariamente') : tr('Entre na conversa…')}
        maxLines={3}
      />
      <ChatSendButton room={room} enabled={hasRoom} />
    </div>
  );
}
