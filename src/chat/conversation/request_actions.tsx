import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { confirmChatBlock } from '../confirm_chat_block.tsx';
import type { ChatConversation } from '../conversation_types.ts';
import styles from './request_actions.module.css';
import type { WritingAndRecording } from './writing_and_recording.ts';

interface RequestActionsProps {
  pane: WritingAndRecording;
  conversation: ChatConversation;
}

/** Buttons to accept, decline or block a new contact. */
export function RequestActions({ pane, conversation }: RequestActionsProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const { controller, chat } = pane;
  const isDeciding = useSelect(controller, (controller) => controller.deciding);
  const { user, requestStatus } = conversation;
  return (
    <div className={styles.panel}>
      <p className={styles.question}>
        {requestStatus === 'declined'
          ? tr('Você recusou esta solicitação.')
          : tr('{0} quer conversar com você.', [user.displayName])}
      </p>
      <div className={styles.buttons}>
        <Button variant="contained" disabled={isDeciding} onClick={() => void controller.decideRequest('accept')}>
          {isDeciding ? tr('Aguarde…') : tr('Aceitar')}
        </Button>
        {requestStatus === 'pending' && (
          <Button disabled={isDeciding} onClick={() => void controller.decideRequest('decline')}>
            {tr('Recusar')}
          </Button>
        )}
        <Button
          className={styles.block}
          disabled={isDeciding}
          onClick={() => void confirmChatBlock({ chat, navigator, person: user, unblock: false })}
        >
          {tr('Bloquear')}
        </Button>
      </div>
    </div>
  );
}
