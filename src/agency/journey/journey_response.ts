import { readDate } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { lookUp } from '../../data/look_up.ts';

export interface Invitation {
  id: string;
  /** Versions are sent back unchanged, so that the back-end knows which state the user saw. */
  version: unknown;
  agency: string;
  message: string;
  expiresAt: Date | undefined;
}

export interface AgendaItem {
  id: string;
  version: unknown;
  title: string;
  details: string;
  startsAt: Date | undefined;
  status: string;
  canRespond: boolean;
}

/** The results of the user's lives in this month. */
interface Performance {
  minutes: string;
  activeDays: string;
  diamonds: string;
  /** The number of lives that the figures don't include; `undefined` if they are complete. */
  unmeasuredLives: string | undefined;
}

export interface WorkSummary {
  /** The name of the agency whose portal the user can open. */
  portal: string | undefined;
  invitations: readonly Invitation[];
  /** The user's progress towards the monthly goal, as sent by the back-end. */
  progress: JsonMap | undefined;
  coach: string | undefined;
  membership: { agency: string; agencyId: string } | undefined;
  performance: Performance;
  goals: ReadonlyArray<{ period: string; minutes: string; days: string; diamonds: string; guidance: string }>;
  agenda: readonly AgendaItem[];
  tickets: ReadonlyArray<{ id: string; subject: string; agency: string; status: string }>;
}

const text = (value: unknown) => jsonText(value) ?? '';
const maps = (value: unknown) => jsonList(value).filter(isJsonMap);

export function readWorkSummary(response: JsonMap): WorkSummary {
  const { access, progress, coach, membership } = response;
  return {
    portal: isJsonMap(access) ? text(access.name) : undefined,
    invitations: maps(response.invitations).map((invitation) => ({
      id: text(invitation.id),
      version: invitation.version,
      agency: text(invitation.agency_name),
      message: text(invitation.message),
      expiresAt: readDate(invitation.expires_at),
    })),
    progress: isJsonMap(progress) ? { ...progress } : undefined,
    coach: isJsonMap(coach) ? text(coach.display_name) : undefined,
    membership: isJsonMap(membership)
      ? { agency: text(membership.name), agencyId: text(membership.agency_id) }
      : undefined,
    performance: readPerformance(jsonMap(response.performance)),
    goals: maps(response.goals).map((goal) => ({
      period: text(goal.period).slice(0, 7),
      minutes: text(goal.minutes),
      days: text(goal.days),
      diamonds: text(goal.diamonds),
      guidance: text(goal.guidance),
    })),
    agenda: maps(response.agenda).map((item) => ({
      id: text(item.id),
      version: item.version,
      title: text(item.title),
      details: text(item.details),
      startsAt: readDate(item.starts_at),
      status: text(item.status),
      canRespond: item.can_respond !== false,
    })),
    tickets: maps(response.tickets).map((ticket) => ({
      id: text(ticket.id),
      subject: text(ticket.subject),
      agency: text(ticket.agency_name),
      status: text(ticket.status),
    })),
  };
}

function readPerformance({ seconds, activeDays, diamonds, ...rest }: JsonMap): Performance {
  return {
    minutes: `${Math.floor(Number(seconds ?? 0) / 60) || 0}`,
    activeDays: jsonText(activeDays) ?? '0',
    diamonds: jsonText(diamonds) ?? '0',
    unmeasuredLives: rest.measurementComplete === false ? (jsonText(rest.unmeasuredLiveCount) ?? '0') : undefined,
  };
}

const states: Record<string, string> = {
  pending: 'Aguardando resposta',
  accepted: 'Aceito',
  declined: 'Recusado',
  completed: 'Concluído',
  cancelled: 'Cancelado',
  open: 'Aberto',
  escalated: 'Com a administração',
  closed: 'Encerrado',
};

/** Returns the source text for the status of an appointment or a ticket. */
export function stateLabel(status: string): string {
  return lookUp(states, status) ?? status;
}
