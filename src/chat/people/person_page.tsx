import Apartment from '@mui/icons-material/ApartmentRounded';
import Block from '@mui/icons-material/BlockRounded';
import ChatBubble from '@mui/icons-material/ChatBubbleRounded';
import LockOpen from '@mui/icons-material/LockOpenRounded';
import PersonOff from '@mui/icons-material/PersonOffRounded';
import { useEffect, useState } from 'react';
import { ApiFailure } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { FramedAvatar } from '../../people/framed_avatar.tsx';
import { useApi, useChat } from '../../scopes.tsx';
import { SvipSurface } from '../../svip/svip_surface.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { InfoNotice, SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { ChatEmpty } from '../chat_empty.tsx';
import { ChatName } from '../chat_name.tsx';
import { confirmChatBlock } from '../confirm_chat_block.tsx';
import { ChatPerson } from '../conversation_types.ts';
import { BlockAwareResponse } from './block_aware_response.ts';
import styles from './people.module.css';

/** A user's profile, with buttons to write to them or block them. */
export function ChatProfilePage({ userId }: { userId: string }) {
  const tr = useTr();
  return (
    <BarPage title={tr('Perfil')}>
      <div className={styles.page}>
        <Profile key={userId} userId={userId} />
      </div>
    </BarPage>
  );
}

function Profile({ userId }: { userId: string }) {
  const tr = useTr();
  const chat = useChat();
  const [profile] = useState(() => new BlockAwareResponse(chat, `/users/${encodeURIComponent(userId)}/profile`));
  const response = useSelect(profile, (profile) => profile.value);
  const error = useSelect(profile, (profile) => profile.error);
  useEffect(() => () => profile.dispose(), [profile]);

  if (error !== undefined) {
    return (
      <ChatEmpty
        icon={PersonOff}
        title={tr('Perfil indisponível')}
        message={error}
        action={<Button onClick={() => void profile.load()}>{tr('Atualizar')}</Button>}
      />
    );
  }
  if (!response) {
    return <LoadingSpinner />;
  }
  const person = new ChatPerson(jsonMap(response.user));
  return (
    <div className={styles.profile}>
      <PersonCard person={person} />
      {isJsonMap(response.agency) && <AgencyCard agency={response.agency} />}
      <Actions person={person} response={response} />
    </div>
  );
}

function PersonCard({ person }: { person: ChatPerson }) {
  const tr = useTr();
  const api = useApi();
  const { id, publicId, displayName, avatarUrl } = person;
  return (
    <SvipSurface api={api} userId={id} benefit="profileCard">
      <section className={styles.card}>
        <FramedAvatar api={api} name={displayName} avatarUrl={avatarUrl} size={158} userId={id} animate resolveFrame />
        <h2 className={styles.displayName}>
          <ChatName person={person} whole />
        </h2>
        <p className={styles.id}>{tr('ID {0}', [publicId])}</p>
      </section>
    </SvipSurface>
  );
}

function AgencyCard({ agency }: { agency: JsonMap }) {
  const tr = useTr();
  const role = agency.role === 'owner' ? tr('Responsável pela agência') : tr('Streamer da agência');
  return (
    <SurfaceCard className={styles.agency}>
      <Apartment />
      <div>
        <p className={styles.name}>{jsonText(agency.name)}</p>
        <p className={styles.id}>{tr('{0} · Código {1}', [role, jsonText(agency.code) ?? ''])}</p>
      </div>
    </SurfaceCard>
  );
}

function Actions({ person, response }: { person: ChatPerson; response: JsonMap }) {
  const tr = useTr();
  const chat = useChat();
  const navigator = useNavigator();
  const route = useRoute();
  const isReadOnly = useSelect(chat, (chat) => chat.demoReadOnly);
  const isEnabled = useSelect(chat, (chat) => chat.settings.enabled || !chat.loaded);
  const [isOpening, setOpening] = useState(false);
  const blockedByMe = response.blockedByMe === true;

  const write = async () => {
    if (!isEnabled) {
      showSnackBar(tr('As mensagens estão temporariamente indisponíveis.'));
      return;
    }
    setOpening(true);
    try {
      const { id } = await chat.open(person.id);
      if (route.isActive && route.isTop) void navigator.open(`/conversa/${id}`);
    } catch (error) {
      // Other errors mean that the user has changed, so no message is shown.
      if (error instanceof ApiFailure) showSnackBar(error.message);
    }
    setOpening(false);
  };

  if (response.isSelf === true) {
    return (
      <Button variant="contained" fullWidth onClick={() => void navigator.open('/perfil')}>
        {tr('Meu perfil')}
      </Button>
    );
  }
  if (isReadOnly) {
    return (
      <InfoNotice text={tr('Conversas de exemplo. Entre com sua própria conta para trocar mensagens de texto.')} />
    );
  }
  return (
    <>
      <Button
        variant="contained"
        fullWidth
        startIcon={<ChatBubble />}
        busy={isOpening}
        busyLabel={tr('Abrindo conversa…')}
        disabled={response.interactionBlocked === true}
        onClick={() => void write()}
      >
        {tr('Mensagem')}
      </Button>
      {!isEnabled && <p className={styles.id}>{tr('Mensagens temporariamente indisponíveis.')}</p>}
      <Button
        variant="outlined"
        fullWidth
        startIcon={blockedByMe ? <LockOpen /> : <Block />}
        onClick={() => void confirmChatBlock({ chat, navigator, person, unblock: blockedByMe })}
      >
        {blockedByMe ? tr('Desbloquear pessoa') : tr('Bloquear pessoa')}
      </Button>
      <p className={styles.control}>
        {tr(
          'Você controla suas conexões. Ao bloquear, mensagens, chamadas e presentes ficam indisponíveis nos dois sentidos.',
        )}
      </p>
    </>
  );
}
