import AddComment from '@mui/icons-material/AddCommentRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Forum from '@mui/icons-material/ForumRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { useEffect, useState } from 'react';
import { lookUp } from '../data/look_up.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi, useSession } from '../scopes.tsx';
import { Button, PressArea } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { usePolling } from '../toolkit/on_screen.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { EmptyPanel, InfoNotice, SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { ListHeading } from '../widgets/list_heading.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import { SupportCreatePage } from './new_ticket_page.tsx';
import styles from './support_screen.module.css';
import { TicketList, type TicketSummary } from './ticket_list.ts';
import { ticketStatusLabels } from './ticket_status.ts';

/** The help centre: the user's tickets, and a button to create one. */
export function SupportScreen() {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  return <Tickets key={userId} />;
}

function Tickets() {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const [list] = useState(() => new TicketList(api));
  const { tickets = [], hasMore = false } = useSelect(list, (list) => list.value) ?? {};
  const loading = useSelect(list, (list) => list.loading);
  const error = useSelect(list, (list) => list.error);
  const isFirstLoad = useSelect(list, ({ value, failure }) => value === undefined && failure === undefined);
  usePolling(() => void list.load({ quiet: true }));
  useEffect(() => () => list.dispose(), [list]);

  const open = (id: string) => void navigator.open(`/suporte/${id}`);
  const create = async () => {
    const id = await navigator.push<string>({
      render: () => <SupportCreatePage onCreated={() => void list.load()} />,
    });
    if (id !== undefined) open(id);
  };

  return (
    <div className={styles.screen}>
      <ListHeading
        eyebrow="CENTRAL DE AJUDA"
        title="Estamos por aqui."
        body="Converse com a equipe e acompanhe seus chamados."
        refresh={{ label: tr('Atualizar chamados'), busy: loading, onRefresh: () => void list.load() }}
      />
      <Button className={styles.create} variant="contained" startIcon={<AddComment />} onClick={() => void create()}>
        {tr('Abrir chamado')}
      </Button>
      {isFirstLoad && <LoadingSpinner />}
      {error !== undefined && <InfoNotice text={error} error />}
      {!isFirstLoad && error === undefined && tickets.length === 0 && (
        <EmptyPanel
          icon={SupportAgent}
          title="Como podemos ajudar?"
          body={tr(
            'Abra um chamado sobre sua conta, carteira ou algum problema no aplicativo. Nunca envie sua senha ou códigos de acesso.',
          )}
        />
      )}
      {tickets.length > 0 && (
        <ul className={styles.list}>
          {tickets.map((ticket) => (
            <li key={ticket.id}>
              <TicketCard ticket={ticket} onOpen={() => open(ticket.id)} />
            </li>
          ))}
        </ul>
      )}
      {hasMore && (
        <Button className={styles.more} disabled={loading} onClick={() => void list.load({ append: true })}>
          {tr('Carregar mais')}
        </Button>
      )}
    </div>
  );
}

function TicketCard({ ticket, onOpen }: { ticket: TicketSummary; onOpen: () => void }) {
  const tr = useTr();
  return (
    <SurfaceCard className={styles.card}>
      <PressArea className={styles.ticket} onClick={onOpen}>
        <Forum className={styles.icon} />
        <span className={styles.text}>
          <bdi className={styles.subject}>{ticket.subject}</bdi>
          <span className={styles.status}>{tr(lookUp(ticketStatusLabels, ticket.status) ?? ticket.status)}</span>
        </span>
        <ChevronRight className={styles.chevron} />
      </PressArea>
    </SurfaceCard>
  );
}
