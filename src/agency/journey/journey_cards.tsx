import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import type { ReactNode } from 'react';
import { jsonAmount } from '../../data/json.ts';
import { dateAndTime, dayCount } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { useApi, useDrafts } from '../../scopes.tsx';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Button, PressArea } from '../../toolkit/button.tsx';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { SurfaceCard } from '../../widgets/cards_and_notices.tsx';
import { diamondCount } from '../../widgets/money.ts';
import { askForConsent } from '../joining/join_consent.tsx';
import { openAgencyPortal } from '../open_agency_portal.ts';
import { openTicket } from '../tickets/agency_ticket_page.tsx';
import { AgencyRequest } from '../tickets/new_agency_ticket.ts';
import { writeToAgency } from '../tickets/new_agency_ticket_dialog.tsx';
import type { AgencyWork } from './agency_work.ts';
import { AgencyGoalProgress } from './goal_progress.tsx';
import styles from './journey_cards.module.css';
import { type AgendaItem, type Invitation, stateLabel, type WorkSummary } from './journey_response.ts';

interface WorkCardProps {
  title: string;
  /** Identifies the card that a notification refers to. */
  section?: 'agenda' | 'progress';
  children: ReactNode;
}

function WorkCard({ title, section, children }: WorkCardProps) {
  return (
    <section data-section={section}>
      <SurfaceCard className={styles.card}>
        <h2>{title}</h2>
        {children}
      </SurfaceCard>
    </section>
  );
}

export function FailureCard({ message, onRetry }: { message: string; onRetry: () => void }) {
  const tr = useTr();
  return (
    <WorkCard title={tr('Não foi possível carregar')}>
      <p className={styles.note} role="alert">
        <Retranslated text={message} />
      </p>
      <Button variant="outlined" startIcon={<Refresh />} onClick={onRetry}>
        {tr('Tentar novamente')}
      </Button>
    </WorkCard>
  );
}

interface CardProps {
  work: AgencyWork;
  summary: WorkSummary;
}

export function WorkCards({ work, summary }: CardProps) {
  const tr = useTr();
  const { portal, invitations, progress, coach, membership, goals, agenda, tickets } = summary;
  return (
    <>
      {portal !== undefined && <PortalCard name={portal} />}
      {invitations.map((invitation) => (
        <InvitationCard key={invitation.id} work={work} invitation={invitation} />
      ))}
      {progress && (
        <WorkCard title={tr('Seu plano de evolução')} section="progress">
          <AgencyGoalProgress progress={progress} />
        </WorkCard>
      )}
      {coach !== undefined && (
        <WorkCard title={tr('Quem acompanha você')}>
          <p className={styles.coach}>
            <bdi>{coach}</bdi>
          </p>
          <p className={styles.note}>
            {tr('Responsável pelo seu acompanhamento na agência. Use o atendimento para combinar orientações.')}
          </p>
        </WorkCard>
      )}
      {membership && !progress && (
        <WorkCard title={tr('Um plano para começar')}>
          <p className={styles.note}>
            {tr('Sua agência ainda não publicou uma meta para este mês. Você pode pedir orientação no atendimento.')}
          </p>
        </WorkCard>
      )}
      {membership && <PerformanceCard work={work} summary={summary} membership={membership} />}
      {!membership && invitations.length === 0 && portal === undefined && (
        <WorkCard title={tr('Seu próximo capítulo')}>
          <p className={styles.note}>
            {tr('Convites, metas e compromissos aparecerão aqui quando você participar de uma agência.')}
          </p>
        </WorkCard>
      )}
      {goals.length > 0 && <GoalsCard goals={goals} />}
      {agenda.length > 0 && (
        <WorkCard title={tr('Agenda e orientação')} section="agenda">
          <ul className={styles.list}>
            {agenda.map((item) => (
              <Appointment key={item.id} work={work} item={item} />
            ))}
          </ul>
        </WorkCard>
      )}
      {tickets.length > 0 && <TicketsCard tickets={tickets} />}
    </>
  );
}

function PortalCard({ name }: { name: string }) {
  const tr = useTr();
  const api = useApi();
  const route = useRoute();
  return (
    <WorkCard title={tr('Portal de gestão')}>
      <p className={styles.note}>
        <bdi>{name}</bdi>
      </p>
      <Button variant="contained" startIcon={<OpenInNew />} onClick={() => void openAgencyPortal(api, route)}>
        {tr('Abrir meu acesso ao portal')}
      </Button>
    </WorkCard>
  );
}

function InvitationCard({ work, invitation }: { work: AgencyWork; invitation: Invitation }) {
  const tr = useTr();
  const navigator = useNavigator();
  const route = useRoute();
  const busy = useSelect(work, (work) => work.busy);
  const accept = async () => {
    if ((await askForConsent(navigator, invitation.agency)) && route.isActive) await work.decide(invitation, 'accept');
  };
  return (
    <WorkCard title={tr('Convite · {0}', [invitation.agency])}>
      <p className={styles.text}>
        <bdi>{invitation.message}</bdi>
      </p>
      <p className={styles.note}>{tr('Expira em {0}', [dateAndTime(invitation.expiresAt)])}</p>
      <div className={styles.actions}>
        <Button variant="contained" disabled={busy} onClick={() => void accept()}>
          {tr('Conhecer e aceitar')}
        </Button>
        <Button disabled={busy} onClick={() => void work.decide(invitation, 'decline')}>
          {tr('Recusar')}
        </Button>
      </div>
    </WorkCard>
  );
}

interface PerformanceCardProps extends CardProps {
  membership: NonNullable<WorkSummary['membership']>;
}

function PerformanceCard({ work, summary: { performance, tickets }, membership }: PerformanceCardProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const api = useApi();
  const drafts = useDrafts();
  const busy = useSelect(work, (work) => work.busy);
  const { minutes, activeDays, diamonds, unmeasuredLives } = performance;
  const ask = async () => {
    const request = new AgencyRequest(drafts);
    if (!(await writeToAgency(navigator, request))) return;
    const showOutcome = outcomeSnackBar(api);
    const { before, arrived } = request.send(tickets.map(({ id }) => id));
    if (!(await work.openTicket(membership.agencyId, request.trimmed, before))) return;
    arrived();
    showOutcome(tr('Solicitação enviada à agência.'));
  };
  return (
    <WorkCard title={tr('{0} · este mês', [membership.agency])}>
      <div className={styles.figures}>
        <span>{tr(minutes === '1' ? '{0} min verificado' : '{0} min verificados', [minutes])}</span>
        <span>{tr(activeDays === '1' ? '{0} dia ativo' : '{0} dias ativos', [activeDays])}</span>
        <span>{tr(diamonds === '1' ? '{0} diamante recebido' : '{0} diamantes recebidos', [diamonds])}</span>
      </div>
      {unmeasuredLives !== undefined && (
        <p className={styles.note}>
          {tr(
            'Medição parcial: {0} live(s) em LiveKit, Agora ou ZEGO não estão incluídas nos minutos e dias verificados. As metas de tempo aguardam medição; presentes e diamantes continuam registrados normalmente.',
            [unmeasuredLives],
          )}
        </p>
      )}
      <p className={styles.note}>
        {tr(
          'Tempo de mídia observado pelo servidor. Dia ativo: 5 minutos. Não representa horas remuneradas. Dias e meses em UTC.',
        )}
      </p>
      <Button variant="outlined" startIcon={<SupportAgent />} disabled={busy} onClick={() => void ask()}>
        {tr('Falar com a agência')}
      </Button>
    </WorkCard>
  );
}

function GoalsCard({ goals }: Pick<WorkSummary, 'goals'>) {
  const tr = useTr();
  return (
    <WorkCard title={tr('Metas de acompanhamento')}>
      <ul className={styles.list}>
        {goals.map(({ period, minutes, days, diamonds, guidance }, index) => (
          <li key={index}>
            <strong>{period}</strong>
            <p>{[tr('{0} min', [minutes]), dayCount(days), diamondCount(jsonAmount(diamonds))].join(' · ')}</p>
            {guidance !== '' && (
              <p className={styles.text}>
                <bdi>{guidance}</bdi>
              </p>
            )}
          </li>
        ))}
      </ul>
      <p className={styles.note}>{tr('As metas orientam sua atividade. Não geram recompensa automática.')}</p>
    </WorkCard>
  );
}

function Appointment({ work, item }: { work: AgencyWork; item: AgendaItem }) {
  const tr = useTr();
  const busy = useSelect(work, (work) => work.busy);
  const { title, details, startsAt, status, canRespond } = item;
  return (
    <li>
      <strong dir="auto">{title}</strong>
      <p className={styles.note} aria-live="polite">
        {dateAndTime(startsAt)} · {tr(stateLabel(status))}
      </p>
      {details !== '' && (
        <p className={styles.text}>
          <bdi>{details}</bdi>
        </p>
      )}
      {canRespond && status === 'pending' && (
        <div className={styles.actions}>
          <Button variant="contained" disabled={busy} onClick={() => void work.respond(item, 'accepted')}>
            {tr('Aceitar')}
          </Button>
          <Button disabled={busy} onClick={() => void work.respond(item, 'declined')}>
            {tr('Recusar')}
          </Button>
        </div>
      )}
      {canRespond && status === 'accepted' && (
        <div className={styles.actions}>
          <Button variant="outlined" disabled={busy} onClick={() => void work.respond(item, 'completed')}>
            {tr('Marcar como concluído')}
          </Button>
        </div>
      )}
    </li>
  );
}

function TicketsCard({ tickets }: Pick<WorkSummary, 'tickets'>) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <WorkCard title={tr('Seus atendimentos')}>
      <ul className={styles.tickets}>
        {tickets.map(({ id, subject, agency, status }) => (
          <li key={id}>
            <PressArea className={styles.ticket} onClick={() => void openTicket(navigator, id)}>
              <span className={styles.subject}>
                <strong dir="auto">{subject}</strong>
                <span className={styles.note}>
                  <bdi>{agency}</bdi> · {tr(stateLabel(status))}
                </span>
              </span>
              <ChevronRight className={styles.chevron} />
            </PressArea>
          </li>
        ))}
      </ul>
    </WorkCard>
  );
}
