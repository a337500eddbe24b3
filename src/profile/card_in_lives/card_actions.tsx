import Chat from '@mui/icons-material/ChatBubbleOutlineRounded';
import Following from '@mui/icons-material/HowToRegRounded';
import More from '@mui/icons-material/MoreHorizRounded';
import Follow from '@mui/icons-material/PersonAddAlt1Rounded';
import Tune from '@mui/icons-material/TuneRounded';
import { useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useChat } from '../../scopes.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './card_actions.module.css';
import type { CardDialogs } from './card_dialogs.tsx';
import { chooseMore } from './card_menu.tsx';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';
import type { CardExits } from './svip_profile_card.tsx';

interface CardActionsProps {
  controller: LiveProfileCardController;
  dialogs: CardDialogs;
  exits: CardExits;
}

/** The actions for the user on the card, or the edit button on the user's own card. */
export function CardActions(props: CardActionsProps) {
  const { controller, exits } = props;
  const tr = useTr();
  const isSelf = useSelect(controller, ({ data }) => data.viewer.isSelf);
  if (!isSelf) return <Meeting {...props} />;
  return (
    <Button className={styles.edit} variant="outlined" fullWidth startIcon={<Tune />} onClick={exits.onEditCard}>
      {tr('Editar meu card')}
    </Button>
  );
}

function Meeting({ controller, dialogs, exits }: CardActionsProps) {
  const tr = useTr();
  const chat = useChat();
  const readOnly = useSelect(chat, ({ demoReadOnly }) => demoReadOnly);
  const { busy, write } = useMessage({ controller, dialogs, exits });
  const canMessage = useSelect(controller, ({ data }) => data.viewer.canMessage);
  const openMore = () => {
    if (controller.active && !busy) void chooseMore({ controller, dialogs, chat, onModerate: exits.onModerate });
  };
  return (
    <div className={styles.place}>
      <div className={styles.actions} data-quiet={readOnly || undefined}>
        <FollowButton controller={controller} />
        {!readOnly && (
          <Button
            className={styles.message}
            variant="outlined"
            startIcon={<Chat />}
            disabled={busy || !canMessage}
            onClick={() => void write()}
          >
            {tr('Mensagem')}
          </Button>
        )}
        <IconButton className={styles.more} title={tr('Mais opções')} aria-label={tr('Mais opções')} onClick={openMore}>
          <More />
        </IconButton>
      </div>
    </div>
  );
}

function FollowButton({ controller }: { controller: LiveProfileCardController }) {
  const tr = useTr();
  const { canFollow, following } = useSelect(controller, ({ data }) => data.viewer);
  const busy = useSelect(controller, ({ followBusy }) => followBusy);
  return (
    <Button
      // The second half of a double tap doesn't unfollow the user.
      className={`${styles.follow} ${following ? 'appears-unasked' : ''}`}
      variant="contained"
      data-testid="profile-card-follow"
      startIcon={following ? <Following /> : <Follow />}
      disabled={busy || !canFollow}
      aria-busy={busy}
      onClick={() => void controller.toggleFollow()}
    >
      {following ? tr('Seguindo|button') : tr('Seguir')}
    </Button>
  );
}

/** Opens the conversation in place of the card, unless another page has covered the card meanwhile. */
function useMessage({ controller, dialogs, exits }: CardActionsProps) {
  const tr = useTr();
  const chat = useChat();
  const route = useRoute();
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const write = async () => {
    if (running.current || !controller.active) return;
    running.current = true;
    setBusy(true);
    try {
      if (chat.settings.enabled) {
        const { id } = await chat.open(controller.targetId);
        if (controller.active && route.isTop) exits.onOpenConversation(id);
      } else {
        dialogs.notice(tr('As mensagens estão temporariamente indisponíveis.'));
      }
    } catch (error) {
      dialogs.refusal(error);
    }
    running.current = false;
    setBusy(false);
  };
  return { busy, write };
}
