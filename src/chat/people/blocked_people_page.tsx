import CloudOff from '@mui/icons-material/CloudOffRounded';
import VerifiedUser from '@mui/icons-material/VerifiedUserRounded';
import { useEffect, useState } from 'react';
import { jsonList, jsonMap } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useChat } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { BarPage } from '../../widgets/bar_page.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { ChatEmpty } from '../chat_empty.tsx';
import { confirmChatBlock } from '../confirm_chat_block.tsx';
import { ChatPerson } from '../conversation_types.ts';
import { BlockAwareResponse } from './block_aware_response.ts';
import styles from './people.module.css';
import { PersonRow } from './person_row.tsx';

/** The people whom the user has blocked, with buttons to unblock them. */
export function ChatBlockedPage() {
  const tr = useTr();
  return (
    <BarPage title={tr('Pessoas bloqueadas')}>
      <div className={styles.page}>
        <Blocked />
      </div>
    </BarPage>
  );
}

function Blocked() {
  const tr = useTr();
  const chat = useChat();
  const navigator = useNavigator();
  const [blocks] = useState(() => new BlockAwareResponse(chat, '/chat/blocks'));
  const response = useSelect(blocks, (blocks) => blocks.value);
  const error = useSelect(blocks, (blocks) => blocks.error);
  useEffect(() => () => blocks.dispose(), [blocks]);

  if (error !== undefined) {
    return (
      <ChatEmpty
        icon={CloudOff}
        title={tr('Não foi possível carregar.')}
        message={error}
        action={<Button onClick={() => void blocks.load()}>{tr('Atualizar')}</Button>}
      />
    );
  }
  if (!response) {
    return <LoadingSpinner />;
  }
  const people = jsonList(response.blocks).map((block) => new ChatPerson(jsonMap(jsonMap(block).user)));
  if (people.length === 0) {
    return (
      <ChatEmpty
        icon={VerifiedUser}
        title={tr('Sua lista está vazia.')}
        message={tr('As pessoas que você bloquear aparecerão aqui.')}
      />
    );
  }
  return (
    <ul className={styles.people} data-divided>
      {people.map((person) => (
        <PersonRow
          key={person.id}
          person={person}
          onOpen={() => void navigator.open(`/pessoa/${person.id}`)}
          action={
            <Button onClick={() => void confirmChatBlock({ chat, navigator, person, unblock: true })}>
              {tr('Desbloquear')}
            </Button>
          }
        />
      ))}
    </ul>
  );
}
