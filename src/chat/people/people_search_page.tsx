import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import PersonSearch from '@mui/icons-material/PersonSearchRounded';
import { useEffect, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { SearchField } from '../../widgets/search_field.tsx';
import { ChatEmpty } from '../chat_empty.tsx';
import styles from './people.module.css';
import { PeopleSearch } from './people_search.ts';
import { PersonRow } from './person_row.tsx';

/** The page "Buscar", where users find new people. */
export function ChatPeopleSearch() {
  const tr = useTr();
  const session = useSession();
  const userId = useSelect(session, (session) => session.user?.id);
  return (
    <div className={styles.search}>
      <h1 className={styles.heading}>{tr('Encontre a sua próxima conexão.')}</h1>
      <p className={styles.subheading}>{tr('Busque uma pessoa pelo nome ou ID do Orvik.')}</p>
      {userId === undefined ? (
        <ChatEmpty
          icon={PersonSearch}
          title={tr('Entre para encontrar pessoas.')}
          message={tr('Seu perfil conecta você à comunidade Orvik.')}
          action={
            <Button variant="contained" onClick={() => session.requestLogin()}>
              {tr('Entrar')}
            </Button>
          }
        />
      ) : (
        <MembersSearch key={userId} userId={userId} />
      )}
    </div>
  );
}

function MembersSearch({ userId }: { userId: string }) {
  const tr = useTr();
  const api = useApi();
  const [search] = useState(() => new PeopleSearch(api));
  const isSearching = useSelect(search, (search) => search.searching);
  const error = useSelect(search, (search) => search.error);
  const [typed, keepTyped] = useKeptState('typed', '');
  const restored = useRef(typed).current;
  useEffect(() => {
    if (restored !== '') void search.search(restored);
    return () => search.dispose();
  }, [search, restored]);
  return (
    <>
      <search>
        <form
          onSubmit={(event) => {
            event.preventDefault();
            void search.search(String(new FormData(event.currentTarget).get('q')));
          }}
        >
          {/* Users open this page in order to type, but return to it for the results. */}
          <SearchField
            name="q"
            hint={tr('Nome ou ID')}
            autoFocus={restored === ''}
            defaultValue={restored}
            onChange={(event) => {
              keepTyped(event.target.value);
              search.type(event.target.value);
            }}
          >
            {isSearching && <Spinner size={20} aria-label={tr('Buscando')} />}
          </SearchField>
        </form>
      </search>
      {error !== undefined && <InfoNotice text={error} error />}
      <Found search={search} userId={userId} />
    </>
  );
}

function Found({ search, userId }: { search: PeopleSearch; userId: string }) {
  const tr = useTr();
  const navigator = useNavigator();
  const people = useSelect(search, (search) => search.people);
  const hasSearched = useSelect(search, (search) => search.searched);
  const isSearching = useSelect(search, (search) => search.searching);
  if (people.length > 0) {
    return (
      <ul className={styles.people}>
        {people.map((person) => (
          <PersonRow
            key={person.id}
            person={person}
            onOpen={() => void navigator.open(person.id === userId ? '/perfil' : `/pessoa/${person.id}`)}
            action={<ChevronRight className={styles.chevron} />}
          />
        ))}
      </ul>
    );
  }
  if (isSearching) return null;
  return hasSearched ? (
    <ChatEmpty
      icon={PersonSearch}
      title={tr('Nenhuma pessoa encontrada.')}
      message={tr('Confira o nome ou o ID e tente novamente.')}
    />
  ) : (
    <ChatEmpty
      icon={PersonSearch}
      title={tr('Quem você quer encontrar?')}
      message={tr('Digite pelo menos dois caracteres para buscar.')}
    />
  );
}
