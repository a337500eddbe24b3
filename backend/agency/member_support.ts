/*
 * Lets active members write to their agency and simulates the replies. A route stores the member's
 * message through `addMessage`, which raises the version and schedules an answer; `answer` then
 * writes the reply through `addMessage` again. That second pass schedules nothing, because the
 * last message now has an author. Timers aren't persisted, so restoring the tickets schedules the
 * pending answers anew.
 */
import { randomUUID } from 'node:crypto';
import { hour } from '../../contract/durations.ts';
import {
  agencyTicketReplyLength,
  agencyTicketSubjectLength,
  agencyTicketTextLength,
} from '../../contract/text_lengths.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import { type Agencies, requireVersion } from './agencies.ts';
import { administration, answerTo } from './coach_answers.ts';
import { teamOf } from './coaches_and_goals.ts';

type Status = 'open' | 'escalated' | 'closed';

interface Message {
  /** Missing if the member wrote the message. */
  author?: string;
  text: string;
}

interface Ticket {
  id: string;
  personId: string;
  agencyId: string;
  subject: string;
  status: Status;
  /**
   * Starts at 1 with the first message and grows by one with each further message. Replies must
   * name it, and scheduled answers use it to notice that they are outdated.
   */
  version: number;
  changedAt: number;
  messages: Message[];
}

/**
 * The keys also serve as the list of statuses that a reply may set. The value for `closed` is
 * never waited for, since closed tickets get no answer.
 */
const timeToAnswer: Record<Status, number> = { open: 20_000, escalated: 40_000, closed: 0 };
const maxTickets = 30;
/**
 * Limits the member's replies, not the answers. With 99 messages a reply is still accepted, and
 * its answer brings the ticket to 101.
 */
const maxMessages = 100;

/** Questions of members to their agency. The coach answers them, or the administration after an escalation. */
export class MemberSupport {
  private readonly all = new Records<Ticket>();

  constructor(
    private readonly service: Service,
    private readonly agencies: Agencies,
  ) {
    const { router, clock } = service;
    const openings = new AttemptLimiter(clock, 10, hour);
    const replies = new AttemptLimiter(clock, 60, hour);

    router.on('POST', '/agency/support', ({ person, body }) => {
      const subject = textOf(body, 'subject', {
        ...agencyTicketSubjectLength,
        refusal: 'O assunto precisa ter de 5 a 150 caracteres.',
      });
      const text = textOf(body, 'text', {
        ...agencyTicketTextLength,
        refusal: 'Descreva sua solicitação em 5 a 3000 caracteres.',
      });
      const agencyId = agencies.activeOf(person.id)?.agencyId;
      // The client names the agency it believes it is writing to. If the member has since moved to
      // another one, the ticket is refused instead of reaching the wrong agency.
      if (agencyId === undefined || agencyId !== body.agencyId) {
        throw new ApiError(
          403,
          'AGENCY_MEMBERSHIP_REQUIRED',
          'Só quem participa da agência pode abrir um atendimento.',
        );
      }
      openings.count(person.id);
      this.deleteOldestClosed(person);
      return { ticket: { id: this.open(person.id, agencyId, subject, text).id } };
    });
    router.on('GET', '/agency/support/:id', ({ person, params }) => {
      const { subject, status, version, messages } = this.ticketOf(person, params.id!);
      // Messages without an author get the member's current display name, so a later change of
      // name also shows on old messages.
      return {
        ticket: { subject, status, version },
        messages: messages.map(({ author = person.displayName, text }) => ({
          // The administration's name is translated, a coach's isn't.
          display_name: author === administration ? phrase(administration) : author,
          text,
        })),
      };
    });
    router.on('POST', '/agency/support/:id/reply', ({ person, params, body }) => {
      const ticket = this.ticketOf(person, params.id!);
      const text = textOf(body, 'text', {
        ...agencyTicketReplyLength,
        refusal: 'Escreva uma resposta de 3 a 3000 caracteres.',
      });
      requireVersion(ticket, body.version);
      // Checks own keys only, so inherited names such as "toString" are refused. The cast to
      // `Status` below relies on this check.
      if (!Object.hasOwn(timeToAnswer, String(body.status))) {
        throw new ApiError(422, 'INVALID_STATUS', 'Escolha como o atendimento continua.');
      }
      if (ticket.messages.length >= maxMessages) {
        throw new ApiError(409, 'TICKET_FULL', 'Este atendimento ficou longo demais. Abra um novo para continuar.');
      }
      replies.count(person.id);
      // The reply and the new status are stored together. This is how a member escalates or closes
      // a ticket, and replying with `open` reopens a closed one.
      this.addMessage(ticket, { text }, body.status as Status);
      return {};
    });

    service.persistRecords('agency tickets', this.all, {
      restore: (tickets) => {
        this.all.replace(tickets);
        // Waiting times continue from the stored `changedAt`, so answers that fell due during the
        // downtime come without further delay.
        for (const ticket of tickets.values()) this.scheduleAnswer(ticket);
      },
    });
    service.onAccountDeletion((personId) => {
      // `Agencies` has already dissolved the agencies of a deleted owner.
      for (const ticket of this.all.values()) {
        if (ticket.personId === personId || !agencies.byId.has(ticket.agencyId)) this.all.delete(ticket.id);
      }
    });
  }

  open(personId: string, agencyId: string, subject: string, text: string): Ticket {
    const id = randomUUID();
    // Version and time are only initial values: `addMessage` sets them to 1 and the current time
    // before the ticket is returned.
    const ticket: Ticket = { id, personId, agencyId, subject, status: 'open', version: 0, changedAt: 0, messages: [] };
    this.all.set(id, ticket);
    this.addMessage(ticket, { text }, 'open');
    return ticket;
  }

  addMessage(ticket: Ticket, message: Message, status: Status): void {
    ticket.messages.push(message);
    // Has to happen before `scheduleAnswer`, which remembers the new version and computes the
    // delay from the new time.
    Object.assign(ticket, { status, version: ticket.version + 1, changedAt: this.service.clock.now() });
    this.all.touch(ticket.id);
    this.scheduleAnswer(ticket);
  }

  /** Sorted by the latest change. */
  viewFor(personId: string) {
    return this.of(personId).map(({ id, subject, agencyId, status }) => ({
      id,
      subject,
      agency_name: this.agencies.get(agencyId).name,
      status,
    }));
  }

  /** A new message or a change of status cancels the pending answer. */
  private scheduleAnswer(ticket: Ticket): void {
    const { version, status, changedAt, messages } = ticket;
    // Only a message from the member is waiting for an answer. There is always a last message,
    // because `addMessage` adds one before it calls this.
    if (status === 'closed' || messages.at(-1)!.author !== undefined) return;
    const { clock } = this.service;
    clock.after(Math.max(0, changedAt + timeToAnswer[status] - clock.now()), () => {
      // The ticket may have been deleted or received another message while the timer ran. In both
      // cases this answer is dropped, and a newer message has its own timer.
      if (this.all.get(ticket.id) === ticket && ticket.version === version) this.answer(ticket);
    });
  }

  answer(ticket: Ticket): void {
    const { people, notifications } = this.service;
    const { personId, agencyId, subject, status, messages } = ticket;
    const agency = this.agencies.get(agencyId);
    const coach = people.find(teamOf(agency)?.coachId ?? '');
    const author = status === 'escalated' ? administration : coach?.displayName;
    // Without a known coach an open ticket stays unanswered. Escalated ones don't depend on the
    // coach.
    if (author === undefined) return;
    // Answers are counted per author. After two replies by the coach, the administration still
    // starts at 0 and introduces itself with its opening text.
    const text = answerTo({
      isEscalated: status === 'escalated',
      name: people.get(personId).displayName.split(' ')[0]!,
      question: messages.length === 1 ? `${subject} ${messages[0]!.text}` : messages.at(-1)!.text,
      answers: messages.filter((message) => message.author === author).length,
    });
    // Keeps the status, so an answer neither closes nor reopens a ticket.
    this.addMessage(ticket, { author, text }, status);
    notifications.add(personId, {
      type: 'agency_support',
      title:
        status === 'escalated'
          ? phrase('A administração respondeu seu atendimento')
          : phrase('{0} respondeu você', agency.name),
      body: subject,
      data: { appPath: '/agencia/jornada' },
    });
  }

  private of(personId: string): Ticket[] {
    return [...this.all.values()]
      .filter((ticket) => ticket.personId === personId)
      .sort((a, b) => b.changedAt - a.changedAt);
  }

  /** Deletes the oldest closed ticket if the user has too many. */
  private deleteOldestClosed({ id }: Person): void {
    const tickets = this.of(id);
    // At 30 tickets one is deleted, so the new one brings the user back to 30.
    if (tickets.length < maxTickets) return;
    // `of` sorts by the latest change, newest first, so the last closed ticket is the one
    // untouched for longest. Open and escalated tickets are never deleted to make room.
    const oldest = tickets.findLast(({ status }) => status === 'closed');
    if (!oldest) throw new ApiError(409, 'TOO_MANY_TICKETS', 'Encerre um atendimento antes de abrir outro.');
    this.all.delete(oldest.id);
  }

  private ticketOf(person: Person, id: string): Ticket {
    const ticket = this.all.get(id);
    // The response doesn't reveal whether another user has this ticket.
    if (ticket?.personId === person.id) return ticket;
    throw new ApiError(404, 'TICKET_NOT_FOUND', 'Não encontramos este atendimento.');
  }
}
