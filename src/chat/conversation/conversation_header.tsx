/*
 * Renders the bar at the top of an open conversation. The conversation and the `pane` come in as
 * props, while settings that can change on their own are read through `useSelect`, so the bar
 * follows them without new props. Two separate conditions shape it: an accepted conversation gets
 * the call buttons, and a read-only chat loses both the options menu and the link to the profile.
 * The back button is exported because the pane also needs it before there is a conversation to put
 * in this bar.
 */
import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import MoreVert from '@mui/icons-material/MoreVertRounded';
import Phone from '@mui/icons-material/PhoneRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { useTr } from '../../i18n/locale.ts';
import { IconButton, PressArea } from '../../toolkit/button.tsx';
import { showMenu } from '../../toolkit/dialogs.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { useOrvikBack } from '../../widgets/page_parts.tsx';
import { ChatAvatar } from '../chat_avatar.tsx';
import { ChatName } from '../chat_name.tsx';
import { confirmChatBlock } from '../confirm_chat_block.tsx';
import type { ChatConversation } from '../conversation_types.ts';
import styles from './conversation_header.module.css';
import type { CallKind, WritingAndRecording } from './writing_and_recording.ts';

interface ConversationHeaderProps {
  pane: WritingAndRecording;
  conversation: ChatConversation;
  standalone: boolean;
}

/** The other person's name, with buttons to call, open the profile or block. */
export function ConversationHeader({ pane, conversation, standalone }: ConversationHeaderProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const { chat } = pane;
  const isReadOnly = useSelect(chat, (chat) => chat.demoReadOnly);
  const { user, isAccepted, blockedByMe } = conversation;
  const openProfile = () => void navigator.open(`/pessoa/${user.id}`);

  // Opens the menu at the clicked button and waits for a choice. Any result other than the two
  // values does nothing.
  const openOptions = async (anchor: Element) => {
    const choice = await showMenu(navigator, anchor, [
      { value: 'profile', label: tr('Ver perfil') },
      { value: 'block', label: blockedByMe ? tr('Desbloquear') : tr('Bloquear pessoa') },
    ]);
    if (choice === 'profile') openProfile();
    // `blockedByMe` comes from the render in which the menu was opened, so the action matches the
    // label that was clicked, even if the block state changes meanwhile.
    if (choice === 'block') await confirmChatBlock({ chat, navigator, person: user, unblock: blockedByMe });
  };
  // Built once because both branches below show the same content: a plain `div` when read-only, a
  // pressable area otherwise.
  const person = (
    <>
      <ChatAvatar person={user} radius={20} />
      <span className={styles.names}>
        <ChatName person={user} className={styles.name} />
        <span className={styles.id}>{tr('ID {0}', [user.publicId])}</span>
      </span>
    </>
  );
  return (
    <header className={styles.header}>
      {standalone && <BackButton />}
      {isReadOnly ? (
        <div className={styles.person}>{person}</div>
      ) : (
        <PressArea className={styles.person} onClick={openProfile}>
          {person}
        </PressArea>
      )}
      <div className={styles.actions}>
        {isAccepted && <CallButton pane={pane} kind="audio" />}
        {isAccepted && <CallButton pane={pane} kind="video" />}
        {!isReadOnly && (
          <IconButton
            aria-label={tr('Opções da conversa')}
            title={tr('Opções da conversa')}
            onClick={(event) => void openOptions(event.currentTarget)}
          >
            <MoreVert />
          </IconButton>
        )}
      </div>
    </header>
  );
}

function CallButton({ pane, kind }: { pane: WritingAndRecording; kind: CallKind }) {
  const tr = useTr();
  // A call kind that is switched off in the settings removes its button, while `canAct` only
  // disables it. With `videoCalls` false and `audioCalls` true, just the audio button remains.
  const isOffered = useSelect(pane.chat, ({ settings }) =>
    kind === 'video' ? settings.videoCalls : settings.audioCalls,
  );
  const canAct = useSelect(pane, (pane) => pane.canAct);
  if (!isOffered) return null;
  const label = kind === 'video' ? tr('Chamada de vídeo') : tr('Chamada de áudio');
  return (
    <IconButton aria-label={label} title={label} disabled={!canAct} onClick={() => void pane.call(kind)}>
      {kind === 'video' ? <Videocam /> : <Phone />}
    </IconButton>
  );
}

export function BackButton() {
  const tr = useTr();
  const back = useOrvikBack();
  return (
    <IconButton aria-label={tr('Voltar')} title={tr('Voltar')} onClick={back}>
      <ArrowBack />
    </IconButton>
  );
}
