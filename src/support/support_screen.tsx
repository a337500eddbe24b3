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
import { useOnScreen } from '../toolkit/on_screen.ts';
import { Spinner } from '../toolkit/progress.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { EmptyPanel, InfoNotice, SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { ListHeading } from '../widgets/list_heading.tsx';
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
  const tickets = useSelect(list, (list) => list.tickets);
  const loaded = useSelect(list, (list) => list.loaded);
  const busy = useSelect(list, (list) => list.busy);
  const hasMore = useSelect(list, (list) => list.hasMore);
  const error = useSelect(list, (list) => list.error);
  const onScreen = useOnScreen();
  useEffect(() => {
    void list.load();
    return () => list.dispose();
  }, [list]);
  // Retry after an error when the user returns to the page.
  useEffect(() => {
    if (onScreen && list.error !== undefined) void list.load();
  }, [list, onScreen]);

  const open = async (id: string) => {
    await navigator.open(`/suporte/${id}`);
    await list.load();
  };
  const create = async () => {
    const id = await navigator.push<string>({
      render: () => <SupportCreatePage onCreated={() => void list.load()} />,
    });
    if (id !== undefined) await open(id);
  };

  return (
    <div className={styles.screen}>
      <ListHeading
        eyebrow="CENTRAL DE AJUDA"
        title="Estamos por aqui."
        body="Converse com a equipe e acompanhe seus chamados."
        refresh={{ label: tr('Atualizar chamados'), busy, onRefresh: () => void list.load() }}
      />
      <Button className={styles.create} variant="contained" startIcon={<AddComment />} onClick={() => void create()}>
        {tr('Abrir chamado')}
      </Button>
      {!loaded && (
        <div className={styles.waiting} role="status" aria-label={tr('Carregando')}>
          <Spinner size={28} />
        </div>
      )}
      {error !== undefined && <InfoNotice text={error} error />}
      {loaded && error === undefined && tickets.length === 0 && (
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
              <TicketCard ticket={ticket} onOpen={() => void open(ticket.id)} />
            </li>
          ))}
        </ul>
      )}
      {hasMore && (
        <Button className={styles.more} disabled={busy} onClick={() => void list.load({ append: true })}>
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
