import Send from '@mui/icons-material/SendRounded';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { sendDraft } from './chat_field.tsx';
import styles from './chat_send_button.module.css';

/** Disabled while the user is muted, and while the field holds only the line in flight. */
export function ChatSendButton({ page, enabled }: { page: RoomPage; enabled: boolean }) {
  const tr = useTr();
  const isMuted = useSelect(page.controller, ({ chat }) => chat.muted);
  const isSending = useSelect(page.controller, ({ chat }) => chat.sending);
  const isOnItsWay = useSelect(page.draft, (draft) => draft.isOnItsWay);
  return (
    <button
      type="button"
      className={styles.send}
      aria-label={tr('Enviar mensagem')}
      title={tr('Enviar mensagem')}
      disabled={!enabled || isMuted || (isSending && isOnItsWay)}
      // Keeps the focus in the field, so that the keyboard stays open for the next line.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => sendDraft(page)}
    >
      <Send />
    </button>
  );
}
